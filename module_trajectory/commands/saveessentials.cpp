#include "kernel/io/csvwriter.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/handler.h"
#include "module_collision/io/areaformat.h"
#include "module_trajectory/moduletrajectory.h"

using namespace zeb::collision;
using namespace zeb::main;
using namespace zeb::trajectory;

namespace zeb::commands::trajectory {

namespace {

/// Areas that agree to four decimals keep their order, so that rounding does not swap rows.
std::vector<CollisionGroup*> sortByArea(const GroupList& list)
{
    std::vector<CollisionGroup*> groups(list.begin(), list.end());
    std::stable_sort(groups.begin(), groups.end(), [](CollisionGroup* a, CollisionGroup* b) {
        return std::round(a->getArea() * 10000.0) < std::round(b->getArea() * 10000.0);
    });
    return groups;
}

/// By step, name of the model and area, so that the files of two runs can be compared. False when the file could not be
/// written; an old one then stays.
bool writeEssentials(const QString& fileName, int firstStepNumber)
{
    zeb::io::CSVWriter writer(6, fileName);
    writer.writeLine({"Timestep", "Model", "Triangles", "Area"});
    const AreaFormat areaFormat;

    const auto held = Handler::getInstance()->holdSteps();
    std::multimap<QString, CollisionGroupsPtr> byName;
    for (const auto& [model, groups] : Handler::getInstance()->getCollisionGroups())
        byName.emplace(model->getName(), groups);
    const qint64 steps = Handler::getInstance()->getNumberOfTimeSteps();
    for (qint64 t = 0; t < steps; ++t)
        for (const auto& [name, groups] : byName) {
            const std::shared_lock lock(groups->getLock());
            if (const GroupList* const step = groups->getCollisionGroupTimeT(t))
                for (CollisionGroup* const group : sortByArea(*step))
                    writer.writeLine({QString::number(firstStepNumber + t), name,
                                      QString::number(group->getNumberOfFaces()), areaFormat.toText(group->getArea())});
        }
    return writer.close();
}

ParameterSet createSetWithFile(int id)
{
    ParameterSet set(id, QObject::tr("Path"));
    set.addParameter(new Parameter<QString>("file name", "name"));
    return set;
}

/// Writes the sizes of all contact regions to a file that is compared with that of another run.
class SaveEssentials : public Command
{
public:
    SaveEssentials()
        : Command(new CommandDescriptor("saves essential collision data as a csv for diff uses", "saveessentials"))
    {
        m_ExecutionMode = Ordered;
        m_MustFinish = true;
        ParameterSet numbered = createSetWithFile(WithOffset);
        numbered.addParameter(new Parameter<int>("correctTimestepCount", "number to add to timestep"));
        getParameterSets() = {createSetWithFile(FromZero), numbered};
    }

    void execute() override
    {
        QString file;
        int offset = 0;
        const ParameterSet* const set = getSelectedParameterSet();
        if (!(getSelectedID() == FromZero ? readParameters(set, file) : readParameters(set, file, offset)))
            return refuse("Parameter failure");
        collision::prepareToReadSteps();
        if (collision::requireModels() && !writeEssentials(file, offset))
            refuseWithWarning(QObject::tr("The file %1 could not be written").arg(file));
    }

private:
    enum Set { FromZero = 0, WithOffset = 1 };
};

const bool isRegistered = ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<SaveEssentials>();

} // namespace

} // namespace zeb::commands::trajectory
