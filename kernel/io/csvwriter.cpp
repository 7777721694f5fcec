/*
 * Writes rows as lines of text into a file that replaces its target only at close(). After the
 * first failed write, later lines are refused and close() no longer commits, so the target stays
 * as it was.
 */
#include "kernel/io/csvwriter.h"

namespace zeb::io {

namespace {

QString quoted(QString field, QChar separator)
{
    const auto needsQuotes = [separator](QChar c) { return c == separator || c == '"' || c == '\r' || c == '\n'; };
    if (std::none_of(field.cbegin(), field.cend(), needsQuotes))
        return field;
    // A quote inside is doubled: a"b becomes "a""b".
    return '"' + field.replace('"', "\"\"") + '"';
}

} // namespace

CSVWriter::CSVWriter(int columns, const QString& path)
    : m_Columns(columns)
    , m_File(path)
    , mp_Device(m_File.open())
    , m_Failed(!mp_Device)
{
}

void CSVWriter::enableNonRFCCompliandExcelMode(bool enable)
{
    m_ExcelMode = enable;
}

bool CSVWriter::writeLine(const QStringList& fields)
{
    if (m_Failed)
        return false;
    const QChar separator = m_ExcelMode ? ';' : ',';
    // Position 0 means that nothing has been written yet, so the mark comes before the first line
    // only.
    QString line = m_ExcelMode && mp_Device->pos() == 0 ? QString(QChar(QChar::ByteOrderMark)) : QString();
    for (int column = 0; column < std::max(m_Columns, fields.size()); ++column) {
        if (column > 0)
            line += separator;
        line += quoted(fields.value(column), separator);
    }
    const QByteArray bytes = (line + "\r\n").toUtf8();
    m_Failed = mp_Device->write(bytes) != bytes.size();
    return !m_Failed;
}

bool CSVWriter::close()
{
    return !m_Failed && m_File.commit();
}

} // namespace zeb::io
