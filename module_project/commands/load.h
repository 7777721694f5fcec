#pragma once

#include "kernel/main/command/greying.h"
#include "kernel/main/running/startbyhand.h"

namespace zeb::io {
class ZTarFile;
}

namespace zeb::commands::project {

/// Replaces the whole state of the work by the content of a project file.
///
/// A project that does not load leaves an empty scene. Neither it nor one of which something had to be left out
/// becomes the current project.
class Load : public zeb::main::Command, public zeb::main::StartQuestion
{
public:
    static const QString CommandName;
    /// The command string that loads the file.
    static QString commandFor(const QString& fileName);

    Load();

    /// A user who gives up changes here clears the scene first, also in a macro, which can then do without the
    /// question.
    bool mayStart(const QString& arguments) override;
    void execute() override;

private:
    enum class Loaded { Nothing, Part, All };

    void createEntries();
    static void showGUIWindow(QAction* action, zeb::main::CommandGUIDescriptor* entry);

    Loaded load(const QString& fileName);
    Loaded readArchive(zeb::io::ZTarFile& archive);
    static void announce(const QString& fileName, Loaded loaded);
    static void clearScene();
    static void forgetProject();

    zeb::main::Greying m_Greying;
};

} // namespace zeb::commands::project
