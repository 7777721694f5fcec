/*
 * Writes a form as PDF, SVG or raster image, or sends it to a printer. For a file, writeOrTell
 * wraps goOn to tell a stop from a failure, and the new file is finished before it takes the place
 * of the old one. The painting itself is left to Form::print and Form::save. A form can be
 * measured beforehand, which also guards raster images against running out of memory.
 */
#include "module_diagram/report/formexport.h"

#include "kernel/io/replacementfile.h"
#include "kernel/log/warn.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/util/meminfo.h"
#include "module_grab/imagefile.h"

#include <QFileInfo>
#include <QImageWriter>
#include <QPrinter>
#include <QRegularExpression>
#include <QSvgGenerator>

#include <unistd.h>

using zeb::log::warn;

namespace zeb::diagram::report {

namespace {

constexpr double Mebibyte = 1 << 20;
constexpr double MemoryHeadroom = 1.1;

/// Writes a file with a progress of its own, and tells when that failed, but not when it was stopped.
bool writeOrTell(const QString& path, const Progress& goOn, const std::function<bool(const Progress&)>& write)
{
    // Remembers the first no: goOn is not asked again after it, and the failure that follows gives
    // no warning. An empty goOn counts as yes.
    bool isStopped = false;
    const bool isWritten = write([&](int percent) {
        isStopped = isStopped || (goOn && !goOn(percent));
        return !isStopped;
    });
    if (!isWritten && !isStopped)
        warn(QString("The file %1 could not be written.").arg(path));
    return isWritten;
}

/// A printer does not tell of failed writes. But the last lines of a PDF say where its table of objects stands, and
/// it stands there only when no byte before it was lost.
bool isWholePdf(const QString& path)
{
    constexpr qint64 EndSize = 64;
    QFile file(path);
    // fsync brings write errors to light that would otherwise go unnoticed here. qMax lets a file
    // shorter than 64 bytes be read from its start.
    if (!file.open(QIODevice::ReadOnly) || fsync(file.handle()) != 0 || !file.seek(qMax(0ll, file.size() - EndSize)))
        return false;
    const auto end = QRegularExpression(R"(startxref\s+(\d+)\s+%%EOF\s*$)").match(QString::fromLatin1(file.readAll()));
    return end.hasMatch() && file.seek(end.captured(1).toLongLong()) && file.read(4) == "xref";
}

/// print() uses the printer, which is set up for a PDF.
bool replacePdf(const QString& path, QPrinter& printer, const Progress& goOn,
                const std::function<bool(const Progress&)>& print)
{
    return writeOrTell(path, goOn, [&](const Progress& watched) {
        zeb::io::ReplacementFile file(path);
        const bool isCreated = file.create();
        printer.setOutputFileName(file.getPath());
        // The order counts: the file is checked after print() has ended its painter, and commit()
        // is reached only when all before it went well.
        return isCreated && print(watched) && isWholePdf(file.getPath()) && file.commit();
    });
}

bool writeSvg(const Form& form, QIODevice& file, int dpi, const Progress& goOn)
{
    QSvgGenerator generator;
    generator.setOutputDevice(&file);
    // Has to be set before save(), which derives the size of the drawing from it.
    generator.setResolution(dpi);
    return form.save(&generator, 0, 0, goOn);
}

bool fitsIntoMemory(const Form& form, int dpi)
{
    const double needed = estimateImageMemory(getSizeInInches(form), dpi);
    const quint64 available = zeb::util::MemInfo::getAvailableMemory();
    if (needed * MemoryHeadroom < available)
        return true;
    warn(QString("The image takes around %1 MiB, but your available memory is only %2 MiB. Aborting.")
             .arg(quint64(needed / Mebibyte))
             .arg(quint64(available / Mebibyte)));
    return false;
}

bool writeRaster(const Form& form, QIODevice& file, const QByteArray& format, int dpi, const Progress& goOn)
{
    // goOn can be called without a test, since writeOrTell passes a function of its own even when
    // the caller gave none.
    zeb::grab::StoppableFile stoppable(file, [&] { return goOn(100); });
    QImageWriter writer(&stoppable, format);
    // Asked before the image is made, so a format that cannot be written costs no image memory and
    // no painting.
    if (!writer.canWrite()) {
        warn(writer.errorString());
        return false;
    }
    QImage image = form.createImage(dpi, 0, 0);
    return !image.isNull() && zeb::grab::canHold(format, image.size()) && form.save(&image, 0, 0, goOn) &&
           writer.write(image);
}

} // namespace

bool exportPdf(const Form& form, const QString& path, const Progress& goOn)
{
    std::unique_ptr<QPrinter> printer;
    zeb::util::runOnApplicationThread([&] { printer.reset(form.createPrinter()); });
    printer->setOutputFormat(QPrinter::PdfFormat);
    // With the paper size taken from the page, newPageSetup does not look at the two flags before
    // it.
    return replacePdf(path, *printer, goOn,
                      [&](const Progress& watched) { return form.print(printer.get(), true, false, true, watched); });
}

bool printForm(const Form& form, QPrinter& printer, const Progress& goOn)
{
    const auto print = [&](const Progress& watched) { return form.print(&printer, true, true, false, watched); };
    // Read before replacePdf() points the printer at the replacement file. Without a file name
    // there is no file to replace, and the pages are printed directly.
    const QString path = printer.outputFileName();
    return path.isEmpty() ? print(goOn) : replacePdf(path, printer, goOn, print);
}

bool exportImage(const Form& form, const QString& path, int dpi, const Progress& goOn)
{
    const QByteArray format = QFileInfo(path).suffix().toLower().toLatin1();
    // Branches off before the memory check, as a PDF needs no image of the whole form; dpi has no
    // part in it.
    if (format == "pdf")
        return exportPdf(form, path, goOn);
    const bool isSvg = format == "svg";
    if (!isSvg && !fitsIntoMemory(form, dpi))
        return false;
    return writeOrTell(path, goOn, [&](const Progress& watched) {
        return zeb::io::replaceFile(path, [&](QIODevice& file) {
            return isSvg ? writeSvg(form, file, dpi, watched) : writeRaster(form, file, format, dpi, watched);
        });
    });
}

QSizeF getSizeInInches(const Form& form)
{
    return form.getMaxPageSize(0, 0) / 25.4;
}

double estimateImageMemory(const QSizeF& inches, int dpi)
{
    // Multiplied as doubles, so a large size cannot overflow an int. 10 by 20 inches at 300 dpi
    // are 3000 by 6000 pixels of 4 bytes, which makes 72,000,000 bytes.
    return inches.width() * dpi * (inches.height() * dpi) * sizeof(QRgb);
}

} // namespace zeb::diagram::report
