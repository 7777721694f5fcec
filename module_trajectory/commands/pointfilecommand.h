#pragma once

#include "kernel/gui/zfiledialog.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"

namespace zeb::main {
class FileParameterPanelFactory;
}

namespace zeb::commands::trajectory {

/// What exporting and importing points share: a menu entry, and a file name as the first parameter of the one set.
class PointFileCommand : public zeb::main::Command
{
public:
    ~PointFileCommand() override;

protected:
    /// The icon is one of the module's, named without folder and suffix.
    PointFileCommand(const QString& name, const QString& description, const QString& entryText, const char* icon,
                     QFileDialog::AcceptMode direction);

    zeb::util::ZFileDialog* createDialog() const;
    zeb::main::ParameterSet& addSetWithFile(const QString& name, const QString& descriptionOfFile);

    /// False, with a warning, for every ending but ".txt".
    static bool isTextFile(const QString& file);

private:
    const QFileDialog::AcceptMode m_Direction;
    const std::unique_ptr<zeb::main::FileParameterPanelFactory> mp_FilePanels;
};

} // namespace zeb::commands::trajectory
