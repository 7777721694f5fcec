/*
 * Sets up seven commands through which the user changes the trajectory options, one command for
 * each group of related settings. Each constructor ties its settings to named parameters with add
 * or addSlider and hands names, titles and position to StoredSettingsCommand. Two places replace a
 * parameter's write function: the sliders, to report a number outside their range, and stacking,
 * to settle its conflict with move back. Registration happens while static objects are
 * initialised, as a side effect of the constant at the end.
 */
#include "kernel/log/warn.h"
#include "kernel/main/command/storedsettingscommand.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/search/trajectorysettings.h"

using namespace zeb::main;
using namespace zeb::trajectory::settings;

namespace zeb::commands::trajectory {

namespace {

constexpr char OffOrOn[] = "0=false, 1=true";

/// One section of the settings group "Trajectory".
class SettingsSection : public StoredSettingsCommand
{
protected:
    // Takes the command name first, whereas CommandDescriptor wants the description first. Both
    // are plain texts, so swapping them would still compile.
    SettingsSection(const char* name, const char* description, int position, const QString& title,
                    const QString& setName)
        : StoredSettingsCommand(new CommandDescriptor(description, name), QObject::tr("Trajectory"), position, title,
                                setName)
    {
    }

    /// A number outside the range is reported, with %1 and %2 for the two ends, and stored all the same.
    void addSlider(const ProjectSetting<int>& setting, const char* name, const char* description, int lowest,
                   int highest, const char* report)
    {
        // Bound as a reference because the slider and the new write function must reach the object
        // that add hands out; a copy would leave that object unchanged.
        auto& number = add(setting, name, description);
        number.showSlider(lowest, highest);
        // Captures by value, since the function can run after this method has returned. The
        // setting is copied, but report is copied as a pointer only, so it must point to text that
        // lives as long as the command, as a string literal does. With a range of 1 to 10, the
        // value 12 prints the report with 1 and 10 filled in and then goes on to setting.write.
        number.write = [=](int value) {
            if (value < lowest || value > highest)
                Overseer::getOutputConsole()->appendText(QString(report).arg(lowest).arg(highest));
            // The assigned function takes over the writing, so it has to store the value itself,
            // whether or not the value was reported.
            setting.write(value);
        };
    }
};

struct SetTrajectorySettings : SettingsSection
{
    SetTrajectorySettings()
        : SettingsSection("settrajectorysettings", "Sets the trajectory settings", 100,
                          QObject::tr("Trajectory settings"), QObject::tr("Approximation"))
    {
        add(Approximation, "Activate approximation", OffOrOn);
        // The range appears in the description as text and again as the two numbers that drive the
        // slider and the report, so they have to be changed together.
        addSlider(ApproximationValue, "e^-x", "x = 1-10", 1, 10, "The value for approximation is between %1 and%2");
    }
};

struct SetDeflectionSettings : SettingsSection
{
    SetDeflectionSettings()
        : SettingsSection("setdeflectionsettings", "Sets the deflection settings", 120,
                          QObject::tr("Deflection settings"), QObject::tr("Deflection"))
    {
        add(DeflectAngleLimitation, "Activate angle limitation", OffOrOn);
        addSlider(DeflectAngleAllowed, "Angle allowed smaller then", "x = 45-90", 45, 90,
                  "The smallest angle alllowed is between %1 and %2");
        add(SmallestPossible, "Use smallest angle if above defined angle", OffOrOn);
    }
};

struct SetBreakFreeSettings : SettingsSection
{
    SetBreakFreeSettings()
        : SettingsSection("setbreakfreesettings", "Configures settings to break free if deflection is stuck", 140,
                          QObject::tr("Break free settings"), QObject::tr("Break free"))
    {
        add(BreakFree, "Activate break free", OffOrOn);
        addSlider(DegreeSteps, "Use given degree steps for break free", "1-10", 1, 10,
                  "the steps for break free has to bee between %1 and %2");
        addSlider(DegreeMax, "The maximum degree for break free", "x = 20-350", 20, 350,
                  "the max value for break free has to bee between %1 and %2");
    }
};

struct SetSkippingSettings : SettingsSection
{
    SetSkippingSettings()
        : SettingsSection("setskippingsettings", "Allows to skip a defined collision path vertex if the model is stuck",
                          140, QObject::tr("Skipping settings"), QObject::tr("Skip collision path points"))
    {
        add(AllowSkipping, "Activate skipping of path points", OffOrOn);
    }
};

struct SetTriangleTrajectoryResults : SettingsSection
{
    SetTriangleTrajectoryResults()
        : SettingsSection("settriangletrajectoryresults", "Sets the triangle trajectory result settings", 220,
                          QObject::tr("Triangle trajectory settings"), QObject::tr("Show result triangles"))
    {
        // Goes through plain add, so this number gets neither a slider nor a range report here.
        add(ResultTriangles, "Show every x result triangles", "e.g x = 2 = 50%");
    }
};

struct SetProperMotionSettings : SettingsSection
{
    SetProperMotionSettings()
        : SettingsSection("setpropermotionsettings",
                          "Allows to skip a defined collision path vertex if the model is stuck", 230,
                          QObject::tr("Proper motion settings"), QObject::tr("Proper motion"))
    {
        add(AllowProperMotion, "Activate proper motion per model", OffOrOn);
        add(CheckOnlyAgainstOwnGroup, "Check only against own group",
            "0=false, 1=true: if true will increase performance, but might get unchecked collisions");
        auto& stacking = add(UseStackingForProperMotion, "Use stacking",
                             "0=false, 1=true: will stack steppings instead of radius distance calculation, if true it "
                             "will slightly reduce calculation time for proper motion");
        const auto& movingBack = add(AllowMoveBack, "Allow move back",
                                     "0=false, 1=true: will try to move each model back into its orignal position "
                                     "based on the group position");
        // The capture refers to the parameter object and not to the local name, so it stays usable
        // after the constructor for as long as that object exists. The function asks for the value
        // entered for move back, not the stored one.
        stacking.write = [&movingBack](bool isOn) {
            // Stacking gives way and move back is left alone. On together with move back on is
            // stored as 0 with a warning, on with move back off is stored as on, and off is stored
            // whatever move back says.
            if (!isOn || !movingBack.getEntered())
                return UseStackingForProperMotion.write(isOn);
            zeb::log::warn("Stacking and move back can not be combined - setting stacking to false");
            // A text, as project files have always held it.
            zeb::project::ProjectSettings::getInstance()->setValue(UseStackingForProperMotion.key, "0");
        };
    }
};

struct SetSystemBeepOnFinish : SettingsSection
{
    SetSystemBeepOnFinish()
        : SettingsSection("setsystembeepontrajectoryfinish",
                          "Emits a system beeb after the calculation of a trajectroy algorithm", 240,
                          QObject::tr("System Beep"), QObject::tr("System Beep on trajectory finish"))
    {
        add(SystemBeep, "Enable a system beep after the calculation of a trajectroy path", OffOrOn);
    }
};

template <class... Sections>
bool registerSections()
{
    // The fold registers from left to right and stops at the first call that returns false, which
    // would leave the sections after it unregistered.
    return (zeb::trajectory::ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<Sections>() && ...);
}

// A new section struct has to be added to this list as well; defining it alone does not register
// it.
const bool isRegistered =
    registerSections<SetTrajectorySettings, SetDeflectionSettings, SetBreakFreeSettings, SetSkippingSettings,
                     SetTriangleTrajectoryResults, SetProperMotionSettings, SetSystemBeepOnFinish>();

} // namespace

} // namespace zeb::commands::trajectory
