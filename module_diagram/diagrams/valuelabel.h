#pragma once

#include "module_diagram/diagrams/painting.h"

namespace zeb::diagram::diagrams {

/// A number over a bar, read from the bottom up.
class ValueLabel
{
public:
    static double getTextWidth(const QFont& font, int decimals, double value)
    {
        return QFontMetrics(font).horizontalAdvance(getText(decimals, value));
    }

    /// The text begins at y, over a bar from x over the width.
    static void drawLabel(QPainter* painter, int decimals, double value, double y, double x, double width)
    {
        const QString text = getText(decimals, value);
        drawTextOver(painter, {x + width, y + 0.5 * painter->fontMetrics().horizontalAdvance(text)}, text, 90);
    }

private:
    static QString getText(int decimals, double value) { return QString::number(value, 'f', decimals); }
};

} // namespace zeb::diagram::diagrams
