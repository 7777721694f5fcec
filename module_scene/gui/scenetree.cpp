/*
 * Mirrors a scene's elements as tree rows and turns what the user does there into commands.
 * Notices from the scene arrive through SceneObserver or the event functions; updateTree() carries
 * out single additions and removals at once, while other changes set a flag and ask m_Refresher
 * for a later refresh(). Rows ask their element for name and icon when painted, so many changes
 * need only a repaint. Renaming and dropping leave the rows alone: the command changes the scene,
 * whose notice then changes the tree. Code that alters rows or selection runs under a
 * QSignalBlocker, or it would come back as a selection command.
 */
#include "module_scene/gui/scenetree.h"

#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/event/zobserver.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/main/window/contextmenuupdater.h"
#include "kernel/main/window/typingguard.h"
#include "module_scene/commands/element/renamesceneelement.h"
#include "module_scene/gui/elementpanels.h"
#include "module_scene/tree/sceneevents.h"

#include <QContextMenuEvent>
#include <QMenu>
#include <QMessageBox>
#include <QMimeData>
#include <QScrollBar>

#include <algorithm>

using zeb::main::Event;
using zeb::main::EventManager;
using zeb::scene::Scene;
using zeb::scene::SceneElement;
using zeb::util::quoteArgument;
using zeb::util::ZPointer;

namespace zeb::gui {

namespace {

// Drags carry this type because mimeTypes() returns it, and dragEnterEvent() turns away whatever
// lacks it.
constexpr char MimeType[] = "application/x-tamsor-elements";

// An element left out here takes all below it out of the tree too: createItem() does not descend
// into it, and addElement() finds no row for the parent of its children.
bool isShown(const SceneElement& element)
{
    return element.isFocusable() && !element.isInternal();
}

/// Whether the item is the other one or stands somewhere below it.
bool isInside(const QTreeWidgetItem* item, const QTreeWidgetItem* other)
{
    // If either item is null the walk ends in null and the answer is no, which getItemsToDrop()
    // relies on when it is asked without a target.
    while (item && item != other)
        item = item->parent();
    return item;
}

QString describe(const SceneElement& element)
{
    // Entries 12 to 14 are the translation of a 4x4 matrix that is stored column by column.
    const SceneElement::Matrix complete = element.getCompleteTransformMatrix();
    return "Position:\n" + formatLengths({complete[12], complete[13], complete[14], 1}) + "\n\nTransformMatrix (" +
           describeMatrixUnit() + ")\n" + formatMatrix(element.getTransformMatrix()) + "Origin\n" +
           formatMatrix(element.getOrigin()) + "Complete\n" + formatMatrix(complete);
}

} // namespace

/// Shows its element as it is at the moment, so that it only has to be painted again.
class SceneTree::Item : public QTreeWidgetItem
{
public:
    // Enters itself into the tree's map, so findItem() knows the row even before it is attached to
    // a parent.
    Item(SceneTree& tree, const Element* element)
        : QTreeWidgetItem(UserType)
        , shown(element)
        , m_Tree(tree)
    {
        // rebuild() makes the top row without asking isShown(), so an element that cannot be
        // focused may get here. Its row can be opened and closed, but not selected, renamed,
        // dragged or dropped on.
        setFlags(element->isFocusable() ? Qt::ItemIsSelectable | Qt::ItemIsEditable | Qt::ItemIsDragEnabled |
                                              Qt::ItemIsDropEnabled | Qt::ItemIsEnabled
                                        : Qt::ItemIsEnabled);
        m_Tree.m_Items[shown.getSerialNumber()] = this;
    }

    // Runs for every row below a deleted one as well, since Qt deletes children with their parent.
    // The entry is erased only if it still points here, because a newer row for the same element
    // may have taken it over.
    ~Item() override
    {
        const auto entry = m_Tree.m_Items.find(shown.getSerialNumber());
        if (entry != m_Tree.m_Items.end() && entry->second == this)
            m_Tree.m_Items.erase(entry);
    }

    QVariant data(int column, int role) const override
    {
        // The element may be gone before the tree has caught up; the base class then answers with
        // what the item itself stores.
        const auto element = shown.lock();
        if (!element)
            return QTreeWidgetItem::data(column, role);
        switch (role) {
        case Qt::DisplayRole:
        case Qt::EditRole:
            return element->getName();
        case Qt::DecorationRole:
            return getVisibilityIcon(element->isVisible());
        case Qt::ToolTipRole:
            return describe(*element);
        default:
            return QTreeWidgetItem::data(column, role);
        }
    }

