#include "module_indentation/remote/projectcheck.h"

#include "kernel/io/temporaryfile.h"
#include "kernel/io/zgzfile.h"
#include "kernel/io/ztarfile.h"
#include "module_scene/model/projectmeshes.h"

#include <QFileInfo>
#include <QXmlStreamReader>

#include <memory>

namespace zeb::indentation {

namespace {

bool belongsToScene(const QString& entry)
{
    static const QStringList names = {"scenetree.xml", "infos.xml", "projectsettings.bin"};
    return names.contains(entry) || entry.startsWith("models/");
}

/// Whether it takes no more memory than the size of the file lets expect. Even a flat and regular mesh packs to a
/// tenth only.
bool isHonest(qint64 size, qint64 packedSize)
{
    constexpr qint64 Harmless = qint64(1) << 27;
    constexpr qint64 HighestRatio = 25;
    return size <= Harmless || size / HighestRatio <= packedSize;
}

/// A scene with many elements takes long to install, and longer the more there are.
bool hasFewElements(zeb::io::ZTarFile& archive, const std::function<bool()>& isStopped)
{
    constexpr qint64 LargestTree = qint64(1) << 26;
    constexpr int MostElements = 5000;
    const std::unique_ptr<QIODevice> tree(archive.getFile("scenetree.xml"));
    if (!tree || tree->size() > LargestTree)
        return false;
    QXmlStreamReader reader(tree.get());
    int elements = 0;
    while (!reader.atEnd() && elements <= MostElements && !isStopped())
        if (reader.readNext() == QXmlStreamReader::StartElement)
            elements += reader.name() == QLatin1String("element") || reader.name() == QLatin1String("point");
    return elements <= MostElements;
}

/// The meshes that a program sends differ from each other.
bool hasRepeatedMeshes(zeb::io::ZTarFile& archive)
{
    QStringList meshes = zeb::scene::ProjectMeshes(archive).getEntries();
    return meshes.removeDuplicates() > 0;
}

} // namespace

bool isSceneOnly(const QString& projectFile, const std::function<bool()>& isStopped)
{
    const qint64 packedSize = QFileInfo(projectFile).size();
    const qint64 leastRoom = zeb::io::TemporaryFile::getRoom() / 2;
    zeb::io::ZGZFile file(projectFile);
    file.setUnpackingCheck([&](qint64 size) {
        return !isStopped() && isHonest(size, packedSize) && zeb::io::TemporaryFile::getRoom() >= leastRoom;
    });
    zeb::io::ZTarFile archive(&file);
    if (!archive.open(QIODevice::ReadOnly) || !isHonest(file.size(), packedSize))
        return false;
    const QStringList names = archive.getNames();
    return !names.empty() && std::all_of(names.begin(), names.end(), belongsToScene) &&
           hasFewElements(archive, isStopped) && !isStopped() && !hasRepeatedMeshes(archive);
}

} // namespace zeb::indentation
