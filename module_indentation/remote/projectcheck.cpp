#include "module_indentation/remote/projectcheck.h"

#include "kernel/io/zgzfile.h"
#include "kernel/io/ztarfile.h"
#include "module_scene/model/projectmeshes.h"

#include <QFileInfo>

namespace zeb::indentation {

namespace {

bool belongsToScene(const QString& entry)
{
    static const QStringList names = {"scenetree.xml", "infos.xml", "projectsettings.bin"};
    return names.contains(entry) || entry.startsWith("models/");
}

/// Whether the scene takes no more memory than its size lets expect. The meshes that a program sends differ from each
/// other, and never pack as well as a file that is made to unfold.
bool isHonest(zeb::io::ZTarFile& archive, qint64 size, qint64 packedSize)
{
    constexpr qint64 Harmless = qint64(1) << 27;
    constexpr qint64 HighestRatio = 100;
    QStringList meshes = zeb::scene::ProjectMeshes(archive).getEntries();
    return meshes.removeDuplicates() == 0 && (size <= Harmless || size / HighestRatio <= packedSize);
}

} // namespace

bool isSceneOnly(const QString& projectFile)
{
    zeb::io::ZGZFile file(projectFile);
    zeb::io::ZTarFile archive(&file);
    if (!archive.open(QIODevice::ReadOnly))
        return false;
    const QStringList names = archive.getNames();
    return !names.empty() && std::all_of(names.begin(), names.end(), belongsToScene) &&
           isHonest(archive, file.size(), QFileInfo(projectFile).size());
}

} // namespace zeb::indentation
