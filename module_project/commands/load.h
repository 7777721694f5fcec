#pragma once

#include "kernel/main/command/greying.h"
#include "kernel/main/running/startbyhand.h"
#include "kernel/util/guarded.h"

namespace zeb::io {
class ZGZFile;
class ZTarFile;
} // namespace zeb::io

namespace zeb::commands::project {

/// Replaces the whole state of the work by the content of a project file.
///
/// A file that is missing or is no project changes nothing; one that cannot be read to its end leaves an empty scene.
/// Neither it nor one of which something had to be left out becomes the current project.
class Load : public zeb::main::Command, public zeb::main::StartQuestion
{
public:
    static const QString CommandName;
    /// The command string that loads the file.
    static QString commandFor(const QString& fileName);

    Load();

    /// For a user who gives up changes here, a macro clears the scene first, and can then do without the question.
    bool mayStart(const QString& arguments) override;
    void execute() override;

private:
    enum class Loaded { Nothing, Part, All };

    /// What the user has said before the run. The line is that of the macro which clears the scene, or 0.
    struct Consent
    {
        QString file;
        quint64 clearingLine = 0;
    };

    void createEntries();
    static void showGUIWindow(QAction* action, zeb::main::CommandGUIDescriptor* entry);

    /// The archive lies in the file.
    Loaded load(zeb::io::ZTarFile& archive, const zeb::io::ZGZFile& file);
    Loaded readArchive(zeb::io::ZTarFile& archive);
    static void announce(const QString& fileName, Loaded loaded);
    static void clearScene();
    static void forgetProject();

    zeb::main::Greying m_Greying;
    zeb::util::Guarded<Consent> m_Consent;
};

} // namespace zeb::commands::project
