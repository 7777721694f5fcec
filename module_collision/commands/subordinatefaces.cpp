/*
 * Collects the selected faces from the groups of each model into one set and hands that to the
 * handler in a single call. If models exist but no face is selected, the handler gets an empty
 * set; without models the command refuses and leaves the handler as it was.
 */
#include "module_collision/commands/stepcommand.h"
#include "module_collision/groups/groupedits.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"

using namespace zeb::collision;
using namespace zeb::main;

namespace zeb::commands::collision {

namespace {

/// Makes the selected faces of all models the subordinated ones, which the calculation of a path reads.
class SubordinateFaces : public Command
{
public:
    SubordinateFaces()
        : Command(new CommandDescriptor(QObject::tr("Subordinates all selected faces"), "subordinateFaces"))
    {
        m_ExecutionMode = Ordered;
        getParameterSets() = {ParameterSet(0, QObject::tr("Subordinate selected faces"))};
    }

    void execute() override
    {
        if (!requireModels())
            return;
        FaceSet faces;
        // The set holds addresses of faces, so one set serves all models without noting which face
        // belongs to which.
        for (const auto& [model, groups] : Handler::getInstance()->getCollisionGroups())
            faces.merge(edits::getSelectedFaces(*groups));
        Handler::getInstance()->setSubordinatedFaces(std::move(faces));
    }
};

const bool isRegistered = ModuleCollision::ModuleCollisionFactory::registerCommand<SubordinateFaces>();

} // namespace

} // namespace zeb::commands::collision
