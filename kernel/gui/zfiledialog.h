#pragma once

#include <QFileDialog>

namespace zeb::util {

/// The dialog for every file that the user opens or saves. A name to save gets the suffix of the chosen type, unless it
/// has that of another type on offer, and no file is replaced without a question.
class ZFileDialog : public QFileDialog
{
    Q_OBJECT
public:
    /// For files that share no folder with others of their kind.
    static constexpr char LastFolder[] = "settings/lastdirectory";

    /// The types are such as "PNG-File (*.png)". The folder opens that the user's settings hold under the key, else the
    /// one where a file was last chosen, else the user's own.
    ZFileDialog(AcceptMode mode, const QString& title, const QStringList& types, const QString& folderKey = LastFolder);

    /// Shows the dialog. Empty when the user gives up.
    QString askForFile();
    /// The name with its suffix.
    QString completed(const QString& name) const;

protected:
    void accept() override;

private:
    void completeName();
    void rememberFolder() const;

    const QString m_FolderKey;
};

} // namespace zeb::util
