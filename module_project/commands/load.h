#pragma once

#include "kernel/main/command.h"
#include "kernel/main/event.h"

namespace zeb::io {
class ZTarFile;
}
namespace zeb::project {
class ProjectProgress;
}

namespace zeb::commands::project {

/// Replaces the whole state of the work by the content of a project file.
///
/// A project that does not load completely leaves an empty scene and no current project.
class Load : public zeb::main::Command
{
public:
    static const QString CommandName;
    /// The command string that loads the file.
    static QString commandFor(const QString& fileName);

    Load();
    ~Load() override;

    void execute() override;

private:
    void createEntries();
    static void showGUIWindow(QAction* action, zeb::main::CommandGUIDescriptor* entry);
    void structureLockChanged(const zeb::main::Event* event);

    bool load(const QString& fileName);
    bool readArchive(zeb::io::ZTarFile& archive, zeb::project::ProjectProgress& progress);
    static void clearScene();
    static void forgetProject();
};

} // namespace zeb::commands::project
