/*
 * Holds the table that describes the trajectory settings commands: their names, texts, positions,
 * fields, ranges and place of storage. The field helper takes key and default from a project
 * setting, so that these are not written out a second time. One section also carries a function
 * that settles a conflict between two of its values before they are stored. The table is built on
 * the first call of getSettingsSections and stays in place from then on.
 */
#include "module_trajectory/commands/settings/settingssections.h"

#include "kernel/log/warn.h"
#include "module_trajectory/search/trajectorysettings.h"

using namespace zeb::trajectory::settings;
using zeb::log::warn;

namespace zeb::commands::trajectory {

namespace {

constexpr char OffOrOn[] = "0=false, 1=true";

// The default goes into a QVariant with the setting's own type T, and that type later decides
// which kind of parameter the field gets. Leaving out the description suits an on/off setting;
// leaving out the range means no slider and no report.
template <class T>
SettingField field(const zeb::trajectory::ProjectSetting<T>& setting, const char* name,
                   const char* description = OffOrOn, std::optional<SettingField::Range> range = std::nullopt)
{
    return {name, description, setting.key, setting.defaultValue, range};
}

// Expects the converted values of the section under their keys. With stacking and move back both
// on, stacking becomes "0" and move back stays on; with only one of them on, nothing changes.
void preferMoveBack(QVariantMap& byKey)
{
    // The operator inserts an empty value if the key is absent, and that entry would then be
    // stored too, so the function belongs only to a section that has the stacking field. The
    // reference lets the assignment at the end change the map itself.
    QVariant& stacking = byKey[UseStackingForProperMotion.key];
    if (!stacking.toBool() || !byKey.value(AllowMoveBack.key).toBool())
        return;
    warn("Stacking and move back can not be combined - setting stacking to false");
    // Replaces the bool with a text, so this one value reaches the store as text. Reading it back
    // for a bool field gives false again.
    stacking = "0";
}

} // namespace

// Callers may keep references and pointers into the result, since the table is constant and lives
// until the program ends.
const SettingsSections& getSettingsSections()
{
    // A local static is initialised on first use, so the table is ready even when another file
    // asks for it during its own static initialisation. The position in the array is the index by
    // which a section is registered. QT_TR_NOOP only marks a text for translation; the translating
    // is done by tr when the command is built. A section that names no store belongs to the
    // project, while the system beep names the user's settings and, lacking a project setting to
    // copy from, spells out its key and its default of true.
    static const SettingsSections sections = {
        {{"settrajectorysettings",
          "Sets the trajectory settings",
          QT_TR_NOOP("Approximation"),
          QT_TR_NOOP("Trajectory settings"),
          100,
          {field(Approximation, "Activate approximation"),
           field(ApproximationValue, "e^-x", "x = 1-10",
                 {{1, 10, "The value for approximation is between %1 and%2"}})}},
         {"setdeflectionsettings",
          "Sets the deflection settings",
          QT_TR_NOOP("Deflection"),
          QT_TR_NOOP("Deflection settings"),
          120,
          {field(DeflectAngleLimitation, "Activate angle limitation"),
           field(DeflectAngleAllowed, "Angle allowed smaller then", "x = 45-90",
                 {{45, 90, "The smallest angle alllowed is between %1 and %2"}}),
           field(SmallestPossible, "Use smallest angle if above defined angle")}},
         {"setbreakfreesettings",
          "Configures settings to break free if deflection is stuck",
          QT_TR_NOOP("Break free"),
          QT_TR_NOOP("Break free settings"),
          140,
          {field(BreakFree, "Activate break free"),
           field(DegreeSteps, "Use given degree steps for break free", "1-10",
                 {{1, 10, "the steps for break free has to bee between %1 and %2"}}),
           field(DegreeMax, "The maximum degree for break free", "x = 20-350",
                 {{20, 350, "the max value for break free has to bee between %1 and %2"}})}},
         {"setskippingsettings",
          "Allows to skip a defined collision path vertex if the model is stuck",
          QT_TR_NOOP("Skip collision path points"),
          QT_TR_NOOP("Skipping settings"),
          140,
          {field(AllowSkipping, "Activate skipping of path points")}},
         {"settriangletrajectoryresults",
          "Sets the triangle trajectory result settings",
          QT_TR_NOOP("Show result triangles"),
          QT_TR_NOOP("Triangle trajectory settings"),
          220,
          {field(ResultTriangles, "Show every x result triangles", "e.g x = 2 = 50%")}},
         {"setpropermotionsettings",
          "Allows to skip a defined collision path vertex if the model is stuck",
          QT_TR_NOOP("Proper motion"),
          QT_TR_NOOP("Proper motion settings"),
          230,
          {field(AllowProperMotion, "Activate proper motion per model"),
           field(CheckOnlyAgainstOwnGroup, "Check only against own group",
                 "0=false, 1=true: if true will increase performance, but might get unchecked collisions"),
           field(UseStackingForProperMotion, "Use stacking",
                 "0=false, 1=true: will stack steppings instead of radius distance calculation, if true it will "
                 "slightly reduce calculation time for proper motion"),
           field(AllowMoveBack, "Allow move back",
                 "0=false, 1=true: will try to move each model back into its orignal position based on the group "
                 "position")},
          SettingsSection::Project,
          &preferMoveBack},
         {"setsystembeepontrajectoryfinish",
          "Emits a system beeb after the calculation of a trajectroy algorithm",
          QT_TR_NOOP("System Beep on trajectory finish"),
          QT_TR_NOOP("System Beep"),
          240,
          {{"Enable a system beep after the calculation of a trajectroy path", OffOrOn, SystemBeepKey, true}},
          SettingsSection::User}}};
    return sections;
}

} // namespace zeb::commands::trajectory
