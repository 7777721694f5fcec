/*
 * Lets a view edit a cell with the panel of the parameter that its item carries, or with Qt's own
 * editor if it carries none. The hidden panel is a direct child of the editor, where the later
 * calls find it again, and its presence tells the two kinds of editor apart. On commit a valid
 * entry goes into the parameter and then, as text, into the model; a refused one is logged and
 * shown as a tool tip instead.
 */
#include "kernel/gui/parameterdelegate.h"

#include "kernel/log/warn.h"
#include "kernel/main/form/parameterpanel.h"

#include <QTimer>
#include <QToolTip>

namespace zeb::gui {

using zeb::main::AbstractParameter;
using zeb::main::ParameterPanel;

const int ParameterDelegate::AbstractParameterRole = Qt::UserRole + 100;

namespace {

ParameterPanel* findPanel(QWidget* editor)
{
    return editor->findChild<ParameterPanel*>(QString(), Qt::FindDirectChildrenOnly);
}

/// The editor closes, and the cell shows its former value. The same text may be handed in again on the way.
void refuse(const ParameterPanel& panel, QWidget& editor)
{
    constexpr char RefusedText[] = "refusedText";
    const QString text = panel.getEnteredText();
    if (editor.property(RefusedText) == text)
        return;
    editor.setProperty(RefusedText, text);
    const QString reason = QObject::tr("\"%1\" was not taken over. %2").arg(text, panel.getErrorText());
    zeb::log::warn(reason);
    // Only later, because the change of focus would hide it.
    QWidget* const view = editor.parentWidget();
    // The place is worked out now, as the editor may be gone when the timer fires. With the view
    // as context, nothing is shown if that is gone too.
    QTimer::singleShot(0, view, [view, reason, place = editor.mapToGlobal(QPoint(0, editor.height() / 2))] {
        QToolTip::showText(place, reason, view);
    });
}

} // namespace

ParameterDelegate::ParameterDelegate(QObject* parent)
    : QStyledItemDelegate(parent)
{
}

/// The cell gets the panel's editor without its label; the panel itself stays behind, hidden in it.
QWidget* ParameterDelegate::createEditor(QWidget* parent, const QStyleOptionViewItem& option,
                                         const QModelIndex& index) const
{
    auto* const parameter = index.data(AbstractParameterRole).value<AbstractParameter*>();
    if (!parameter)
        return QStyledItemDelegate::createEditor(parent, option, index);

    ParameterPanel* const panel = ParameterPanel::create(parameter);
    QWidget* const editor = panel->getEditorWidget();
    // The editor moves to the view before the panel moves into the editor, so the two never become
    // each other's parent. Deleting the editor then deletes the panel.
    editor->setParent(parent);
    editor->setAutoFillBackground(true);
    panel->setParent(editor);
    panel->hide();
    connect(panel, &ParameterPanel::editingFinished, this,
            [this, editor] { emit const_cast<ParameterDelegate*>(this)->commitData(editor); });
    return editor;
}

void ParameterDelegate::setEditorData(QWidget* editor, const QModelIndex& index) const
{
    if (ParameterPanel* const panel = findPanel(editor))
        panel->updateWidget();
    else
        QStyledItemDelegate::setEditorData(editor, index);
}

void ParameterDelegate::setModelData(QWidget* editor, QAbstractItemModel* model, const QModelIndex& index) const
{
    ParameterPanel* const panel = findPanel(editor);
    if (!panel) {
        QStyledItemDelegate::setModelData(editor, model, index);
        return;
    }
    if (!panel->confirmParameter())
        return refuse(*panel, *editor);
    // Set first, so that the cell shows the text the parameter itself gives for its new value, not
    // the one typed.
    panel->setParameter();
    model->setData(index, panel->getParameter()->toString(), Qt::DisplayRole);
}

} // namespace zeb::gui
