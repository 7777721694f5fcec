/*
 * Collects the mesh entries that a project's scenetree.xml names, once on construction, and later
 * estimates their memory from the counts alone, so that the sum is known without loading a mesh.
 */
#include "module_scene/model/projectmeshes.h"

#include "kernel/io/ztarfile.h"
#include "module_scene/model/meshentry.h"

#include <QHash>
#include <QXmlStreamReader>

#include <memory>

namespace zeb::scene {

ProjectMeshes::ProjectMeshes(zeb::io::ZTarFile& archive)
    : m_Archive(archive)
{
    const std::unique_ptr<QIODevice> tree(archive.getFile("scenetree.xml"));
    QXmlStreamReader reader(tree.get());
    while (!reader.atEnd())
        if (reader.readNext() == QXmlStreamReader::StartElement && reader.name() == QLatin1String("filename"))
            m_Entries << reader.readElementText(QXmlStreamReader::SkipChildElements);
}

quint64 ProjectMeshes::estimateMemory() const
{
    // An entry named by several models is read once but added each time: one of 10 MB named three
    // times gives 30.
    QHash<QString, quint64> known;
    quint64 sum = 0;
    for (const QString& entry : m_Entries) {
        if (!known.contains(entry)) {
            const std::unique_ptr<QIODevice> device(m_Archive.getFile(entry));
            const MeshEntry::Counts counts = device ? MeshEntry::readCounts(*device) : MeshEntry::Counts{};
            known[entry] = counts.estimateMemory();
        }
        sum += known[entry];
    }
    return sum;
}

} // namespace zeb::scene
