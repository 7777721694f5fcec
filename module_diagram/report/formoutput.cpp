#include "module_diagram/report/form.h"

#include "kernel/log/warn.h"
#include "kernel/util/workerdelegate.h"
#include "module_diagram/graphics/graphicspage.h"

#include <QGraphicsScene>
#include <QPainter>
#include <QPrinter>
#include <QSvgGenerator>

#include <algorithm>
#include <cmath>
#include <limits>

using zeb::util::ZPointer;

namespace zeb::diagram::report {

namespace {

using graphics::DisplayMode;
using Pages = std::vector<ZPointer<Page>>;

constexpr zeb::log::Warner warn("report/form.cpp");

constexpr double MillimetresPerInch = 25.4;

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

bool fitsIntoInt(const QSizeF& size)
{
    return std::max(size.width(), size.height()) < std::numeric_limits<int>::max();
}

QPageLayout::Orientation getOrientation(const Page& page)
{
    return page.getPageWidth() > page.getPageHeight() ? QPageLayout::Landscape : QPageLayout::Portrait;
}

/// A scene for each page: the items of a long report never exist all at once.
void paintPage(QPainter& painter, const ZPointer<Page>& page, DisplayMode mode, const QRectF& target)
{
    // For an empty rectangle, a scene would take all that it has.
    if (target.isEmpty() || page->getPageSize().isEmpty())
        return;
    QGraphicsScene scene;
    scene.setItemIndexMethod(QGraphicsScene::NoIndex);
    scene.addItem(new graphics::GraphicsPage(page, mode));
    painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
    scene.render(&painter, target, QRectF(QPointF(), page->getPageSize()), Qt::KeepAspectRatio);
}

bool paintStacked(QPaintDevice* device, const Pages& pages)
{
    QPainter painter;
    if (!painter.begin(device)) {
        warn("painter.begin failed!", "save");
        return false;
    }
    QRectF target;
    for (const auto& page : pages) {
        target =
            QRectF(target.bottomLeft(), toPixels(page->getPageSize(), device->logicalDpiX(), device->logicalDpiY()));
        paintPage(painter, page, DisplayMode::View, target);
    }
    return painter.end();
}

bool printSheets(QPrinter* printer, const Pages& pages, const std::function<QRectF(const Page*)>& setUpSheet)
{
    printer->setFullPage(true);
    QPainter painter;
    for (const auto& page : pages) {
        const QRectF target = setUpSheet(page.get());
        if (!(painter.isActive() ? printer->newPage() : painter.begin(printer))) {
            warn("painter.begin failed! Print-SubSystem of OS online?", "print");
            return false;
        }
        paintPage(painter, page, DisplayMode::Print, target);
    }
    return painter.end() && printer->printerState() != QPrinter::Error;
}

} // namespace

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
    const int dotsPerMeter = int(float(dpi / 0.0254));
    image.setDotsPerMeterX(dotsPerMeter);
    image.setDotsPerMeterY(dotsPerMeter);
    image.fill(Qt::transparent);
    return image;
}

bool Form::save(QPaintDevice* device, int from, int to) const
{
    if (m_Pages.empty())
        return false;
    if (auto* const generator = dynamic_cast<QSvgGenerator*>(device)) {
        const QSizeF size = toPixels(getMaxPageSize(from, to), generator->resolution(), generator->resolution());
        if (fitsIntoInt(size))
            generator->setSize(size.toSize());
        generator->setViewBox(QRectF(QPointF(), size));
    }
    bool isPainted = false;
    zeb::util::runOnApplicationThread([&] { isPainted = paintStacked(device, getRange(*this, from, to)); });
    return isPainted;
}

QPrinter* Form::createPrinter() const
{
    auto* const printer = new QPrinter(QPrinter::HighResolution);
    printer->setColorMode(QPrinter::Color);
    printer->setFullPage(true);
    if (!m_Pages.empty()) {
        printer->setPageOrientation(getOrientation(*m_Pages.front()));
        printer->setFromTo(1, m_Pages.size());
    }
    return printer;
}

bool Form::print(QPrinter* printer, bool adjustOrientation, bool usePageRect, bool usePagePaperSize) const
{
    if (m_Pages.empty())
        return false;
    const auto setUpSheet = [=](const Page* page) {
        return newPageSetup(printer, page, adjustOrientation, usePageRect, usePagePaperSize);
    };
    bool isPrinted = false;
    zeb::util::runOnApplicationThread(
        [&] { isPrinted = printSheets(printer, getRange(*this, printer->fromPage(), printer->toPage()), setUpSheet); });
    return isPrinted;
}

QRectF Form::newPageSetup(QPrinter* printer, const Page* page, bool adjustOrientation, bool usePageRect,
                          bool usePagePaperSize)
{
    const int dpi = printer->resolution();
    if (usePagePaperSize) {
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
