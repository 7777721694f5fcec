#pragma once

#include "kernel/main/event/event.h"

#include <QMap>
#include <QMutex>
#include <QString>
#include <QVariant>

namespace zeb::io {
class ZTarFile;
}

namespace zeb::project {

/// Values that belong to the project, not to the user: they travel in the project file. Any thread.
class ProjectSettings
{
public:
    using Values = QMap<QString, QVariant>;

    static ProjectSettings* getInstance();
    ~ProjectSettings();
    ProjectSettings(const ProjectSettings&) = delete;
    ProjectSettings& operator=(const ProjectSettings&) = delete;

    /// Returns the default, without storing it, when there is no such value.
    QVariant getValue(const QString& key, QVariant defaultValue) const;
    /// The caller fires SETTINGS_CHANGED. A null value removes the key.
    void setValue(const QString& key, QVariant value);
    void reset();
    Values getValues() const;
    /// Puts back what getValues() gave. The project does not count as changed.
    void restore(const Values& values);

    /// Replaces all values. A project without settings has none. False when those that it has cannot be read.
    bool loadFrom(zeb::io::ZTarFile* archive);
    void saveTo(zeb::io::ZTarFile* archive);

private:
    ProjectSettings();
    void resetSettings(const zeb::main::Event* event);

    mutable QMutex m_Mutex;
    Values m_Values;
};

/// One of the project's settings, named once for all that read, change or show it. Any thread.
template <class T>
struct ProjectSetting
{
    using Type = T;
    /// The page of the settings view that shows it.
    static constexpr char Page[] = "Settings";

    const char* key;
    T defaultValue;

    /// What does not convert reads as T().
    T read() const { return ProjectSettings::getInstance()->getValue(key, defaultValue).template value<T>(); }
    void write(const T& value) const { ProjectSettings::getInstance()->setValue(key, value); }
};

} // namespace zeb::project
