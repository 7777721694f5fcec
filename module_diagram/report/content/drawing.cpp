/*
 * Keeps the bytes of an SVG and turns them into a picture on demand, in the calling thread or in a
 * pool. Pictures are held weakly, one for paper and one shared by the other uses, so they live
 * only as long as a caller keeps them. Creation needs just a size, so invalid content may show
 * only at the first read.
 */
#include "module_diagram/report/content/drawing.h"

#include "module_diagram/report/channels.h"
#include "module_diagram/report/content/safesvg.h"

#include <QThreadPool>

namespace zeb::diagram::report {

namespace {

/// Not commands, since a reader who scrolls starts one with every page.
QThreadPool& getReaders()
{
    static QThreadPool readers;
    return readers;
}

void warnOfInvalidData()
{
    warnInReport("Given data is not valid svg!");
}

} // namespace

Drawing::Drawing(const QByteArray& data, const QSize& size)
    : m_Data(data)
    , m_Size(size)
{
}

std::shared_ptr<Drawing> Drawing::create(const QByteArray& data)
{
    const QSize size = readSvgSize(data);
    if (size.isValid())
        return std::shared_ptr<Drawing>(new Drawing(data, size));
    warnOfInvalidData();
    return nullptr;
}

Drawing::Picture Drawing::read(Use use)
{
    std::unique_lock lock(m_Reading);
    std::weak_ptr<const SvgPicture>& known = use == Paper ? m_PictureOnPaper : m_Picture;
    Picture picture = known.lock();
    // A failure is remembered for both uses: later calls get null without parsing or warning
    // again.
    if (picture || m_IsInvalid)
        return picture;
    picture = parse(use);
    known = picture;
    m_IsInvalid = !picture;
    lock.unlock();
    if (!picture)
        warnOfInvalidData();
    return picture;
}

Drawing::Picture Drawing::parse(Use use) const
{
    bool isTooMuch = false;
    SvgTexts texts;
    std::unique_ptr<QSvgRenderer> renderer = loadSafeSvg(m_Data, &isTooMuch, use == Paper ? &texts : nullptr);
    // An empty picture instead of null, or read() would take the drawing for invalid.
    if (isTooMuch)
        return std::make_shared<SvgPicture>();
    return renderer ? std::make_shared<SvgPicture>(std::move(renderer), std::move(texts)) : nullptr;
}

std::shared_ptr<const Drawing::Reading> Drawing::startReading(Use use, bool isAtOnce)
{
    const auto reading = std::make_shared<Reading>();
    // Holding self keeps the drawing alive until the work has run.
    const auto work = [reading, use, self = shared_from_this()] {
        reading->picture = self->read(use);
        // Set last, so whoever sees it true may use the picture.
        reading->isDone = true;
    };
    if (isAtOnce)
        work();
    else
        getReaders().start(work);
    return reading;
}

void Drawing::finishReading()
{
    // Readings dropped here before they start never become done.
    getReaders().clear();
    getReaders().waitForDone();
}

} // namespace zeb::diagram::report
