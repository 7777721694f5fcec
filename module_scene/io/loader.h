#pragma once

#include "mesh/types.h"
#include "module_scene/model/meshmodel.h"

#include <QObject>

#include <atomic>

namespace zeb::io::scene {

/// The base of all readers of meshes. An object reads one file, on the thread that calls loadMesh().
class Loader : public QObject
{
    Q_OBJECT
public:
    Loader();
    ~Loader() override;

    /// Whether the mesh in this file fits into the memory; loadMesh() does not ask.
    virtual bool checkMemory(QString fileName) = 0;
    /// The caller owns the mesh; null when the file could not be read.
    zeb::scene::MeshModel* loadMesh(QString fileName);
    /// Where the centre of the mesh was in the file; its own is the origin now.
    const vcg::Point3<double>& getPreSetCenter() const { return m_PreSetCenter; }

public slots:
    /// From any thread. Reading ends soon, preparing goes on to its end.
    virtual void abortLoading();

signals:
    void progressChanged(int percent, QString text);

protected:
    /// Reads m_FileName into a new mesh and prepares it. After a failure there is none.
    virtual bool load() = 0;
    /// Cleans the mesh, completes it and moves its centre to the origin. The mask is a set of
    /// vcg::tri::io::Mask bits that tells what the file contained.
    virtual void processMesh(int mask);
    /// Loaders tell here which mask they use; the place for a breakpoint.
    void dumpMask(int) {}

    QString m_FileName;
    zeb::scene::MeshModel* mp_MeshModel = nullptr;
    std::atomic<bool> m_Abort{false};
    vcg::Point3<double> m_PreSetCenter;
};

} // namespace zeb::io::scene
