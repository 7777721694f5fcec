#pragma once

#include "module_diagram/report/content/safetextdocument.h"

class QPainter;

namespace zeb::diagram::report {

/// HTML laid out at 100 units an inch, whatever the screen or the device. Any thread.
class TextLayout
{
public:
    /// Millimetres for a unit. Boxes are made a little larger than what is painted into them.
    static constexpr float MeasuringScale = 0.256281f;
    static constexpr float PaintingScale = 0.254f;

    explicit TextLayout(const QString& html);

    /// In millimetres; lines wrap at the width, and never for a negative one.
    QSizeF measure(float width = -1);
    /// Wraps and clips to a rectangle in millimetres.
    void paint(QPainter* painter, const QRectF& rect);

private:
    void wrapAt(qreal units);

    SafeTextDocument m_Document;
};

} // namespace zeb::diagram::report
