#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/event/event.h"
#include "kernel/main/running/stateplace.h"
#include "kernel/util/guarded.h"

#include <QCloseEvent>
#include <QObject>

namespace zeb::commands::project {

/// Saves the whole state of the work into one file, and knows which file the current project has.
///
/// A run that has not saved, for whatever reason, does not end as finished.
class Save : public QObject, public zeb::main::Command, public zeb::main::StateCommand
{
    Q_OBJECT
public:
    static const QString CommandName;
    /// The command string that saves to the file and makes it the current project.
    static QString commandFor(const QString& fileName);

    Save();
    /// Saves a copy, which does not become the current project.
    Save(const QString& fileName, bool includeAdditionData);
    ~Save() override;

    void execute() override;

private slots:
    void saveProjectOnQuit(QCloseEvent* event);

private:
    void createParameterSets();
    void createEntries();
    void showGUIWindow(QAction* action, zeb::main::CommandGUIDescriptor* entry);

    void saveCurrentProject();
    void saveProject(const QString& fileName, bool becomesCurrent);
    /// False when the user has stopped it; throws when it fails.
    bool saveInternal(const QString& fileName, bool includeAdditionData);
    void setProject(const QString& fileName);
    void updateSaveEntry();

    void projectLoaded(const zeb::main::Event* event);
    void projectNew(const zeb::main::Event* event);
    void structureLockChanged(const zeb::main::Event* event);

    /// "Save project"; null in copies.
    zeb::main::CommandGUIDescriptor* mp_SaveEntry = nullptr;
    /// Empty when there is no current project.
    zeb::util::Guarded<QString> m_ProjectPath;
};

} // namespace zeb::commands::project