    // A typed name is not stored in the row but handed to rename(), so the old name stays visible
    // until the scene has really changed.
    void setData(int column, int role, const QVariant& value) override
    {
        if (role == Qt::EditRole)
            // Not from inside the editor, which a message box must not outlast.
            QTimer::singleShot(0, &m_Tree, [tree = &m_Tree, renamed = shown, name = value.toString()] {
                // The weak handle was copied because both the row and the element may vanish
                // before the timer fires. With the tree as its context, the timer is dropped if
                // the tree goes first.
                if (const auto element = renamed.lock())
                    tree->rename(element, name);
            });
        else
            QTreeWidgetItem::setData(column, role, value);
    }

    const ShownElement<> shown;

private:
    SceneTree& m_Tree;
};

// Tied to the scene for exactly as long as it lives, so resetting mp_SceneObserver ends the
// notices.
class SceneTree::SceneObserver : public zeb::util::ZObserver
{
public:
    explicit SceneObserver(SceneTree& tree)
        : m_Tree(tree)
    {
        m_Tree.m_Scene->attachObserver(this);
    }
    ~SceneObserver() override { m_Tree.m_Scene->detachObserver(this); }

    void update(void* data, void*) override
    {
        if (!(m_Tree.m_Scene->getChangeCause() & Scene::CHANGED_STRUCTURE))
            return;
        // The lambda borrows this call's data by reference, so it has to have run before update()
        // returns. A rebuild needs no data, and setting its atomic flag can be done from the
        // calling thread.
        if (data)
            zeb::util::runOnApplicationThread([&] { m_Tree.updateTree(static_cast<Scene::sChangeInfos*>(data)); });
        else
            m_Tree.requestRebuild();
    }

private:
    SceneTree& m_Tree;
};

SceneTree::SceneTree(const ZPointer<Scene>& scene, QWidget* parent)
    : QTreeWidget(parent)
    , m_Scene(scene)
    , mp_ContextMenu(new QMenu(this))
    , mp_MenuUpdater(new zeb::main::ContextMenuUpdater(mp_ContextMenu, "scenetree"))
    , m_Refresher([this] { refresh(); })
{
    setHeaderHidden(true);
    setUniformRowHeights(true);
    // A double click opens the properties, so it must neither start the editor nor expand the row.
    setEditTriggers(EditKeyPressed);
    setExpandsOnDoubleClick(false);
    setSelectionMode(ExtendedSelection);
    setDragEnabled(true);
    setAcceptDrops(true);
    // Elements are dropped on others, never between them.
    setDragDropOverwriteMode(true);
    zeb::main::TypingGuard::keepShortcuts(*this);

    connect(this, &QTreeWidget::itemSelectionChanged, this, &SceneTree::selectElements);
    connect(this, &QTreeWidget::itemDoubleClicked, this, [](QTreeWidgetItem* item) {
        if (const auto element = elementOf(item))
            showProperties(*element);
    });

    mp_SceneObserver = std::make_unique<SceneObserver>(*this);
    // These two change the order of rows and lead to a rebuild, whereas the events followed below
    // only need the selection compared and the rows repainted.
    zeb::main::listen(this, zeb::events::SCENE_ELEMENTS_REPARENTED, &SceneTree::orderChanged);
    zeb::main::listen(this, zeb::events::SCENE_ELEMENT_CHILDS_REORDERED, &SceneTree::orderChanged);
    zeb::main::listen(this, zeb::events::SCENE_ELEMENTS_RENAMED, &SceneTree::nameChanged);
    m_Refresher.follow({zeb::events::SCENE_ELEMENT_SHOWN, zeb::events::SCENE_ELEMENT_HIDDEN,
                        zeb::events::SCENE_ELEMENT_RENAMED, zeb::events::SCENE_ELEMENT_FOCUSED});
    // The first fill takes the same way as later ones, through refresh().
    requestRebuild();
}

// Notices are cut off first, then the rows are deleted while m_Items still exists. Left to the
// base class, they would go after the members, and ~Item() would reach into a destroyed map.
SceneTree::~SceneTree()
{
    EventManager::unregisterAllEventFunctionsOf(this);
    mp_SceneObserver.reset();
    const QSignalBlocker blocker(this);
    clear();
}

void SceneTree::updateTree(const Scene::sChangeInfos* change)
{
    const QSignalBlocker blocker(this);
    if (!change) {
        rebuild();
        showSelection();
        return;
    }
    // Kind 1 deletes the row along with its subtree, kind 0 adds one. A removal without a row, an
    // addition that is not shown and any other kind end without a refresh.
    Item* const item = findItem(change->element);
    if (change->kind == 1 && item)
        delete item;
    else if (change->kind != 0 || !addElement(change->element))
        return;
    // Once for all elements that come or go together.
    m_ExpandsAll = true;
    m_Refresher.request();
}

// addElement() can only append a row at the end, so a new order is taken in by building all rows
// anew.
void SceneTree::orderChanged(const Event*)
{
    requestRebuild();
}

// Rows read their names when painted, so a rename needs no rebuild.
void SceneTree::nameChanged(const Event*)
{
    m_ExpandsAll = true;
    m_Refresher.request();
}

SceneTree::Item* SceneTree::createItem(Element* element)
{
    auto* const item = new Item(*this, element);
    // A child is taken only below the element that it names as its parent. That keeps it to one
    // row, as m_Items has a single entry for each element.
    for (const auto& child : element->getChilds())
        if (isShown(*child) && child->getParentSceneElement().get() == element)
            item->addChild(createItem(child.get()));
    return item;
}

bool SceneTree::addElement(Element* element)
{
    if (!isShown(*element))
        return false;
    // The row may exist already: if a group is announced with a child in it, createItem() adds
    // both, and the child's own notice then finds its row. If the parent has no row, nothing is
    // added, yet the answer is still true.
    Item* const parent = findItem(element->getParentSceneElement().get());
    if (parent && !findItem(element))
        parent->addChild(createItem(element));
    // A scene that had lost its root makes a new one for the next element.
    if (topLevelItemCount() == 0)
        requestRebuild();
    return true;
}

SceneTree::Item* SceneTree::findItem(const Element* element) const
{
    const auto entry = element ? m_Items.find(element->getSerialNumber()) : m_Items.end();
    return entry == m_Items.end() ? nullptr : entry->second;
}

// The cast holds because createItem() is the only source of rows in this tree.
ZPointer<SceneElement> SceneTree::elementOf(const QTreeWidgetItem* item)
{
    return item ? static_cast<const Item*>(item)->shown.lock() : ZPointer<Element>();
}

void SceneTree::requestRebuild()
{
    // Set before the request, so that the refresh it leads to cannot miss it.
    m_IsOutdated = true;
    m_Refresher.request();
}

void SceneTree::refresh()
{
    // A name or a drag is not taken out of the user's hands.
    if (state() == EditingState || state() == DraggingState) {
        // Asks again each time until the user is done; the flags stay set meanwhile, so nothing is
        // lost by waiting.
        m_Refresher.request();
        return;
    }
    const QSignalBlocker blocker(this);
    if (m_IsOutdated)
        rebuild();
    // Read and cleared in one step, so a wish that arrives from another thread just afterwards
    // survives for the next refresh.
    if (m_ExpandsAll.exchange(false))
        expandAll();
    showSelection();
    // Rows do not report that their element has changed, so the view has to be told to paint them
    // again.
    viewport()->update();
}

void SceneTree::rebuild()
{
    // Cleared before the scene is read: a change that comes in during the build sets it again and
    // leads to another one.
    m_IsOutdated = false;
    const int scrolled = verticalScrollBar()->value();
    clear();
    if (const auto root = m_Scene->getRootNode())
        addTopLevelItem(createItem(root.get()));
    expandAll();
    // Only after expandAll(), because collapsed rows would leave the scroll range too short and
    // setValue() would cut the old position down.
    verticalScrollBar()->setValue(scrolled);
}

void SceneTree::showSelection()
{
    Item* const focused = findItem(m_Scene->getFocusedNode().get());
    // NoUpdate moves the current row without touching the selection, which is compared separately
    // below.
    if (focused && focused != currentItem())
        setCurrentItem(focused, 0, QItemSelectionModel::NoUpdate);

    QSet<QTreeWidgetItem*> selected;
    for (const auto& element : m_Scene->getSelectedElements())
        if (Item* const item = findItem(element.get()))
            selected.insert(item);
    // Comparing sets ignores the order, and leaving here when they match spares the selection a
    // pointless reset, for instance after the user's own click has come back from the scene.
    const QList<QTreeWidgetItem*> shown = selectedItems();
    if (selected == QSet<QTreeWidgetItem*>(shown.begin(), shown.end()))
        return;
    QItemSelection selection;
    for (QTreeWidgetItem* const item : selected)
        selection.select(indexFromItem(item), indexFromItem(item));
    // One call for all rows, so the selection changes in a single step.
    selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect);
}

