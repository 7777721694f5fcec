/*
 * Runs the reading of one mesh file and prepares the result for the scene. loadMesh() stores the
 * file name and calls the subclass's load(), which fills mp_MeshModel; processMesh() then cleans
 * the mesh, completes its normals, box and topology, and centers it. Progress goes out as signals
 * and, in more detail, to the log.
 */
#include "module_scene/io/loader.h"

#include "kernel/log/logger.h"
#include "mesh/operations.h"

namespace zeb::io::scene {

namespace {

void logStep(const QString& text)
{
    // The text is passed as an argument and not as the format, so a percent sign in it is printed
    // as it stands.
    zeb::log::Logger::log(4000, "%s", text.toLocal8Bit().constData());
}

} // namespace

Loader::Loader() = default;

Loader::~Loader() = default;

zeb::scene::MeshModel* Loader::loadMesh(QString fileName)
{
    m_FileName = fileName;
    if (!load())
        mp_MeshModel = nullptr;
    return mp_MeshModel;
}

void Loader::abortLoading()
{
    // Only sets a flag, which load() has to look at; processMesh() does not check it, and nothing
    // in this class resets it.
    m_Abort = true;
}

void Loader::processMesh(int mask)
{
    zeb::scene::CMeshO& mesh = mp_MeshModel->m_Mesh;
    const auto announce = [this](int percent, const QString& text) {
        emit progressChanged(percent, text);
        logStep(text);
    };

    logStep(tr("# Vertices: %1, # Faces: %2, # Triangles: %3").arg(mesh.vn).arg(mesh.fn).arg(mesh.fn));
    emit progressChanged(80, tr("Cleaning Mesh"));
    const zeb::mesh::CleanResult removed = zeb::mesh::clean(mesh);
    logStep(tr("Removed %1 duplicate and %2 unreferenced vertices").arg(removed.duplicates).arg(removed.unreferenced));
    emit progressChanged(83, tr("Removing deleted vertices"));
    logStep(tr("# Vertices after cleaning: %1/%2").arg(mesh.vert.size()).arg(mesh.vn));
    emit progressChanged(84, tr("Removing deleted faces"));
    logStep(tr("# Faces after cleaning: %1/%2").arg(mesh.face.size()).arg(mesh.fn));

    announce(85, tr("Updating Normals"));
    // Some programs write the zeros of normals that they have never computed. Such vertices would be black.
    const bool hasNormals = mask & vcg::tri::io::Mask::IOM_VERTNORMAL;
    zeb::mesh::updateNormals(mesh, hasNormals ? zeb::mesh::Normals::Missing : zeb::mesh::Normals::All);

    announce(90, tr("Updating Bounding Box"));
    // The box is taken after cleaning, so that vertices removed there do not shift the center
    // computed from it.
    zeb::mesh::updateBox(mesh);
    const vcg::Point3<double> size = mesh.bbox.max - mesh.bbox.min;
    logStep(tr("Bounding Box (%1 x %2 x %3)").arg(size[0]).arg(size[1]).arg(size[2]));
    const vcg::Point3<double> center = mesh.bbox.center();
    // Kept before the mesh is moved, because afterwards the box is centered on the origin and no
    // longer tells the old position.
    m_PreSetCenter = center;

    announce(93, tr("Updating Topology"));
    constexpr int Adjacency = zeb::scene::MeshModel::DATA_FACE_FACE | zeb::scene::MeshModel::DATA_VERTEX_FACE;
    mp_MeshModel->clearDataMask(Adjacency); // cleaning has emptied what a loader may have asked for
    mp_MeshModel->updateDataMask(Adjacency);

    emit progressChanged(95, tr("Moving to center"));
    logStep(tr("Moving to center (%1, %2, %3)").arg(center[0]).arg(center[1]).arg(center[2]));
    zeb::mesh::transform(mesh, vcg::Matrix44<double>::translation(-center));
    emit progressChanged(97, tr("Moving Bounding Box"));
    logStep(tr("Moving Bounding Box (%1, %2, %3)").arg(center[0]).arg(center[1]).arg(center[2]));
    // The box moves by the same offset as the vertices and need not be computed again: an extent
    // from 10 to 20 has its center at 15 and becomes -5 to 5.
    mesh.bbox.min = mesh.bbox.min - center;
    mesh.bbox.max = mesh.bbox.max - center;
    emit progressChanged(100, tr("Init. and uploading to graphics"));
}

} // namespace zeb::io::scene
