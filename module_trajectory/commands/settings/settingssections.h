#pragma once

#include <QVariant>

#include <array>
#include <optional>
#include <vector>

namespace zeb::commands::trajectory {

/// One parameter of a settings command, and the key that it stands for.
struct SettingField
{
    /// Gives the parameter a slider. A value outside it is reported, and stored all the same.
    struct Range
    {
        int minimum;
        int maximum;
        /// With %1 and %2 for the two.
        const char* report;
    };

    const char* name;
    const char* description;
    const char* key;
    /// Of the parameter's type: bool, int or unsigned int.
    QVariant defaultValue;
    std::optional<Range> range = std::nullopt;
};

/// One command, which is one section of the settings group "Trajectory".
struct SettingsSection
{
    enum Store { Project, User };

    const char* commandName;
    const char* description;
    const char* setName;
    const char* title;
    int position;
    std::vector<SettingField> fields;
    Store store = Project;
    /// Settles values that contradict each other, before they are stored.
    void (*reconcile)(QVariantMap& byKey) = nullptr;
};

using SettingsSections = std::array<SettingsSection, 7>;

const SettingsSections& getSettingsSections();

} // namespace zeb::commands::trajectory
