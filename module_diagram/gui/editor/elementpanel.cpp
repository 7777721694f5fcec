/*
 * Shows the parameters of one element as a two-column tree and carries changes both ways. An
 * edited cell goes through itemChanged into its parameter, and the element then announces the
 * change; an ELEMENT_CHANGED event comes in through refresh, which writes the values into the
 * cells again. Both directions raise the same flag while they work, so that neither answers the
 * other.
 */
#include "module_diagram/gui/editor/elementpanel.h"

#include "kernel/gui/parameterdelegate.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/parameter/customdataobject.h"
#include "module_diagram/diagramevents.h"
#include "module_diagram/gui/keyclaim.h"
#include "module_diagram/report/elements/element.h"

#include <QApplication>
#include <QHeaderView>
#include <QScopedValueRollback>
#include <QStandardItemModel>
#include <QTreeView>
#include <QVBoxLayout>

using namespace zeb::main;
using zeb::gui::ParameterDelegate;

namespace zeb::diagram::report::gui {

namespace {

// A QStandardItem is editable unless told otherwise, so the flags are given in full here.
QStandardItem* createItem(const QString& text, Qt::ItemFlags flags)
{
    auto* const item = new QStandardItem(text);
    item->setFlags(flags);
    return item;
}

} // namespace

ElementPanel::ElementPanel(Element* element)
    : mp_Element(element)
{
    new KeyClaim(this);
    auto* const tree = new QTreeView;
    auto* const model = new QStandardItemModel(0, 2, tree);
    for (const ParameterSet* const group : element->getParameters().getParameterSets())
        model->appendRow(createGroupRow(*group));

    tree->setModel(model);
    tree->setRootIsDecorated(false);
    tree->setHeaderHidden(true);
    tree->setExpandsOnDoubleClick(false);
    // A text of many lines gets one, like the others.
    tree->setUniformRowHeights(true);
    tree->setEditTriggers(QTreeView::DoubleClicked | QTreeView::EditKeyPressed | QTreeView::AnyKeyPressed);
    tree->setItemDelegateForColumn(1, new ParameterDelegate(tree));
    tree->expandAll();
    tree->header()->setSectionResizeMode(0, QHeaderView::ResizeToContents);

    auto* const rows = new QVBoxLayout(this);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->addWidget(tree);

    connect(model, &QStandardItemModel::itemChanged, this, &ElementPanel::itemChanged);
    listen(this, zeb::events::ELEMENT_CHANGED, &ElementPanel::refresh, element);
}

// The children go in the destructor of the base class, when the map and the flag no longer exist;
// nothing may call back into the panel by then.
ElementPanel::~ElementPanel()
{
    EventManager::unregisterAllEventFunctionsOf(this);
    // A cell that is being edited hands in its value when it goes.
    findChild<QStandardItemModel*>()->disconnect(this);
}

/// A cell hands in its value when it loses the keyboard.
void ElementPanel::takeTypedValue()
{
    // Giving the focus to the tree takes it from the cell's editor in the same panel. If no panel
    // holds the focus, nothing happens.
    for (QWidget* widget = QApplication::focusWidget(); widget; widget = widget->parentWidget())
        if (const auto* const panel = qobject_cast<ElementPanel*>(widget))
            return panel->findChild<QTreeView*>()->setFocus();
}

/// Or there would soon be a row of tabs with the same title.
void ElementPanel::showEvent(QShowEvent* event)
{
    QWidget::showEvent(event);
    // A floating panel is still found as a child of the main window, but has a window of its own
    // and is left alone.
    for (const ElementPanel* const other : window()->findChildren<ElementPanel*>()) {
        if (other != this && other->window() == window())
            other->parentWidget()->hide();
    }
}

// Besides building the row, it enters each value cell in the map that refresh walks, and ties the
// cell to its parameter for itemChanged.
QList<QStandardItem*> ElementPanel::createGroupRow(const ParameterSet& group)
{
    constexpr Qt::ItemFlags Selectable = Qt::ItemIsEnabled | Qt::ItemIsSelectable;
    QStandardItem* const title = createItem(group.getParameterSetName(), Qt::ItemIsEnabled);
    for (AbstractParameter* const parameter : group.getParameterList()) {
        QStandardItem* const value = createItem(parameter->toString(), Selectable | Qt::ItemIsEditable);
        value->setData(QVariant::fromValue(parameter), ParameterDelegate::AbstractParameterRole);
        title->appendRow({createItem(parameter->getParameterName(), Selectable), value});
        m_ValueItems[parameter] = value;
    }
    // Without flags, the empty cell beside a title can be neither selected nor edited.
    return {title, createItem({}, Qt::NoItemFlags)};
}

// Titles and names carry no parameter and end at the null check. A text that the parameter cannot
// take ends there too, and never reaches the element.
void ElementPanel::itemChanged(QStandardItem* item)
{
    auto* const parameter = item->data(ParameterDelegate::AbstractParameterRole).value<AbstractParameter*>();
    if (m_IsPassingChange || !mp_Element || !parameter || !parameter->isCastable(item->text()))
        return;
    {
        const QScopedValueRollback passing(m_IsPassingChange, true);
        // The cell's editor has set the value already, and its text may be a rounded one.
        if (item->text() != parameter->toString())
            parameter->castString(item->text());
        // Still under the flag, so a refresh that this sets off at once does nothing. The one
        // after the block runs with the flag down.
        mp_Element->informChanged();
    }
    // A text with a wider border is higher.
    refresh(nullptr);
}

void ElementPanel::refresh(const Event*)
{
    if (m_IsPassingChange)
        return;
    // Each setText that alters a cell emits itemChanged; without the flag, that would report the
    // element as changed though nobody edited it.
    const QScopedValueRollback passing(m_IsPassingChange, true);
    for (const auto& [parameter, item] : m_ValueItems)
        item->setText(parameter->toString());
}

} // namespace zeb::diagram::report::gui
