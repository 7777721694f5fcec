#include "kernel/gui/zfiledialog.h"

#include "kernel/gui/look.h"
#include "kernel/main/overseer.h"
#include "kernel/main/usersettings.h"

#include <QHeaderView>
#include <QLineEdit>
#include <QRegularExpression>
#include <QTreeView>

namespace zeb::util {

namespace {

QString findFolder(const QString& key)
{
    for (const QString& name : {key, QString(ZFileDialog::LastFolder)})
        if (const QString folder = zebSettings()->value(name).toString(); QFileInfo(folder).isDir())
            return folder;
    return zeb::main::Overseer::homeDirPath();
}

/// Such as ".jpg" and ".jpeg" for "Photos (*.jpg *.jpeg)".
QStringList getSuffixes(const QString& types)
{
    static const QRegularExpression suffix("\\*(\\.[^\\s)]+)");
    QStringList suffixes;
    for (auto found = suffix.globalMatch(types); found.hasNext();)
        suffixes << found.next().captured(1);
    return suffixes;
}

} // namespace

ZFileDialog::ZFileDialog(AcceptMode mode, const QString& title, const QStringList& types, const QString& folderKey)
    : QFileDialog(nullptr, title, findFolder(folderKey))
    , m_FolderKey(folderKey)
{
    // The same dialog on every desktop: native ones ignore some of what modules set.
    setOption(DontUseNativeDialog);
    setViewMode(Detail);
    setAcceptMode(mode);
    setFileMode(mode == AcceptSave ? AnyFile : ExistingFile);
    if (!types.isEmpty())
        setNameFilters(types);
    // Else there is no room left for the names.
    resize(zeb::gui::getWindowSize(860, 540));
    QHeaderView* const columns = findChild<QTreeView*>("treeView")->header();
    columns->setSectionResizeMode(QHeaderView::ResizeToContents);
    columns->setSectionResizeMode(0, QHeaderView::Stretch);
    connect(this, &QDialog::accepted, this, &ZFileDialog::rememberFolder);
    // Before another type is chosen: the dialog then replaces what stands behind the last dot.
    if (mode == AcceptSave)
        connect(findChild<QLineEdit*>("fileNameEdit"), &QLineEdit::editingFinished, this, &ZFileDialog::completeName);
}

QString ZFileDialog::askForFile()
{
    return exec() == Accepted ? selectedFiles().value(0) : QString();
}

void ZFileDialog::accept()
{
    if (acceptMode() == AcceptSave)
        completeName();
    QFileDialog::accept();
}

QString ZFileDialog::completed(const QString& name) const
{
    const QStringList chosen = getSuffixes(selectedNameFilter());
    if (chosen.isEmpty() || name.isEmpty() || name.endsWith('/') || QFileInfo(directory(), name).isDir())
        return name;
    for (const QString& suffix : getSuffixes(nameFilters().join(' ')))
        // In the same letters, since not every reader takes others.
        if (name.endsWith(suffix, Qt::CaseInsensitive))
            return name.chopped(suffix.size()) + suffix;
    return name + chosen.first();
}

void ZFileDialog::completeName()
{
    auto* const field = findChild<QLineEdit*>("fileNameEdit");
    if (const QString name = completed(field->text()); name != field->text())
        field->setText(name);
}

void ZFileDialog::rememberFolder() const
{
    const QString folder = QFileInfo(selectedFiles().value(0)).absolutePath();
    if (!QFileInfo(folder).isDir())
        return;
    for (const QString& key : {m_FolderKey, QString(LastFolder)})
        zeb::main::usersettings::remember(key, folder);
}

} // namespace zeb::util
