#include "module_diagram/report/formexport.h"

#include "kernel/io/replacementfile.h"
#include "kernel/log/warn.h"
#include "kernel/util/meminfo.h"
#include "kernel/util/workerdelegate.h"
#include "module_grab/imagefile.h"

#include <QFileInfo>
#include <QImageWriter>
#include <QPrinter>
#include <QRegularExpression>
#include <QSvgGenerator>

#include <unistd.h>

namespace zeb::diagram::report {

namespace {

constexpr zeb::log::Warner warn("report/formexport.cpp");

using Progress = std::function<bool(int)>;

constexpr double Mebibyte = 1 << 20;
constexpr double MemoryHeadroom = 1.1;

bool tellFailure(bool isWritten, const QString& path)
{
    if (!isWritten)
        warn(QString("The file %1 could not be written.").arg(path));
    return isWritten;
}

/// A printer does not tell of failed writes. But the last lines of a PDF say where its table of objects stands, and
/// it stands there only when no byte before it was lost.
bool isWholePdf(const QString& path)
{
    constexpr qint64 EndSize = 64;
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly) || fsync(file.handle()) != 0 || !file.seek(qMax(0ll, file.size() - EndSize)))
        return false;
    const auto end = QRegularExpression(R"(startxref\s+(\d+)\s+%%EOF\s*$)").match(QString::fromLatin1(file.readAll()));
    return end.hasMatch() && file.seek(end.captured(1).toLongLong()) && file.read(4) == "xref";
}

/// print() uses the printer, which is set up for a PDF.
bool replacePdf(const QString& path, QPrinter& printer, const std::function<bool()>& print)
{
    zeb::io::ReplacementFile file(path);
    const bool isCreated = file.create();
    printer.setOutputFileName(file.getPath());
    return tellFailure(isCreated && print() && isWholePdf(file.getPath()) && file.commit(), path);
}

bool writeSvg(const Form& form, QIODevice& file, int dpi, const Progress& goOn)
{
    QSvgGenerator generator;
    generator.setOutputDevice(&file);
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
    zeb::grab::StoppableFile stoppable(file, [&] { return goOn(100); });
    QImageWriter writer(&stoppable, format);
    if (writer.canWrite()) {
        QImage image = form.createImage(dpi, 0, 0);
        if (image.isNull() || !form.save(&image, 0, 0, goOn))
            return false;
        if (writer.write(image))
            return true;
        if (!goOn(100))
            return false;
    }
    warn(writer.errorString());
    return false;
}

} // namespace

bool exportPdf(const Form& form, const QString& path)
{
    const std::unique_ptr<QPrinter> printer(form.createPrinter());
    printer->setOutputFormat(QPrinter::PdfFormat);
    return replacePdf(path, *printer, [&] { return form.print(printer.get(), true, false, true); });
}

bool printForm(const Form& form, QPrinter& printer)
{
    const auto print = [&] { return form.print(&printer, true, true, false); };
    const QString path = printer.outputFileName();
    return path.isEmpty() ? print() : replacePdf(path, printer, print);
}

bool exportImage(const Form& form, const QString& path, int dpi, const Progress& goOn)
{
    const QByteArray format = QFileInfo(path).suffix().toLower().toLatin1();
    if (format == "pdf") {
        bool isWritten = false;
        zeb::util::runOnApplicationThread([&] { isWritten = exportPdf(form, path); });
        return isWritten;
    }
    const bool isSvg = format == "svg";
    if (!isSvg && !fitsIntoMemory(form, dpi))
        return false;
    bool isStopped = false;
    const Progress watched = [&](int percent) {
        isStopped = isStopped || (goOn && !goOn(percent));
        return !isStopped;
    };
    const auto write = [&](QIODevice& file) {
        return isSvg ? writeSvg(form, file, dpi, watched) : writeRaster(form, file, format, dpi, watched);
    };
    const bool isWritten = zeb::io::replaceFile(path, write);
    return isStopped ? false : tellFailure(isWritten, path);
}

QSizeF getSizeInInches(const Form& form)
{
    return form.getMaxPageSize(0, 0) / 25.4;
}

double estimateImageMemory(const QSizeF& inches, int dpi)
{
    return inches.width() * dpi * (inches.height() * dpi) * sizeof(QRgb);
}

} // namespace zeb::diagram::report
