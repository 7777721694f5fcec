/*
 * Switches between the two path setups, from a macro or from two checkable toolbar entries. A
 * click on an entry runs the command as text, and the command passes the mode on to the handler.
 * The marks are set from the handler's mode when the change event comes and after each click, so
 * the entries keep no state of their own.
 */
#include "kernel/main/command/command.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/trajectoryevents.h"
#include "module_trajectory/trajectoryhandler.h"

using namespace zeb::main;
using zeb::trajectory::TrajectoryHandler;

namespace zeb::commands::trajectory {

namespace {

constexpr char CommandName[] = "switchtrajectorymode";
// Goes to switchMode for a number other than 1 or 2, so an unknown number is left to the handler
// and not refused here.
constexpr auto NeitherMode = TrajectoryHandler::MODE(255);

/// Chooses between the path of points and that of triangles. Its two entries show the mode, also when it
/// changes elsewhere.
class SwitchTrajectoryMode : public Command
{
public:
    SwitchTrajectoryMode()
        : Command(new CommandDescriptor(QObject::tr("Shows the advanced collision path setup"), CommandName))
    {
        m_ExecutionMode = Application;
        ParameterSet set(0, QString());
        set.addParameter(new Parameter<int>("mode", "1=Simple, 2=Advanced"));
        getParameterSets() = {set};
        addEntry(TrajectoryHandler::SIMPLE, 40, QObject::tr("Simple mode"));
        addEntry(TrajectoryHandler::ADVANCED, 60, QObject::tr("Advanced mode"));
        listen(this, events::MODE_CHANGED, &SwitchTrajectoryMode::modeChanged);
    }

    void execute() override
    {
        int number = 0;
        if (!readParameters(mp_SelectedParameterSet, number))
            return refuse(4000, "Parameter failure");
        const bool isKnown = number == 1 || number == 2;
        // Takes back the + 1 that the entries put into the command text: 2 becomes MODE(1).
        TrajectoryHandler::getInstance()->switchMode(isKnown ? TrajectoryHandler::MODE(number - 1) : NeitherMode);
    }

private:
    /// In the order of the modes.
    void addEntry(TrajectoryHandler::MODE mode, int position, const QString& text)
    {
        auto* const entry = new CommandGUIDescriptor(CommandGUIDescriptor::TOOLBAR, QObject::tr("Trajectory"), position,
                                                     CommandName, text, nullptr);
        entry->getQAction()->setCheckable(true);
        entry->getQAction()->setData(mode);
        // No event has come yet when the entries are made, so the first mark is set by hand.
        entry->setChecked(mode == TrajectoryHandler::SIMPLE);
        entry->setGUIOpenFunction([this, mode](QAction*, CommandGUIDescriptor*) {
            Overseer::executeNativeCommand(QString("%1(%2)").arg(CommandName).arg(mode + 1));
            // A click on the present mode has taken its mark away.
            modeChanged(nullptr);
        });
        getCommandGUIDescriptors().push_back(entry);
    }

    void modeChanged(const Event*)
    {
        const int mode = TrajectoryHandler::getInstance()->getSelectedMode();
        int modeOfEntry = 0;
        // The place in the list stands for the mode, so entries have to be added in that order.
        // With mode 1 the first entry loses its mark and the second gets it; a mode without an
        // entry clears both.
        for (CommandGUIDescriptor* entry : getCommandGUIDescriptors())
            entry->setChecked(modeOfEntry++ == mode);
    }
};

const bool isRegistered =
    zeb::trajectory::ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<SwitchTrajectoryMode>();

} // namespace

} // namespace zeb::commands::trajectory
