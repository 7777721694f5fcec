/*
 * Loads a PLY file into a mesh model, and can check beforehand from the header alone whether
 * memory suffices. load() owns the model while readFile() prepares it by the header's mask, fills
 * it and processes it. progressCallback() carries progress out of the reader and an abort back
 * into it.
 */
#include "plugins_io/ply/loader/plyloader.h"

#include "kernel/log/warn.h"
#include "mesh/ply.h"
#include "module_scene/model/scenevcgmodel.h"

#include <QFile>

#include <limits>
#include <memory>

using vcg::tri::io::Mask;
using zeb::log::warn;

namespace zeb::io::scene::ply {

namespace {

// Each count and then the sum are held to the largest unsigned, so that a huge number does not
// wrap round to a small one: 2^32 + 5 gives 4294967295, not 5. A name that is not in the header
// gives 0.
unsigned countElements(const zeb::mesh::PlyHeader& header, const char* name)
{
    constexpr std::uint64_t Highest = std::numeric_limits<unsigned>::max();
    std::uint64_t count = 0;
    for (const zeb::mesh::PlyElement& element : header.elements)
        if (element.name == name)
            count += std::min(element.count, Highest);
    return static_cast<unsigned>(std::min(count, Highest));
}

} // namespace

Loader* PLYLoader::create()
{
    return new PLYLoader;
}

bool PLYLoader::checkMemory(QString fileName)
{
    const QString text = tr("Checking needed memory");
    emit progressChanged(0, text);
    const zeb::mesh::PlyHeader header = zeb::mesh::readPlyHeader(QFile::encodeName(fileName).constData());
    if (header.error != 0) {
        warn(QString("File %1 could not open for reading (Error: %2)").arg(fileName, QString::number(header.error)));
        return false;
    }
    emit progressChanged(50, text);
    return zeb::scene::SceneVCGModel::checkForMemory(countElements(header, "vertex"), countElements(header, "face"));
}

bool PLYLoader::load()
{
    auto mesh = std::make_unique<zeb::scene::MeshModel>();
    mp_MeshModel = mesh.get();
    try {
        if (!readFile())
            return false;
    } catch (const std::exception& error) {
        warn(QString("Error while loading PLY-File: %1").arg(error.what()));
        return false;
    } catch (...) {
        warn("Error while loading PLY-File!");
        return false;
    }
    // Success gives up the unique_ptr's ownership, so the model outlives this function behind
    // mp_MeshModel.
    mesh.release()->m_Loading = false;
    return true;
}

bool PLYLoader::readFile()
{
    const QByteArray path = QFile::encodeName(m_FileName);
    int mask = zeb::mesh::readPlyHeader(path.constData()).mask;
    // Colours of corners become those of their faces.
    if (mask & Mask::IOM_WEDGECOLOR)
        mask |= Mask::IOM_FACECOLOR;
    dumpMask(mask);
    // The model is enabled before the reading and with the mask that readPly() gets, so that both
    // agree on the optional data.
    mp_MeshModel->Enable(mask);
    const int error =
        zeb::mesh::readPly(mp_MeshModel->m_Mesh, path.constData(), mask,
                           [this](int position, const char* text) { return progressCallback(position, text); });
    if (error != 0) {
        // An error that comes with an abort is no news to the user, so it is returned without a
        // warning.
        if (!m_Abort)
            warn(QString("loading failed with message: %1").arg(zeb::mesh::plyErrorText(error)));
        return false;
    }
    processMesh(mask);
    return true;
}

/// Reading is the first three quarters of loading.
bool PLYLoader::progressCallback(int position, const char* text)
{
    // The cast drops the fraction: 50 is reported as 37, and 100 as 75.
    emit progressChanged(static_cast<int>(position * 0.75f), QString::fromLatin1(text));
    return !m_Abort;
}

} // namespace zeb::io::scene::ply
