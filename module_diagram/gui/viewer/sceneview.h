#pragma once

#include "module_diagram/graphics/graphicsscene.h"

#include <QGraphicsView>

namespace zeb::diagram::report::gui {

/// The pages of a form, at first the first one. The wheel scrolls, and zooms with Ctrl; the left button
/// pans and the middle one zooms.
class SceneView : public QGraphicsView
{
    Q_OBJECT
public:
    /// Does not own the scene.
    explicit SceneView(graphics::GraphicsScene* scene, QWidget* parent = nullptr);

    /// In units of the wheel: a notch of 120 scales by 1.125.
    void zoomBy(float delta);
    /// The page in the middle of the view; between pages, the topmost of all. Null without pages.
    graphics::GraphicsPage* getPageItem() const;
    /// Fits it in; of a long strip, such as the diagram of many steps, only the beginning, since nobody could read it
    /// whole.
    void openPage(const graphics::GraphicsPage* page);

public slots:
    void zoomIn();
    void zoomOut();
    void zoomToWidth();
    void zoomToPage();

protected:
    void showEvent(QShowEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    /// Reaches the item under the cursor also when the view is not interactive.
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

    /// Whether the item accepted it. Item and view may be gone afterwards, since the item may run a dialog.
    bool sendDoubleClick(QGraphicsItem* item, const QMouseEvent* event);

    graphics::GraphicsScene* mp_Scene;
    /// (0, 0) unless a drag is in progress.
    QPoint m_LastMousePos;

private:
    void showFirstPage();
    void openNextPage();
    void fitPage(const graphics::GraphicsPage* page, Qt::AspectRatioMode mode);

    bool m_IsFitted = false;
};

} // namespace zeb::diagram::report::gui