// Sends the whole selection each time, not the difference. With A and B selected the command lists
// both; with nothing selected it goes without an argument.
void SceneTree::selectElements()
{
    QStringList names;
    for (const QTreeWidgetItem* const item : selectedItems())
        names << quoteArgument(item->text(0));
    runCommand(names.isEmpty() ? "selectsceneelements" : "selectsceneelements([" + names.join(',') + "])");
}

void SceneTree::rename(const ZPointer<Element>& element, const QString& name)
{
    using zeb::commands::scene::RenameSceneElement;
    // An unchanged name skips this test, so leaving the editor without a change brings no warning
    // even if the present name has other signs in it.
    if (name != element->getName() && !RenameSceneElement::isAllowed(name)) {
        QMessageBox::warning(this, tr("Warning"),
                             tr("Element can only contain alphanumeric signs, '_', '-' and spaces."));
        return;
    }
    if (!isNewName(this, *m_Scene, *element, name))
        return;
    // With several elements selected the focus is on their group.
    const QString newName = quoteArgument(name);
    runCommand(element->isFocused() ? RenameSceneElement::getCommandString(newName)
                                    : RenameSceneElement::getCommandString(quoteArgument(element->getName()), newName));
}

void SceneTree::contextMenuEvent(QContextMenuEvent* event)
{
    const auto element = elementOf(itemAt(event->pos()));
    if (!element)
        return;
    // A click outside the selection moves the focus to that element first, so that the menu
    // applies to it. Inside the selection nothing changes, and the menu serves all selected
    // elements.
    if (!m_Scene->isElementSelected(element))
        zeb::main::fire(zeb::events::SCENE_ELEMENT_FOCUSED, element.get(), m_Scene.get());
    mp_ContextMenu->popup(event->globalPos());
}

