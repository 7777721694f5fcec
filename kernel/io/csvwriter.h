#pragma once

#include "kernel/io/replacementfile.h"

#include <QIODevice>
#include <QStringList>

namespace zeb::io {

/// RFC 4180 in UTF-8: commas, quotes where needed, CR LF. The file appears, complete, with close().
class CSVWriter
{
public:
    /// Shorter rows are filled up with empty fields; longer ones stay as they are.
    CSVWriter(int columns, const QString& path);

    /// ";" between fields and a byte-order mark. To be called before the first line.
    void enableNonRFCCompliandExcelMode(bool enable);
    bool writeLine(const QStringList& fields);
    /// False when anything could not be written.
    bool close();

private:
    int m_Columns;
    ReplacementFile m_File;
    QIODevice* const mp_Device; ///< null when the file cannot be written
    bool m_ExcelMode = false;
    bool m_Failed;
};

} // namespace zeb::io
