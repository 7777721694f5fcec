/*
 * Shows the children of one type under the scene's first path as rows, and keeps list and scene in
 * step. Scene events reach updateList() through the refresher, which renews the rows and then
 * marks the focused one. The other way, selecting, clicking or dragging a row ends in a command,
 * and the scene is not changed directly. Rows do not keep their elements alive, so each use has to
 * reckon with an element that has gone.
 */
#include "module_trajectory/gui/pathlist.h"

#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "module_scene/commands/element/reorderchilds.h"
#include "module_scene/gui/elementpanels.h"
#include "module_scene/gui/updaterows.h"
#include "module_scene/tree/sceneevents.h"
#include "module_trajectory/elements/scenetriangle.h"

#include <QContextMenuEvent>
#include <QMenu>

using namespace zeb::main;
using zeb::scene::_GlobalScene;
using zeb::scene::SceneElement;
using zeb::scene::trajectory::SceneTriangle;
using zeb::util::ZPointer;

namespace zeb::gui::trajectory {

namespace {

// An unknown command adds nothing. The actions stay with their descriptors, since QMenu does not
// own actions added this way, and so they outlive the menu.
void addContextEntries(QMenu& menu, const QString& commandName)
{
    if (Command* const command = ModuleManager::getCommand(commandName))
        for (const CommandGUIDescriptor* entry : command->getCommandGUIDescriptors())
            if (entry->getGUIFlag() & CommandGUIDescriptor::CONTEXTMENU)
                menu.addAction(entry->getQAction());
}

/// By command, because those that follow may act on the focused element, also in a macro. That takes the models to a
/// triangle, also back to the focused one, which they have left for a step.
void focus(const SceneElement& element)
{
    const auto* const triangle = dynamic_cast<const SceneTriangle*>(&element);
    if (!element.isFocused() || (triangle && triangle->haveModelsLeft()))
        zeb::gui::runCommand("selectsceneelements([" + zeb::util::quoteArgument(element.getName()) + "])");
}

} // namespace

/// Tells the name that its element has at the moment, so that it only has to be painted again.
class PathList::ListItem : public QListWidgetItem
{
public:
    explicit ListItem(const SceneElement* element)
        : shown(element)
    {
    }

    QVariant data(int role) const override
    {
        // Other roles, and a row whose element has gone, get what the item itself holds.
        const auto element = role == Qt::DisplayRole ? shown.lock() : nullptr;
        return element ? element->getName() : QListWidgetItem::data(role);
    }

    const ShownElement<> shown;
};

PathList::PathList(const QString& pathType, const QString& childType, const QStringList& menuCommands)
    : m_PathType(pathType)
    , m_ChildType(childType)
    , m_MenuCommands(menuCommands)
    , m_Refresher([this] { updateList(); })
{
    setUniformItemSizes(true);
    setDragDropMode(InternalMove);
    // Not the current row: a list that gets the keyboard makes its first row current, and focusing moves models.
    connect(this, &QListWidget::itemSelectionChanged, this, &PathList::focusSelected);
    // A click on the row that is already selected changes no selection, yet it has to bring back
    // models that have left the triangle.
    connect(this, &QListWidget::itemClicked, this, &PathList::focusSelected);
    // A drag moves only the rows of the widget; reordered() carries the new order over to the
    // scene.
    connect(model(), &QAbstractItemModel::rowsMoved, this, &PathList::reordered);

    using namespace zeb::events;
    m_Refresher.follow({SCENE_ELEMENT_ADDED, SCENE_ELEMENT_REMOVED, SCENE_ELEMENTS_REPARENTED,
                        SCENE_ELEMENT_CHILDS_REORDERED, SCENE_ELEMENT_RENAMED, SCENE_ELEMENT_FOCUSED});
}

// The cast holds because updateList() fills the list with nothing but ListItems. No row gives
// null, as with a click beside the rows.
ZPointer<SceneElement> PathList::getElement(const QListWidgetItem* row) const
{
    return row ? static_cast<const ListItem*>(row)->shown.lock() : nullptr;
}

void PathList::updateList()
{
    const auto path = _GlobalScene()->getFirstSceneElementByType(m_PathType);
    updateRows<ListItem>(*this, path ? path->findAllChildsOfType(m_ChildType, false) : SceneElement::List(),
                         [](const auto& element) { return new ListItem(element.get()); });
    // Comes after the rows are renewed, because the focused element may have a new row or none.
    showFocus();
}

void PathList::showFocus()
{
    const auto focused = _GlobalScene()->getFocusedNode();
    // Searches upwards from the last row and ends at -1 if no row has the focus: with three rows,
    // 2, 1, 0, -1. A disabled list starts at -1, which clears the mark.
    int row = isEnabled() ? count() - 1 : -1;
    while (row >= 0 && !(focused == static_cast<ListItem*>(item(row))->shown))
        --row;
    // Without this, marking the row would raise itemSelectionChanged, and focusSelected() would
    // run a command as if the user had chosen it.
    const QSignalBlocker blocker(this);
    setCurrentRow(row, QItemSelectionModel::ClearAndSelect);
}

void PathList::focusSelected()
{
    // value(0) gives null for an empty selection, where an index would be out of range.
    if (const auto element = getElement(selectedItems().value(0)))
        focus(*element);
}

void PathList::reordered()
{
    const auto path = _GlobalScene()->getFirstSceneElementByType(m_PathType);
    if (!path)
        return;
    SceneElement::List order;
    // Elements that have gone or now have another parent are left out, so the command names only
    // children of this path.
    for (int row = 0; row < count(); ++row)
        if (const auto element = getElement(item(row)); element && element->getParentSceneElement() == path)
            order.push_back(element);
    Overseer::executeNativeCommand(zeb::commands::scene::ReorderChilds::buildCommand(path, order));
}

void PathList::changeEvent(QEvent* event)
{
    QListWidget::changeEvent(event);
    if (event->type() == QEvent::EnabledChange)
        showFocus();
}

void PathList::contextMenuEvent(QContextMenuEvent* event)
{
    const auto element = getElement(itemAt(event->pos()));
    if (!element)
        return;
    // Comes before the menu opens, because its entries may act on the focused element.
    focus(*element);
    auto* const menu = new QMenu(this);
    // popup() returns at once, so the menu has to outlive this call and deletes itself when it
    // closes.
    menu->setAttribute(Qt::WA_DeleteOnClose);
    for (const QString& command : m_MenuCommands)
        addContextEntries(*menu, command);
    menu->popup(event->globalPos());
}

} // namespace zeb::gui::trajectory