// The tree follows the scene, so Qt must never move an item: a drop ends as a command and, for Qt,
// as no action at all.

QList<QTreeWidgetItem*> SceneTree::getItemsToDrop(const QTreeWidgetItem* target) const
{
    // Looks for the nearest selected row above. Take root R, group G in it and part P in G, all
    // selected: P finds G, which has a parent, so P goes along; G finds R, which has none, so G is
    // listed itself.
    const auto goesAlong = [](const QTreeWidgetItem* item) {
        const QTreeWidgetItem* group = item->parent();
        while (group && !group->isSelected())
            group = group->parent();
        // Nothing goes along with the root.
        return group && group->parent();
    };
    QList<QTreeWidgetItem*> items;
    // The target counts as inside itself, so a row is never dropped on itself or on something
    // below it.
    for (QTreeWidgetItem* const item : selectedItems())
        if (!isInside(target, item) && !goesAlong(item))
            items << item;
    return items;
}

bool SceneTree::canDrop(const QTreeWidgetItem* target) const
{
    // One element that can be moved is enough to allow the drop.
    const QList<QTreeWidgetItem*> items = getItemsToDrop(target);
    return std::any_of(items.begin(), items.end(), [](const QTreeWidgetItem* item) {
        const auto element = elementOf(item);
        return element && element->isReparentable();
    });
}

/// The mouse may have left the row that is dragged by now.
void SceneTree::dragEnterEvent(QDragEnterEvent* event)
{
    QTreeWidget::dragEnterEvent(event);
    // The base class has judged the drag by its own rules, which the next two lines overrule.
    // Accepting it here only keeps the move events coming; dragMoveEvent() decides for each row.
    event->setDropAction(Qt::IgnoreAction);
    event->setAccepted(event->mimeData()->hasFormat(MimeType) && canDrop(nullptr));
}

void SceneTree::dragMoveEvent(QDragMoveEvent* event)
{
    QTreeWidget::dragMoveEvent(event);
    const QTreeWidgetItem* const target = itemAt(event->pos());
    const auto parent = elementOf(target);
    // Tested anew for the row under the mouse, as the selected items that may go depend on the
    // target.
    const bool fits = parent && parent->isAParentNode() && canDrop(target);
    event->setDropAction(fits ? Qt::MoveAction : Qt::IgnoreAction);
    event->setAccepted(fits);
    setDropIndicatorShown(fits);
}

void SceneTree::dropEvent(QDropEvent* event)
{
    const QTreeWidgetItem* const target = itemAt(event->pos());
    QStringList names;
    if (target)
        for (const QTreeWidgetItem* const item : getItemsToDrop(target))
            names << quoteArgument(item->text(0));
    // After a drag that ends as a move, Qt removes the dragged rows itself, while here they must
    // stay until the scene reports the change.
    event->setDropAction(Qt::IgnoreAction);
    event->setAccepted(!names.isEmpty());
    stopAutoScroll();
    // The base class is not called, so the end of the drag is tidied up here. Were the state left
    // at dragging, refresh() would put itself off again and again.
    setState(NoState);
    if (!names.isEmpty())
        runCommand("addchild(" + quoteArgument(target->text(0)) + ",[" + names.join(',') + "])");
}

/// Its own type, so that no other list takes elements out of the tree.
QStringList SceneTree::mimeTypes() const
{
    return {MimeType};
}

} // namespace zeb::gui
