/*
 * Turns each entry of the settings table into a command that offers, checks and stores the values
 * of that section. The constructor builds one parameter per field and remembers the pair, and the
 * other methods walk these pairs. Running the command converts the entered values, lets the
 * section reconcile them, stores them in the project or the user settings and then announces the
 * change. The commands are registered during static initialisation, one for each index of the
 * table.
 */
#include "kernel/main/command/refuse.h"
#include "kernel/main/command/settingscommand.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/form/typepanels.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameter.h"
#include "module_project/projectsettings.h"
#include "module_trajectory/commands/settings/settingssections.h"
#include "module_trajectory/moduletrajectory.h"

using namespace zeb::main;
using zeb::main::refuse;
using zeb::project::ProjectSettings;

namespace zeb::commands::trajectory {

namespace {

AbstractParameter* createParameter(const SettingField& field)
{
    // The type of the default value alone picks the parameter type. Anything other than bool or
    // int ends up as unsigned int, so a field of a further type needs its own case here.
    switch (field.defaultValue.type()) {
    case QVariant::Bool:
        return new Parameter<bool>(field.name, field.description);
    case QVariant::Int:
        return new Parameter<int>(field.name, field.description);
    default:
        return new Parameter<unsigned int>(field.name, field.description);
    }
}

/// What does not convert is false or 0.
QVariant toTypeOf(const SettingField& field, QVariant value)
{
    if (value.convert(field.defaultValue.userType()))
        return value;
    // The text "abc" for an int field fails to convert and comes back as 0. The second call ends
    // the recursion because 0 converts to bool, int and unsigned int; a default of a type that an
    // int cannot become would recurse without end.
    return toTypeOf(field, 0);
}

void reportRange(const SettingField::Range& range, int value)
{
    if (value < range.minimum || value > range.maximum)
        Overseer::getOutputConsole()->appendText(QString(range.report).arg(range.minimum).arg(range.maximum));
}

/// Stores the values of one section of the settings.
///
/// A project's settings are replaced without notice, so the defaults are read whenever they are needed: for a panel,
/// and for arguments that were left out.
class SectionCommand : public SettingsCommand, private ParameterPanelFactory
{
public:
    // The section must outlive the command, because it is kept by reference and m_Fields points
    // into its list of fields. The static table behind getSettingsSections meets this.
    explicit SectionCommand(const SettingsSection& section)
        : SettingsCommand(new CommandDescriptor(section.description, section.commandName), QObject::tr("Trajectory"),
                          section.position, QObject::tr(section.title))
        , m_Section(section)
    {
        if (section.store == SettingsSection::Project)
            m_SettingsPage = "Settings";
        ParameterSet set(0, QObject::tr(section.setName));
        for (const SettingField& field : section.fields) {
            // The order of the fields in the table becomes the order of the parameters in the set.
            m_Fields.emplace_back(createParameter(field), &field);
            m_Fields.back().first->setParameterPanelFactory(this);
            set.addParameter(m_Fields.back().first);
        }
        getParameterSets() = {set};
        // Comes after the loop because it works through m_Fields, which is empty before.
        readDefaults();
    }

    bool setParameters(const QStringList& arguments) override
    {
        // Must precede the base call, so that arguments left out are filled from the present
        // settings and not from older ones.
        readDefaults();
        return SettingsCommand::setParameters(arguments);
    }

    void execute() override
    {
        // Checked before anything is stored, so a refused command leaves the settings as they
        // were.
        if (!std::all_of(m_Fields.begin(), m_Fields.end(), [](const auto& each) { return each.first->hasValue(); }))
            return refuse("Parameter failure");
        // Gathers the whole section first, so that reconcile can compare values before the first
        // one is stored. For a range of 1 to 10, an entered 12 is reported in the loop and still
        // stands as 12 in the map.
        QVariantMap byKey;
        for (const auto& [parameter, field] : m_Fields) {
            const QVariant& value = byKey[field->key] = toTypeOf(*field, parameter->toString());
            if (field->range)
                reportRange(*field->range, value.toInt());
        }
        if (m_Section.reconcile)
            m_Section.reconcile(byKey);
        // The map is sorted by key, so values are stored in the order of their keys and not of the
        // fields.
        for (auto value = byKey.cbegin(); value != byKey.cend(); ++value)
            store(value.key(), *value);
        // Follows the storing, so that the defaults, and whoever is notified next, see the new
        // values.
        readDefaults();
        notifySettingsChanged();
    }

private:
    QVariant read(const SettingField& field) const
    {
        // The conversion also copes with values held as text: "0" becomes false for a bool field.
        // A key that has no value yet yields the field's default.
        return toTypeOf(field, m_Section.store == SettingsSection::Project
                                   ? ProjectSettings::getInstance()->getValue(field.key, field.defaultValue)
                                   : zebSettings()->value(field.key, field.defaultValue));
    }

    void store(const QString& key, const QVariant& value) const
    {
        if (m_Section.store == SettingsSection::Project)
            ProjectSettings::getInstance()->setValue(key, value);
        else
            zebSettings()->setValue(key, value);
    }

    void readDefaults()
    {
        // Passing through a number turns true into "1" and false into "0", as the descriptions
        // tell the user. A 64-bit number holds the full range of both int and unsigned int.
        for (const auto& [parameter, field] : m_Fields)
            parameter->setDefaultParameterForDefaultGUI(QString::number(read(*field).toLongLong()));
    }

    ParameterPanel* createPanel(AbstractParameter* parameter) override
    {
        readDefaults();
        for (const auto& [known, field] : m_Fields)
            if (const auto& range = field->range; known == parameter && range)
                return SliderParameterPanelFactory(range->minimum, range->maximum, 1).createPanel(parameter);
        return createPanelForType(parameter);
    }

    const SettingsSection& m_Section;
    std::vector<std::pair<AbstractParameter*, const SettingField*>> m_Fields;
};

// The index is a template argument so that each section gets a plain function of its own, whose
// address can be registered without any captured state.
template <std::size_t Index>
Command* create()
{
    return new SectionCommand(getSettingsSections()[Index]);
}

template <std::size_t... Index>
bool registerCommands(std::index_sequence<Index...>)
{
    ModuleFactory* const factory = zeb::trajectory::ModuleTrajectory::ModuleTrajectoryFactory::getInstance();
    return (factory->registerPrimaryCommand(&create<Index>) && ...);
}

// The count comes from the array type: seven sections give the indices 0 to 6, so enlarging the
// array also extends the registration.
const bool m_Registered = registerCommands(std::make_index_sequence<std::tuple_size_v<SettingsSections>>());

} // namespace

} // namespace zeb::commands::trajectory
