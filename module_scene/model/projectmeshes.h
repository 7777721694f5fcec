#pragma once

#include <QStringList>

namespace zeb::io {
class ZTarFile;
}

namespace zeb::scene {

/// The meshes that the scene of a project names, before any of them is read.
class ProjectMeshes
{
public:
    explicit ProjectMeshes(zeb::io::ZTarFile& archive);

    /// One for each model. Several can name the same one, and each gets a mesh of its own.
    const QStringList& getEntries() const { return m_Entries; }
    /// What all models take together, in bytes.
    quint64 estimateMemory() const;

private:
    zeb::io::ZTarFile& m_Archive;
    QStringList m_Entries;
};

} // namespace zeb::scene
