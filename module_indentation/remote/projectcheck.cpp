#include "module_indentation/remote/projectcheck.h"

#include "kernel/io/zgzfile.h"
#include "kernel/io/ztarfile.h"

namespace zeb::indentation {

namespace {

bool belongsToScene(const QString& entry)
{
    static const QStringList names = {"scenetree.xml", "infos.xml", "projectsettings.bin"};
    return names.contains(entry) || entry.startsWith("models/");
}

} // namespace

bool isSceneOnly(const QString& projectFile)
{
    zeb::io::ZGZFile file(projectFile);
    zeb::io::ZTarFile archive(&file);
    if (!archive.open(QIODevice::ReadOnly))
        return false;
    const QStringList names = archive.getNames();
    return !names.empty() && std::all_of(names.begin(), names.end(), belongsToScene);
}

} // namespace zeb::indentation
