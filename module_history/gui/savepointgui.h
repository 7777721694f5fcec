#pragma once

#include "module_history/historyhandler.h"

#include <QCheckBox>
#include <QPushButton>
#include <QStandardItemModel>
#include <QTreeView>
#include <QWidget>

namespace zeb::gui::history {

/// The list of savepoints: a row each, with a column for every type that can be saved.
class SavepointGUI : public QWidget
{
    Q_OBJECT
public:
    explicit SavepointGUI(QWidget* parent = nullptr, Qt::WindowFlags flags = Qt::WindowFlags());
    ~SavepointGUI() override;

public slots:
    void createSavepoint();
    void restoreSavepoint();
    void deleteSavepoint();
    void addSavepoint(zeb::history::Savepoint* savepoint);
    void restoreSavepoint(const QModelIndex& index);
    void deleteSavepoint(const QModelIndex& index);
    /// A click on a type of a savepoint leaves it out of restoring, or takes it in again.
    void toggleRestoreType(const QModelIndex& index);
    void itemChanged(QStandardItem* item);

private:
    void buildForm();
    void addTypes();
    void fillTree();
    void savepointAdded(const zeb::main::Event* event);
    void savepointRemoved(const zeb::main::Event* event);
    void savepointRenamed(const zeb::main::Event* event);
    /// -1 when there is none.
    int findRow(const zeb::history::Savepoint* savepoint) const;
    /// Types that were registered after the columns were made cannot be chosen; they always take part.
    QStringList withLateTypes(QStringList typeNames) const;
    void enableButtons(bool enable);
    zeb::history::Savepoint* getSavepoint(int row) const;

    QTreeView* mp_Tree;
    QPushButton* mp_Delete;
    QPushButton* mp_Restore;
    QPushButton* mp_New;
    QStandardItemModel* m_Model;
    QList<QCheckBox*> m_TypeCheckBoxes;
    QMap<QString, int> m_TypeColumns;
    int m_NameColumn;
};

} // namespace zeb::gui::history
