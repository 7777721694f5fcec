#pragma once

#include "mesh/types.h"

#include <QObject>

#include <atomic>
#include <memory>

namespace zeb::io::scene {

/// Collects copies of models in one mesh, where they stand in the scene but in their own size. A plug-in's subclass
/// writes that. It serves one file, on one thread.
class Saver : public QObject
{
    Q_OBJECT
public:
    /// Both together give the meshes with their contacts in colour; CollisionData alone gives the contacts alone.
    enum Option { MeshData = 1, CollisionData = 2 };

    Saver();
    ~Saver() override;

    void setOptions(const QFlags<Option>& options) { m_Options = options; }
    /// False without options, and for a model without mesh. Throws zeb::Exception when contacts are asked
    /// for and the model has left the scene.
    bool addMesh(const zeb::scene::SceneVCGModel* model);
    /// False, and no file, when only contacts are asked for and there are none.
    bool saveMesh(const QString& fileName);

public slots:
    /// Any thread.
    virtual void abortLoading();

signals:
    void progressChanged(int percent, QString text);

protected:
    /// Writes mp_Mesh to m_Filename; tells the log why it could not.
    virtual bool save() = 0;

    QString m_Filename;
    const std::unique_ptr<zeb::scene::CMeshO> mp_Mesh;
    std::atomic<bool> m_Abort{false};
    QFlags<Option> m_Options;

private:
    void collect(zeb::scene::CMeshO mesh);
};

} // namespace zeb::io::scene

Q_DECLARE_OPERATORS_FOR_FLAGS(QFlags<zeb::io::scene::Saver::Option>)
