/*
 * Adds a plane under a named model, made from that model's selected faces, and registers the
 * command for it. The toolbar button fits nothing itself: it writes a command string with the name
 * of the focused element and gives that to the overseer. execute() then reads the name, finds the
 * model, and copies its selection before it clears it and passes the copy to fitMeanPlane().
 */
#include "kernel/main/command/refuse.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_fittingtools/commands/fittingcommand.h"
#include "module_fittingtools/modulefittingtools.h"
#include "module_fittingtools/scenefittingplane.h"

using namespace zeb::fittingtools;
using namespace zeb::main;
using zeb::scene::fittingtools::SceneFittingPlane;

namespace zeb::commands::fittingtools {

/// Turns the selected faces of a model into their mean plane.
class FitToPlane : public FittingCommand
{
public:
    static constexpr char CommandName[] = "fittoplane";

    FitToPlane()
        : FittingCommand(new CommandDescriptor(QObject::tr("Fits all selected triangles to a plane"), CommandName),
                         new CommandGUIDescriptor(CommandGUIDescriptor::TOOLBAR, QObject::tr("Fitting Tools"), 0,
                                                  CommandName, QObject::tr("Fit to plane"),
                                                  new QIcon(":/module_fittingtools/image/fittoplane.png")))
    {
        // A single set with nothing but the name, which is all that the button's command string
        // supplies.
        ParameterSet set(0, QString());
        set.addParameter(createNameParameter());
        getParameterSets() = {set};
        getCommandGUIDescriptors().front()->setGUIOpenFunction([this](auto...) { useSelectedElement(); });
    }

    void execute() override
    {
        QString name;
        if (!readParameters(getSelectedParameterSet(), name))
            return refuse("Parameter failure");
        const Model model = findModel(name);
        if (!model)
            return;
        const auto faces = model->copySelectedFaces();
        if (faces.empty())
            return refuse("no faces selected");
        // Cleared only once there is a face, so a refusal above leaves the selection as it was.
        // The fit below uses the copy.
        model->clearFaceSelection();
        addUnder(model, new SceneFittingPlane(model.get(), fitMeanPlane(faces), "SceneFittingPlane"));
    }

private:
    void useSelectedElement()
    {
        // Without a focused element the click has no effect.
        if (const auto element = getFocusedElement())
            Overseer::executeNativeCommand(
                QString("%1(%2)").arg(CommandName, zeb::util::quoteArgument(element->getName())));
    }
};

namespace {

// The flag exists for its initialiser, which registers the command when the static objects are set
// up.
const bool isRegistered = ModuleFittingTools::ModuleFittingToolsFactory::registerCommand<FitToPlane>();

} // namespace

} // namespace zeb::commands::fittingtools
