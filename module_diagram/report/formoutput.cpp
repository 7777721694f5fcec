/*
 * Paints the pages of a form on an image, a drawing or a printer. Form::save stacks them into
 * pieces for paintAll, while Form::print gives each page a sheet in printSheets. Both run through
 * doAll, which reads the drawings of a page in the calling thread and does each step on the
 * application thread. Each piece that is not empty is shown through a short-lived scene of its
 * own.
 */
#include "module_diagram/report/form.h"

#include "kernel/log/warn.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_diagram/graphics/graphicspage.h"
#include "module_diagram/report/content/drawing.h"
#include "module_diagram/report/elements/elementgroup.h"
#include "module_diagram/report/elements/elementsvg.h"

#include <QGraphicsScene>
#include <QPainter>
#include <QPrinter>
#include <QSvgGenerator>

#include <algorithm>
#include <cmath>
#include <limits>

using zeb::log::warn;
using zeb::util::runOnApplicationThread;
using zeb::util::ZPointer;

namespace zeb::diagram::report {

namespace {

using graphics::DisplayMode;
using Pages = std::vector<ZPointer<Page>>;

constexpr double MillimetresPerInch = 25.4;
/// So many pixels of an image are painted at a time: the program goes on answering in between.
constexpr double PixelsAtATime = 1 << 23;

// Pages count from 1, and both ends belong to the range. Below 1, from means the first page and to
// the last. Of 8 pages, 5 to 3 is swapped and gives 3, 4 and 5. Of 4 pages, 6 to 0 becomes 6 to 6,
// which lies behind the last page and so gives all.
Pages getRange(const Form& form, int from, int to)
{
    const auto& pages = form.getPages();
    const int count = pages.size();
    from = std::max(from, 1);
    const auto [low, high] = std::minmax({from, to < 1 ? std::max(from, count) : to});
    if (low > count)
        return Pages(pages.begin(), pages.end());
    return Pages(pages.begin() + low - 1, pages.begin() + std::min(high, count));
}

QSizeF toPixels(const QSizeF& millimetres, int dpiX, int dpiY)
{
    return {millimetres.width() / MillimetresPerInch * dpiX, millimetres.height() / MillimetresPerInch * dpiY};
}

// Asked before a size is turned into int, which is undefined for a double out of range.
bool fitsIntoInt(const QSizeF& size)
{
    return std::max(size.width(), size.height()) < std::numeric_limits<int>::max();
}

QPageLayout::Orientation getOrientation(const Page& page)
{
    return page.getPageWidth() > page.getPageHeight() ? QPageLayout::Landscape : QPageLayout::Portrait;
}

/// A part of a page, in millimetres, and where it goes.
struct Piece
{
    ZPointer<Page> page;
    QRectF source;
    QRectF target;
};

Piece wholePage(const ZPointer<Page>& page, const QRectF& target)
{
    return {page, QRectF(QPointF(), page->getPageSize()), target};
}

/// A scene for each: the items of a long report never exist all at once.
void paint(QPainter& painter, const Piece& piece, DisplayMode mode)
{
    // For an empty rectangle, a scene would take all that it has.
    if (piece.target.isEmpty() || piece.source.isEmpty())
        return;
    QGraphicsScene scene;
    scene.setItemIndexMethod(QGraphicsScene::NoIndex);
    auto* const page = new graphics::GraphicsPage(piece.page, mode);
    page->open();
    // From here the scene owns the item and deletes it when it goes out of scope.
    scene.addItem(page);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
    scene.render(&painter, piece.target, piece.source, Qt::KeepAspectRatio);
}

/// Cuts an image between whole rows, where no seam shows.
void cutIntoBands(const Piece& whole, const QPaintDevice& image, std::vector<Piece>& bands)
{
    const QRectF& target = whole.target;
    const qreal end = std::min<qreal>(target.bottom(), image.height());
    // Rounded up, so that a band has at least one row and the loop moves on, however wide the
    // image is. A width of 2480 gives 3383 rows.
    const qreal rows = std::ceil(PixelsAtATime / image.width());
    const qreal millimetres = whole.source.height() / target.height();
    for (qreal top = target.top(), bottom; top < end; top = bottom) {
        // A page may begin within a row, as the second of two A4 pages at 300 dpi does at 3507.87.
        // floor() puts the next cut on a whole row all the same: 3507 + 3383 = 6890.
        bottom = std::min(end, std::floor(top) + rows);
        const QRectF source(0, (top - target.top()) * millimetres, whole.source.width(), (bottom - top) * millimetres);
        bands.push_back({whole.page, source, QRectF(target.left(), top, target.width(), bottom - top)});
    }
}

/// The pages one below the other. Any other device than an image holds a drawing, whose pages stay whole.
std::vector<Piece> stack(const Pages& pages, const QPaintDevice& device)
{
    std::vector<Piece> pieces;
    QRectF target;
    for (const auto& page : pages) {
        // Each page starts where the one before ended, fractions included, so no rounding adds up
        // over a long form.
        target = QRectF(target.bottomLeft(), toPixels(page->getPageSize(), device.logicalDpiX(), device.logicalDpiY()));
        if (device.devType() == QInternal::Image)
            cutIntoBands(wholePage(page, target), device, pieces);
        else
            pieces.push_back(wholePage(page, target));
    }
    return pieces;
}

void collectDrawings(const ElementList& elements, std::vector<std::shared_ptr<Drawing>>& drawings)
{
    for (const auto& element : elements) {
        if (const auto* const group = dynamic_cast<const ElementGroup*>(element.get()))
            collectDrawings(group->getElements(), drawings);
        else if (const auto* const svg = dynamic_cast<const ElementSvg*>(element.get()); svg && svg->getDrawing())
            drawings.push_back(svg->getDrawing());
    }
}

/// In the calling thread, since a long one takes seconds. They stay read while the result lives.
std::vector<Drawing::Picture> readDrawings(const Page& page, Drawing::Use use)
{
    // The list is made on the application thread, because getElements() may have to read the
    // page's XML first. The shared pointers keep the drawings alive until they are read below.
    std::vector<std::shared_ptr<Drawing>> drawings;
    runOnApplicationThread([&] { collectDrawings(page.getElements(), drawings); });
    std::vector<Drawing::Picture> pictures;
    for (const auto& drawing : drawings)
        pictures.push_back(drawing->read(use));
    return pictures;
}

/// Does a step for each page on the application thread, which goes on answering between them. False when one fails, or
/// when the caller stops.
bool doAll(const Pages& pages, Drawing::Use use, const Progress& goOn, const std::function<bool(std::size_t)>& step)
{
    std::vector<Drawing::Picture> pictures;
    bool isDone = true;
    for (std::size_t i = 0; i < pages.size() && isDone; ++i) {
        // Asked before each step, with the part that is already done: four steps tell 0, 25, 50
        // and 75.
        isDone = !goOn || goOn(int(100 * i / pages.size()));
        if (!isDone)
            return false;
        // The bands of a page follow one another, so its drawings are read once for all of them.
        if (i == 0 || pages[i] != pages[i - 1])
            pictures = readDrawings(*pages[i], use);
        runOnApplicationThread([&] { isDone = step(i); });
    }
    return isDone;
}

bool paintAll(QPaintDevice* device, const std::vector<Piece>& pieces, const Progress& goOn)
{
    QPainter painter;
    bool isPainting = false, isEnded = false;
    runOnApplicationThread([&] { isPainting = painter.begin(device); });
    if (!isPainting) {
        warn("painter.begin failed!");
        return false;
    }
    Pages pages;
    for (const Piece& piece : pieces)
        pages.push_back(piece.page);
    const bool isPainted = doAll(pages, Drawing::File, goOn, [&](std::size_t i) {
        paint(painter, pieces[i], DisplayMode::Picture);
        return true;
    });
    // Also after a stop, because a painter has to end before its device goes away. An SVG is
    // written out at this point, so the end decides on success too.
    runOnApplicationThread([&] { isEnded = painter.end(); });
    return isPainted && isEnded;
}

bool printSheets(QPrinter* printer, const Pages& pages, const std::function<QRectF(const Page*)>& setUpSheet,
                 const Progress& goOn)
{
    printer->setFullPage(true);
    QPainter painter;
    const bool isPainted = doAll(pages, Drawing::Paper, goOn, [&](std::size_t i) {
        // Comes before newPage() or begin(), since a change of size or orientation takes hold with
        // the next sheet.
        const QRectF target = setUpSheet(pages[i].get());
        if (!(painter.isActive() ? printer->newPage() : painter.begin(printer))) {
            warn("painter.begin failed! Print-SubSystem of OS online?");
            return false;
        }
        paint(painter, wholePage(pages[i], target), DisplayMode::Print);
        return true;
    });
    bool isPrinted = false;
    runOnApplicationThread([&] {
        if (!isPainted)
            printer->abort();
        // abort() has to come before end(), which would finish the job. end() stands before
        // isPainted so that it runs after a failure as well, and isActive() leaves it out when no
        // sheet was begun.
        isPrinted = painter.isActive() && painter.end() && isPainted && printer->printerState() != QPrinter::Error;
    });
    return isPrinted;
}

} // namespace

// The greatest width and the sum of the heights: 210 x 297 and 297 x 210 give 297 x 507. Without
// pages both are -1, which createImage() takes for an empty size.
QSizeF Form::getMaxPageSize(int from, int to) const
{
    if (m_Pages.empty())
        return {-1, -1};
    QSizeF size(0, 0);
    for (const auto& page : getRange(*this, from, to))
        size = QSizeF(std::max<qreal>(size.width(), page->getPageWidth()), size.height() + page->getPageHeight());
    return size;
}

QImage Form::createImage(int dpi, int from, int to) const
{
    const QSizeF size = toPixels(getMaxPageSize(from, to), dpi, dpi);
    if (size.isEmpty() || !fitsIntoInt(size))
        return QImage();
    QImage image(int(size.width()), int(size.height()), QImage::Format_ARGB32);
    // stack() gets its scale back from this value: 300 dpi become 11811 dots per metre, which
    // QImage rounds to 300 again.
    const int dotsPerMeter = int(float(dpi / 0.0254));
    image.setDotsPerMeterX(dotsPerMeter);
    image.setDotsPerMeterY(dotsPerMeter);
    // A new QImage holds arbitrary pixels, and pages narrower than the widest leave some of them
    // unpainted.
    image.fill(Qt::transparent);
    return image;
}

bool Form::save(QPaintDevice* device, int from, int to, const Progress& goOn) const
{
    if (m_Pages.empty())
        return false;
    // Has to happen before painting begins, since a generator refuses a new size while it writes.
    // The size is in whole pixels; the view box keeps the fractions and is set even when the size
    // does not fit into int.
    if (auto* const generator = dynamic_cast<QSvgGenerator*>(device)) {
        const QSizeF size = toPixels(getMaxPageSize(from, to), generator->resolution(), generator->resolution());
        if (fitsIntoInt(size))
            generator->setSize(size.toSize());
        generator->setViewBox(QRectF(QPointF(), size));
    }
    return paintAll(device, stack(getRange(*this, from, to), *device), goOn);
}

QPrinter* Form::createPrinter() const
{
    auto* const printer = new QPrinter(QPrinter::HighResolution);
    printer->setColorMode(QPrinter::Color);
    // Older versions hold no page of more than 200 inches, which a diagram of a long path has.
    printer->setPdfVersion(QPrinter::PdfVersion_1_6);
    printer->setFullPage(true);
    if (!m_Pages.empty()) {
        printer->setPageOrientation(getOrientation(*m_Pages.front()));
        printer->setFromTo(1, m_Pages.size());
    }
    return printer;
}

bool Form::print(QPrinter* printer, bool adjustOrientation, bool usePageRect, bool usePagePaperSize,
                 const Progress& goOn) const
{
    if (m_Pages.empty())
        return false;
    const auto setUpSheet = [=](const Page* page) {
        return newPageSetup(printer, page, adjustOrientation, usePageRect, usePagePaperSize);
    };
    // fromPage() and toPage() are 0 when no range was set, which getRange() takes for all pages.
    return printSheets(printer, getRange(*this, printer->fromPage(), printer->toPage()), setUpSheet, goOn);
}

QRectF Form::newPageSetup(QPrinter* printer, const Page* page, bool adjustOrientation, bool usePageRect,
                          bool usePagePaperSize)
{
    const int dpi = printer->resolution();
    if (usePagePaperSize) {
        // The page size has its width and height the right way round already; in landscape Qt
        // would swap them. ExactMatch keeps Qt from taking a standard size that is nearly the
        // same.
        printer->setPageOrientation(QPageLayout::Portrait);
        printer->setPageSize(QPageSize(page->getPageSize(), QPageSize::Millimeter, QString(), QPageSize::ExactMatch));
        return QRectF(QPointF(), toPixels(page->getPageSize(), dpi, dpi));
    }
    if (adjustOrientation)
        printer->setPageOrientation(getOrientation(*page));
    const QPageLayout layout = printer->pageLayout();
    return usePageRect ? layout.paintRectPixels(dpi) : layout.fullRectPixels(dpi);
}

} // namespace zeb::diagram::report
