#pragma once

#include "module_diagram/gui/viewer/sceneview.h"

class QMenu;

namespace zeb::diagram::report::gui {

/// The design surface. A click selects an element, a drag with Shift several; Delete deletes, G groups and Shift+G
/// ungroups. It places and deletes elements itself, and signals the other changes.
class EditableSceneView : public SceneView
{
    Q_OBJECT
public:
    explicit EditableSceneView(graphics::GraphicsScene* scene, QWidget* parent = nullptr);

    /// The element waits to be placed by the left button, or dropped by the right one.
    void setNewElement(Element* element) { m_NewElement = element; }
    /// The one with the resize frame, or null.
    Element* getSelectedElement() const { return mp_SelectedItem ? mp_SelectedItem->getElement() : nullptr; }

signals:
    void deselected();
    void elementSelected();
    void groupElements(const QList<const zeb::diagram::report::Element*>& elements);
    void ungroupElement(const zeb::diagram::report::Element* element);
    void addNewPage();
    void removePage(const zeb::diagram::report::Page* page);
    void editPage(const zeb::diagram::report::Page* page);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void drawForeground(QPainter* painter, const QRectF& rect) override;

private:
    graphics::GraphicsPage* findPageAt(const QPoint& position) const;
    void showCursor(Qt::CursorShape shape);
    void placeNewElement(const QPoint& position);
    void endPlacing();

    graphics::GraphicsElement* findClickedItem(const QPoint& position) const;
    /// Null selects nothing.
    void select(graphics::GraphicsElement* item);
    void selectInRubberBand();
    /// Empties the selection of the rubber band, and returns its elements.
    std::vector<zeb::util::ZPointer<Element>> takeSelection();
    void forget(const graphics::GraphicsItem* item);

    void deleteElements(const std::vector<zeb::util::ZPointer<Element>>& elements);
    void groupSelection();
    void ungroupSelected();

    void addElementMenu(QMenu* menu, const zeb::util::ZPointer<Element>& element);
    void addPageMenu(QMenu* menu, const zeb::util::ZPointer<Page>& page);
    void askToRemovePage(zeb::util::ZPointer<Page> page);

    /// Where the left button went down, while that may become a click, a rubber band or a placement; else (0, 0).
    QPoint m_PressPos;
    graphics::GraphicsElement* mp_SelectedItem = nullptr;
    zeb::util::ZPointer<Element> m_NewElement;
    /// In the scene, from where it began.
    QRectF m_RubberBand;
    /// What the rubber band caught.
    QList<graphics::GraphicsElement*> m_Selection;
};

} // namespace zeb::diagram::report::gui
