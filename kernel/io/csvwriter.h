#pragma once

#include <QFile>
#include <QStringList>

namespace zeb::io {

/// RFC 4180 in UTF-8: commas, quotes where needed, CR LF.
class CSVWriter
{
public:
    /// Rows may be longer.
    CSVWriter(int columns, const QString& path);

    /// ";" between fields and a byte-order mark.
    void enableNonRFCCompliandExcelMode(bool enable);
    bool writeLine(const QStringList& fields);
    /// False when anything could not be written.
    bool close();

private:
    int m_Columns;
    QFile m_File;
    bool m_ExcelMode = false;
    bool m_Failed = false;
};

} // namespace zeb::io
