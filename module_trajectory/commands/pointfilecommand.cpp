#include "module_trajectory/commands/pointfilecommand.h"

#include "kernel/gui/zfiledialog.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameter.h"
#include "kernel/main/usersettings.h"

using namespace zeb::main;

namespace zeb::commands::trajectory {

namespace {

constexpr char DirectoryKey[] = "settings/trajectorypointsdirectory";

} // namespace

PointFileCommand::PointFileCommand(const QString& name, const QString& description, const QString& entryText,
                                   const char* icon, QFileDialog::AcceptMode direction)
    : Command(new CommandDescriptor(description, name),
              new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Trajectory"), 0, name, entryText,
                                       new QIcon(QString(":/module_trajectory/image/%1.png").arg(icon))))
    , m_Direction(direction)
    , mp_FilePanels(std::make_unique<FileParameterPanelFactory>([this] { return createDialog(); }))
{
}

PointFileCommand::~PointFileCommand() = default;

ParameterSet& PointFileCommand::addSetWithFile(const QString& name, const QString& descriptionOfFile)
{
    ParameterSet& set = getParameterSets().emplace_back(0, name);
    set.addParameter(new Parameter<QString>("filename", descriptionOfFile, QString(), true, mp_FilePanels.get()));
    return set;
}

QFileDialog* PointFileCommand::createDialog() const
{
    const bool saves = m_Direction == QFileDialog::AcceptSave;
    auto* const dialog = new zeb::util::ZFileDialog;
    dialog->setWindowTitle(saves ? QObject::tr("Save Trajectory Points") : QObject::tr("Load Trajectory Points"));
    dialog->setNameFilter(QObject::tr("Text File (*.txt)"));
    dialog->setAcceptMode(m_Direction);
    dialog->setFileMode(saves ? QFileDialog::AnyFile : QFileDialog::ExistingFile);
    dialog->setDefaultSuffix(saves ? "txt" : "zebtrajectorypoints");
    dialog->setDirectory(zebSettings()->value(DirectoryKey, Overseer::homeDirPath()).toString());
    return dialog;
}

void PointFileCommand::rememberDirectoryOf(const QString& file)
{
    if (const QDir directory = QFileInfo(file).dir(); directory.exists())
        usersettings::remember(DirectoryKey, directory.absolutePath());
}

bool PointFileCommand::isTextFile(const QString& file, const zeb::log::Warner& warn)
{
    if (file.endsWith(".txt"))
        return true;
    warn(file.endsWith(".zebtrajectorypoints") ? "Binary not yet implemented"
                                               : "No valid (zebtrajectorypoints, txt) file extension selected",
         "execute");
    return false;
}

} // namespace zeb::commands::trajectory
