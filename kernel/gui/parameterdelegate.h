#pragma once

#include <QStyledItemDelegate>

namespace zeb::gui {

/// Edits an item with its parameter's panel and writes the new text into the display role.
class ParameterDelegate : public QStyledItemDelegate
{
    Q_OBJECT
public:
    /// The item's parameter, as meta-type "zeb::main::AbstractParameter*".
    static const int AbstractParameterRole;

    explicit ParameterDelegate(QObject* parent = nullptr);

    QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem& option, const QModelIndex& index) const override;
    void setEditorData(QWidget* editor, const QModelIndex& index) const override;
    void setModelData(QWidget* editor, QAbstractItemModel* model, const QModelIndex& index) const override;
};

} // namespace zeb::gui
