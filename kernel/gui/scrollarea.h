#pragma once

#include <QScrollArea>

class QVBoxLayout;

namespace zeb::gui {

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
