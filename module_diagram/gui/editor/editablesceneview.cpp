/*
 * Adds editing to a scene view: selecting, placing, grouping and deleting elements with mouse,
 * keys and context menu. A press only notes where it happened; the moves decide whether it becomes
 * a drag, and the release acts on what is left. A null m_PressPos means that no click or drag is
 * pending, and a set m_NewElement that the next click places that element. One item can be
 * selected by a click, or several by the rubber band, and starting either drops the band's earlier
 * selection. The view keeps plain pointers to items, which forget() clears when the scene
 * announces their deletion.
 */
#include "module_diagram/gui/editor/editablesceneview.h"

#include "kernel/gui/confirm.h"
#include "kernel/log/warn.h"
#include "module_diagram/gui/icon.h"
#include "module_diagram/report/formediting.h"

#include <QMenu>
#include <QMouseEvent>

#include <algorithm>

using zeb::log::warn;
using zeb::util::ZPointer;

namespace zeb::diagram::report::gui {

using namespace graphics;

namespace {

/// A mouse that moves further no longer clicks.
constexpr int ClickPixels = 4;

bool hasMovable(const QList<QGraphicsItem*>& items)
{
    return std::any_of(items.begin(), items.end(),
                       [](const QGraphicsItem* item) { return item->flags() & QGraphicsItem::ItemIsMovable; });
}

} // namespace

EditableSceneView::EditableSceneView(GraphicsScene* scene, QWidget* parent)
    : SceneView(scene, parent)
{
    // Without tracking, moves come only while a button is down, and the cursor could not show
    // where a new element may go.
    setMouseTracking(true);
    viewport()->setMouseTracking(true);
    // Keeps the plain item pointers from outliving their items.
    connect(scene, &GraphicsScene::itemAboutToBeDeleted, this, &EditableSceneView::forget);
}

void EditableSceneView::mousePressEvent(QMouseEvent* event)
{
    // True only when no other button is down. Any other combination clears the press position, so
    // that the release does not count as a click.
    const bool isLeft = event->buttons() == Qt::LeftButton;
    m_PressPos = isLeft ? event->pos() : QPoint();
    // While an element is being placed, the work is done on release.
    if (m_NewElement)
        return;
    if (!isLeft) {
        SceneView::mousePressEvent(event);
        return;
    }
    takeSelection();
    // A band of no size is null for QRectF, yet it keeps its corner. So a plain click still finds
    // a null band on release, while a drag with Shift stretches it from here.
    m_RubberBand = QRectF(mapToScene(event->pos()), QSizeF(0, 0));
    if (event->modifiers() != Qt::ShiftModifier && hasMovable(items(event->pos()))) {
        // The movable item handles this drag. With no press position, the view neither drags nor
        // selects by itself.
        m_PressPos = m_LastMousePos = QPoint();
        QGraphicsView::mousePressEvent(event);
    }
}

void EditableSceneView::mouseMoveEvent(QMouseEvent* event)
{
    // The distance is the sum of both directions: (2, 2) gives 4 and is still a click, (3, 2)
    // gives 5 and is a drag.
    const bool isDragged = event->buttons() == Qt::LeftButton && !m_PressPos.isNull() &&
                           (event->pos() - m_PressPos).manhattanLength() > ClickPixels;
    if (m_NewElement) {
        showCursor(findPageAt(event->pos()) ? Qt::CrossCursor : Qt::ForbiddenCursor);
    } else if (!isDragged) {
        SceneView::mouseMoveEvent(event);
    } else if (event->modifiers() == Qt::ShiftModifier) {
        // May lie left of or above the press, which gives a negative size; users of the band
        // normalize it.
        m_RubberBand.setBottomRight(mapToScene(event->pos()));
        viewport()->update();
    } else {
        m_RubberBand = QRectF();
        // Ends the pending click: the following moves go to SceneView, starting from the position
        // noted next, and the release selects nothing.
        m_PressPos = QPoint();
        m_LastMousePos = event->pos();
        showCursor(Qt::SizeAllCursor);
        viewport()->update();
    }
}

void EditableSceneView::mouseReleaseEvent(QMouseEvent* event)
{
    const bool isLast = event->buttons() == Qt::NoButton;
    // The right button gives up placing.
    if (isLast && event->button() == Qt::RightButton && m_NewElement) {
        endPlacing();
    } else if (isLast && event->button() == Qt::LeftButton && !m_PressPos.isNull()) {
        // Cleared before the handlers run, so none of them leaves an old press behind.
        const QPoint pressed = std::exchange(m_PressPos, QPoint());
        if (m_NewElement)
            placeNewElement(event->pos());
        else if (!m_RubberBand.isNull())
            selectInRubberBand();
        else if ((event->pos() - pressed).manhattanLength() <= ClickPixels)
            select(findClickedItem(pressed));
    }
    // Reached in each case, also after a press that went to a movable item.
    SceneView::mouseReleaseEvent(event);
}

void EditableSceneView::mouseDoubleClickEvent(QMouseEvent* event)
{
    if (!mp_SelectedItem)
        return;
    // The release that follows must not count as a click; findClickedItem() passes over the
    // selected item and would choose the one below it.
    m_PressPos = QPoint();
    sendDoubleClick(mp_SelectedItem, event);
}

GraphicsPage* EditableSceneView::findPageAt(const QPoint& position) const
{
    // Null where there is no page.
    return ofKind<GraphicsPage>(items(position)).value(0);
}

/// A handle that the mouse has crossed leaves the viewport with a cursor of its own.
void EditableSceneView::showCursor(Qt::CursorShape shape)
{
    viewport()->unsetCursor();
    setCursor(shape);
}

void EditableSceneView::placeNewElement(const QPoint& position)
{
    GraphicsPage* const page = findPageAt(position);
    // Placing goes on after the warning, so the user can click at another place.
    if (!page) {
        warn("You cannot put a new element at this place.");
        return;
    }
    // Needed as a copy, since endPlacing() clears the member.
    const ZPointer<Element> element = m_NewElement;
    endPlacing();
    // Of one that is seen from afar nothing is shown yet.
    page->open();
    // The click is turned from view to scene coordinates, then to those of the page.
    placeElement(*page->getPage(), element.get(), page->mapFromScene(mapToScene(position)));
    if (!mp_Scene->findElementItem(element.get())) {
        zeb::log::Logger::log(1000, "Could not create graphics for new element!");
        // An element without an item could not be seen or selected, so it is taken off the page
        // again.
        page->getPage()->removeElement(element.get());
    }
}

void EditableSceneView::endPlacing()
{
    m_NewElement = nullptr;
    unsetCursor();
}

/// The topmost item that is not selected yet; a member stands for its group.
GraphicsElement* EditableSceneView::findClickedItem(const QPoint& position) const
{
    QList<GraphicsElement*> candidates = ofKind<GraphicsElement>(items(position));
    // Repeated clicks thus go through overlapping items: with A above B, the first click selects
    // A, the second B, the third A again. With nothing else there, the result is null and the
    // click deselects.
    candidates.removeOne(mp_SelectedItem);
    if (candidates.isEmpty())
        return nullptr;
    const Element* const group = candidates.front()->getElement()->getGroup();
    if (!group)
        return candidates.front();
    GraphicsElement* const groupItem = mp_Scene->findElementItem(group);
    // The group counts only if it lies under the mouse and is not selected yet; otherwise the
    // click deselects.
    return candidates.contains(groupItem) ? groupItem : nullptr;
}

// Null deselects, and emits deselected() even if nothing was selected.
void EditableSceneView::select(GraphicsElement* item)
{
    if (mp_SelectedItem)
        mp_SelectedItem->setSelected(false);
    mp_SelectedItem = item;
    if (!item) {
        emit deselected();
        return;
    }
    item->setSelected(true);
    emit elementSelected();
}

void EditableSceneView::selectInRubberBand()
{
    // Normalized, since a band drawn to the left or upwards has a negative size, with which the
    // search would not work.
    const QRectF band = std::exchange(m_RubberBand, QRectF()).normalized();
    // The single selection gives way to that of the band.
    select(nullptr);
    // Touching the band is enough. Members of a group are left out, as the group stands for them.
    for (GraphicsElement* const item : ofKind<GraphicsElement>(scene()->items(band, Qt::IntersectsItemBoundingRect))) {
        if (!item->getElement()->getGroup())
            m_Selection << item;
    }
    viewport()->update();
}

// Empties the band's selection and returns its elements rather than its items, which may go while
// the caller works. Some callers use it just to clear.
std::vector<ZPointer<Element>> EditableSceneView::takeSelection()
{
    std::vector<ZPointer<Element>> elements;
    for (const GraphicsElement* const item : std::exchange(m_Selection, {}))
        elements.push_back(item->getElement());
    if (!elements.empty())
        viewport()->update();
    return elements;
}

void EditableSceneView::forget(const GraphicsItem* item)
{
    // Compares addresses only, as the item is about to be deleted.
    const auto isGoing = [item](const void* known) { return known == item; };
    if (isGoing(mp_SelectedItem))
        mp_SelectedItem = nullptr;
    m_Selection.erase(std::remove_if(m_Selection.begin(), m_Selection.end(), isGoing), m_Selection.end());
}

void EditableSceneView::keyPressEvent(QKeyEvent* event)
{
    // Shift is allowed, since it tells ungrouping from grouping; with Ctrl, Alt or Meta, the key
    // goes to the base class.
    const bool isLetter = !(event->modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
    // The single item comes before the band's selection.
    if (event->key() == Qt::Key_Delete && mp_SelectedItem)
        deleteElements({getSelectedElement()});
    else if (event->key() == Qt::Key_Delete)
        deleteElements(takeSelection());
    else if (event->key() == Qt::Key_G && isLetter)
        event->modifiers() & Qt::ShiftModifier ? ungroupSelected() : groupSelection();
    else
        SceneView::keyPressEvent(event);
}

void EditableSceneView::deleteElements(const std::vector<ZPointer<Element>>& elements)
{
    // Both selections are dropped first, so no pointer to an item is left when the elements go.
    takeSelection();
    select(nullptr);
    for (const auto& element : elements)
        deleteElement(*mp_Scene->getForm(), element.get());
}

void EditableSceneView::groupSelection()
{
    QList<const Element*> elements;
    for (const auto& element : takeSelection())
        elements << element.get();
    // The grouping itself is up to the receiver; without elements there is no signal.
    if (!elements.isEmpty())
        emit groupElements(elements);
}

void EditableSceneView::ungroupSelected()
{
    // Fetched before select(nullptr), which clears the selected item.
    const ZPointer<Element> group = getSelectedElement();
    if (!group || !group->isGroup())
        return;
    takeSelection();
    select(nullptr);
    emit ungroupElement(group.get());
}

void EditableSceneView::contextMenuEvent(QContextMenuEvent* event)
{
    // The right button ends placing here, so it must not open a menu too.
    if (m_NewElement) {
        event->ignore();
        return;
    }
    const QList<QGraphicsItem*> below = items(event->pos());
    if (below.isEmpty()) {
        SceneView::contextMenuEvent(event);
        return;
    }
    auto* const menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    // Each element under the mouse gets a submenu, so covered ones can be reached as well.
    for (const GraphicsElement* const item : ofKind<GraphicsElement>(below))
        addElementMenu(menu, item->getElement());
    if (const GraphicsPage* const page = findPageAt(event->pos()))
        addPageMenu(menu, page->getPage());
    // Returns at once, which is why the menu lives on the heap and deletes itself on closing.
    menu->popup(event->globalPos());
}

// The entries hold elements and pages, since items may go while a menu is open.

void EditableSceneView::addElementMenu(QMenu* menu, const ZPointer<Element>& element)
{
    QMenu* const entries = element->createContextMenu();
    // The flags are passed on because setParent() would otherwise reset them and make the menu an
    // ordinary child widget. From here on, it goes with the outer menu.
    entries->setParent(menu, entries->windowFlags());
    // A single ampersand would be taken for a shortcut.
    entries->setTitle(element->getName().replace('&', "&&"));
    // Looks the item up when the entry is chosen and selects the outermost group. If there is no
    // item by then, this deselects.
    entries->addAction(QIcon(":/module_scene/image/selectmodel.png"), "Select", this,
                       [this, element] { select(mp_Scene->findElementItem(element->getOutermost())); });
    entries->addAction(getIcon("editdelete"), "Remove", this, [this, element] { deleteElements({element}); });
    menu->addMenu(entries);
}

void EditableSceneView::addPageMenu(QMenu* menu, const ZPointer<Page>& page)
{
    QMenu* const entries = menu->addMenu("Page");
    entries->addAction(getIcon("filenew"), "New", this, &EditableSceneView::addNewPage);
    entries->addAction(getIcon("editdelete"), "Remove", this, [this, page] { askToRemovePage(page); });
    entries->addAction(getIcon("edit"), "Properties", this, [this, page] { emit editPage(page.get()); });
}

// Takes the page by value: the entry that holds it may go with its menu while the question is
// open.
void EditableSceneView::askToRemovePage(ZPointer<Page> page)
{
    // The view, too, may be deleted before the answer comes; then no signal is sent.
    const QPointer<EditableSceneView> self(this);
    if (zeb::gui::confirm(nullptr, tr("Delete page"), tr("Are you sure you want delete the selected page?")) && self)
        emit removePage(page.get());
}

void EditableSceneView::drawForeground(QPainter* painter, const QRectF& rect)
{
    SceneView::drawForeground(painter, rect);
    painter->setBrush(Qt::NoBrush);
    // A pen of width 0 stays one pixel wide at any zoom. Band and items are both in scene
    // coordinates, as the painter expects here.
    painter->setPen(QPen(Qt::black, 0, Qt::DashLine));
    if (!m_RubberBand.isNull())
        painter->drawRect(m_RubberBand.normalized());
    painter->setPen(QPen(Qt::green, 0));
    for (const GraphicsElement* const item : qAsConst(m_Selection))
        painter->drawRect(item->sceneBoundingRect());
}

} // namespace zeb::diagram::report::gui
