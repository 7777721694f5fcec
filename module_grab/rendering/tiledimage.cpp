/*
 * Draws a picture of the scene that may be larger than OpenGL can draw at once. drawInTiles()
 * fills the image with the empty pixel, splits it into a grid, and has an OffscreenView draw each
 * tile on the application thread with its part of the common frustum. The scene stays locked over
 * all tiles, so that they show the same state and fit together. At the end the background can be
 * taken out of half transparent pixels.
 */
#include "module_grab/rendering/tiledimage.h"

#include "kernel/log/warn.h"
#include "kernel/main/threads/workerdelegate.h"
#include "mesh/parallel.h"
#include "module_grab/hugepages.h"
#include "module_grab/rendering/offscreenview.h"
#include "module_grab/rendering/tilegrid.h"
#include "module_scene/tree/scenelocker.h"

#include <algorithm>

using namespace zeb::scene;
using zeb::log::warn;

namespace zeb::grab {

namespace {

constexpr char NoContext[] = "Current OpenGL context is invalid!";

/// A field of view of 46.29 degrees: a picture shows a little more than its view.
constexpr double HalfHeight = SceneDrawer::ZNEAR * 0.4274205123390469;

/// Hands over the pixels row by row, on all cores.
template <class Work>
void forEachRow(QImage& image, const Work& work)
{
    // Fetched once before the threads start: bits() may detach the image, which must not happen
    // while they write.
    uchar* const bits = image.bits();
    zeb::mesh::parallel::run(image.height(), [&, width = image.width()](std::size_t row) {
        auto* const pixels = reinterpret_cast<QRgb*>(bits + row * image.bytesPerLine());
        work(pixels, pixels + width);
    });
}

/// The first touch of a poster's memory takes as long as several tiles.
void fill(QImage& image, QRgb pixel)
{
    // Has to come before the first write, which is what gets the pages.
    preferHugePages(image.bits(), image.sizeInBytes());
    forEachRow(image, [pixel](QRgb* begin, QRgb* end) { std::fill(begin, end, pixel); });
}

/// The colour that gives this one when it is laid on the background.
QRgb withoutBackground(QRgb seen, QRgb background)
{
    const int alpha = qAlpha(seen);
    // Clear and opaque pixels hold no mixture, and an alpha of 0 would divide by zero below.
    if (alpha == 0 || alpha == 255)
        return seen;
    const auto own = [alpha](int seen, int background) {
        // Solves seen = (alpha * own + (255 - alpha) * background) / 255 for own. With alpha 128,
        // background 255 and seen 191 it is (48705 - 32385 + 64) / 128 = 128. Rounding in the
        // drawn pixel can push the result out of range, hence the clamp.
        return std::clamp((255 * seen - (255 - alpha) * background + alpha / 2) / alpha, 0, 255);
    };
    return qRgba(own(qRed(seen), qRed(background)), own(qGreen(seen), qGreen(background)),
                 own(qBlue(seen), qBlue(background)), alpha);
}

bool drawTile(OffscreenView& view, OffscreenView::Shot shot, QImage& target, const QRect& tile)
{
    // The shot is a copy, so the caller's frustum stays whole for the next tile. The enlargement
    // stays that of the whole picture, or lines would change their width between tiles.
    shot.frustum = shot.frustum.getPart(tile, target.size());
    OffscreenView::Outcome outcome = OffscreenView::NoContext;
    zeb::util::runOnApplicationThread([&] { outcome = view.draw(shot, target, tile); });
    if (outcome != OffscreenView::Drawn)
        warn(outcome == OffscreenView::NoContext ? NoContext : "Couldn't bind framebuffer object!");
    return outcome == OffscreenView::Drawn;
}

} // namespace

bool drawInTiles(QImage& target, const zeb::math::Matrix4& camera, QSize viewSize, const std::function<bool(int)>& goOn,
                 int largestTile, Background background)
{
    if (target.isNull())
        return true;
    OffscreenView view;
    const QRgb empty = view.getEmptyPixel();
    // draw() needs 32 bits a pixel that are not premultiplied. Converting may replace the memory,
    // so it comes before the fill.
    target.convertTo(QImage::Format_ARGB32);
    fill(target, empty);

    // The size is 0 without a context, which ends in the warning below.
    const int edge = std::min(largestTile, OffscreenView::getMaxTextureSize());
    if (edge <= 0) {
        warn(NoContext);
        return false;
    }
    const TileGrid grid(target.size(), edge);
    const OffscreenView::Shot shot{camera, Frustum::centered(HalfHeight, target.size()),
                                   SceneDrawer::PASS_SOLID | SceneDrawer::PASS_TRANSPARENT,
                                   OffscreenView::getEnlargement(target.size(), viewSize)};
    const SceneLocker locker(_GlobalScene().get(), SceneLocker::LOCK_ALL);
    // goOn() is asked before each tile, with 0, 25, 50 and 75 for four of them. After a stop or a
    // failure the image keeps the tiles drawn so far, and the empty pixel elsewhere.
    for (int i = 0; i < grid.getCount(); ++i)
        if (!goOn(100.0 * i / grid.getCount()) || !drawTile(view, shot, target, grid.getTile(i)))
            return false;
    // Done once, after the last tile: a second pass would take the background out of colours that
    // no longer contain it.
    if (background == Background::TakenOut)
        forEachRow(target, [empty](QRgb* begin, QRgb* end) {
            std::transform(begin, end, begin, [empty](QRgb pixel) { return withoutBackground(pixel, empty); });
        });
    return true;
}

} // namespace zeb::grab
