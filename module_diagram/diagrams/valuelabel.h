#pragma once

#include "module_diagram/diagrams/painting.h"

#include <cmath>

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

    /// With two digits that count at least: small areas would all read 0.00.
    static QString getText(int decimals, double value)
    {
        const double size = std::abs(value);
        if (size > 0 && size < 1e-4)
            return QString::number(value, 'g', std::max(2, decimals));
        const int needed = size > 0 && size < 1 ? 1 - int(std::floor(std::log10(size))) : 0;
        return QString::number(value, 'f', std::max(decimals, needed));
    }
};

} // namespace zeb::diagram::diagrams
