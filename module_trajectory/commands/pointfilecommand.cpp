/*
 * Gives commands for point files a menu entry, a parameter for the file name and a check of its
 * ending, with a dialog for saving or loading that is built only when the panel factory asks for
 * it.
 */
#include "module_trajectory/commands/pointfilecommand.h"

#include "kernel/main/command/refuse.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/parameter/parameter.h"

using namespace zeb::main;
using zeb::util::ZFileDialog;

namespace zeb::commands::trajectory {

// The callback holds this, so the factory must not be used beyond the life of the command.
PointFileCommand::PointFileCommand(const QString& name, const QString& description, const QString& entryText,
                                   const char* icon, QFileDialog::AcceptMode direction)
    : Command(new CommandDescriptor(description, name),
              new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Trajectory"), 0, name, entryText,
                                       new QIcon(QString(":/module_trajectory/image/%1.png").arg(icon))))
    , m_Direction(direction)
    , mp_FilePanels(std::make_unique<FileParameterPanelFactory>([this] { return createDialog(); }))
{
}

// Defined here because the header only declares the panel factory, and unique_ptr needs the whole
// type to delete it.
PointFileCommand::~PointFileCommand() = default;

ParameterSet& PointFileCommand::addSetWithFile(const QString& name, const QString& descriptionOfFile)
{
    ParameterSet& set = getParameterSets().emplace_back(0, name);
    // The parameter gets a plain pointer; the factory stays the command's own.
    set.addParameter(new Parameter<QString>("filename", descriptionOfFile, QString(), true, mp_FilePanels.get()));
    return set;
}

ZFileDialog* PointFileCommand::createDialog() const
{
    const QString title = m_Direction == QFileDialog::AcceptSave ? QObject::tr("Save Trajectory Points")
                                                                 : QObject::tr("Load Trajectory Points");
    return new ZFileDialog(m_Direction, title, {QObject::tr("Text File (*.txt)")},
                           "settings/trajectorypointsdirectory");
}

bool PointFileCommand::isTextFile(const QString& file)
{
    // The comparison is case-sensitive: "way.txt" passes, "way.TXT" is refused.
    if (file.endsWith(".txt"))
        return true;
    refuseWithWarning(file.endsWith(".zebtrajectorypoints")
                          ? "Binary not yet implemented"
                          : "No valid (zebtrajectorypoints, txt) file extension selected");
    return false;
}

} // namespace zeb::commands::trajectory
