#pragma once

#include "tests/support/files.h"

#include <utility>
#include <vector>

namespace zeb::test {

/// Each entry's name and content, without random names.
inline std::vector<std::pair<QString, QByteArray>> readEntries(const QString& project)
{
    const QRegularExpression randomName("[0-9a-f]{32}");
    const QTemporaryDir folder;
    std::vector<std::pair<QString, QByteArray>> entries;
    for (const QString& name :
         QString(runTool("tar", {"-xzvf", project, "-C", folder.path()})).split('\n', Qt::SkipEmptyParts)) {
        // Some names are in UTF-16.
        QByteArray content = readFile(folder.filePath(name)).replace('\0', "");
        // Tells the free memory of the machine.
        if (name == "infos.xml")
            content.clear();
        entries.emplace_back(QString(name).replace(randomName, "?"),
                             QString::fromLatin1(content).replace(randomName, "?").toLatin1());
    }
    return entries;
}

} // namespace zeb::test
