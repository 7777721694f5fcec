#pragma once

#include <QMenu>
#include <QStandardItemModel>
#include <QTreeView>

namespace zeb::gui::diagram {

/// The list of the project's documents, in which they are opened, renamed and deleted.
class DocumentManager : public QTreeView
{
    Q_OBJECT
public:
    explicit DocumentManager(QWidget* parent = nullptr);

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;

private slots:
    /// Leaves the rows alone that stay: the user may be renaming one.
    void updateList();
    void itemChanged(QStandardItem* item);
    /// Shows it in the viewer.
    void editDocument(const QModelIndex& index);
    void showSelectedDocument();
    void editSelectedDocument();
    void renameSelectedDocument();
    void deleteSelectedDocuments();

private:
    void addMenuEntry(const QString& icon, const QString& text, void (DocumentManager::*slot)());

    QStandardItemModel* mp_Model;
    QMenu* mp_Menu;
};

} // namespace zeb::gui::diagram
