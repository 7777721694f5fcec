#pragma once

#include <QScrollArea>

class QVBoxLayout;

namespace zeb::gui {

/// Makes the area a plain part of the window around it. Returns the layout of what it scrolls.
QVBoxLayout* layOutContents(QScrollArea& area);

/// The layout for a panel that may be higher than the screen, and must not make the main window so.
QVBoxLayout* createScrollingLayout(QWidget* panel);

/// Widgets below each other, as wide as the area, with a scroll bar when they are too high.
class ScrollArea : public QScrollArea
{
public:
    explicit ScrollArea(QWidget* parent = nullptr);

    /// The first one gets the focus of the area.
    void append(QWidget* widget);
    QSize sizeHint() const override;

private:
    QVBoxLayout* mp_Layout;
};

} // namespace zeb::gui
