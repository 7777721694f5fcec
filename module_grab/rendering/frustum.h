#pragma once

#include <QRect>

namespace zeb::grab {

/// The part of the near plane that a picture shows.
struct Frustum
{
    double left, right, bottom, top;

    /// Round the viewing axis, with square pixels.
    static Frustum centered(double top, QSize picture)
    {
        const double right = top * picture.width() / picture.height();
        return {-right, right, -top, top};
    }

    /// What some pixels of the picture show; rows count from its top. Neighbours meet exactly.
    Frustum getPart(const QRect& pixels, QSize picture) const
    {
        const auto x = [&](int column) { return left + (right - left) * column / picture.width(); };
        const auto y = [&](int row) { return top - (top - bottom) * row / picture.height(); };
        return {x(pixels.x()), x(pixels.x() + pixels.width()), y(pixels.y() + pixels.height()), y(pixels.y())};
    }
};

} // namespace zeb::grab
