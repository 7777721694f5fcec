#pragma once

#include "kernel/math/matrix.h"

#include <QImage>

#include <functional>

namespace zeb::grab {

/// Every tile draws the whole scene, so they are large; but the window does not answer during one.
constexpr int LargestTile = 2048;

/// What shows through pixels that are half transparent.
enum class Background {
    TakenOut, ///< nothing: they have their own colour, and can be laid on any page
    Kept      ///< the background of the view, for files that keep no alpha
};

/// Draws the global scene, as the camera of a view of that size sees it, into an image of any size, which gets the
/// format ARGB32. Any thread; the scene stays locked from the first tile to the last.
///
/// goOn is told the percentage before each tile. False when it said no, or after a warning; tiles that were not drawn
/// show the background.
bool drawInTiles(QImage& target, const zeb::math::Matrix4& camera, QSize viewSize, const std::function<bool(int)>& goOn,
                 int largestTile = LargestTile, Background background = Background::TakenOut);

} // namespace zeb::grab
