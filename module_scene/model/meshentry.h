#pragma once

#include "mesh/types.h"

#include <QtGlobal>

#include <atomic>

class QIODevice;

namespace zeb::scene {

/// The form in which project files keep meshes: the counts, then the vertices and the faces as packed
/// little-endian records, and the colours of the faces if the mesh has them.
struct MeshEntry
{
    struct Counts
    {
        quint32 vertices;
        quint32 faces;

        /// What the mesh takes in memory, in bytes.
        quint64 estimateMemory() const { return quint64(96) * vertices + quint64(64) * faces + 824; }
    };

    /// Leaves out deleted vertices, and faces that use one. Throws when the device does not take all.
    /// Stops, with an incomplete entry, when abort turns true.
    static void write(const CMeshO& mesh, QIODevice& device, const std::atomic<bool>& abort);

    /// Throws when the device does not hold as much as the counts say.
    static Counts readCounts(QIODevice& device);
    /// The rest of the entry, into an empty mesh. Throws for faces with vertices that are not there, and
    /// for positions that are not finite.
    static void read(Counts counts, QIODevice& device, CMeshO& mesh);

    /// The colours of the vertices, for an entry of their own: older versions take whatever follows the faces for the
    /// colours of these. Only meshes that have some need it.
    static bool hasVertexColors(const CMeshO& mesh);
    static void writeVertexColors(const CMeshO& mesh, QIODevice& device, const std::atomic<bool>& abort);
    /// For the mesh that was written with them. Throws when there is not one for each vertex.
    static void readVertexColors(QIODevice& device, CMeshO& mesh);
};

} // namespace zeb::scene
