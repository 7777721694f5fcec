#pragma once

#include "kernel/main/command/greying.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/running/startbyhand.h"
#include "module_scene/tree/sceneelement.h"
#include "module_scene/view/camera.h"

#include <QFileDialog>

#include <memory>
#include <mutex>

namespace zeb::io::scene {
class Loader;
}
namespace zeb::scene {
class SceneVCGModel;
}

namespace zeb::commands::scene {

/// Reads meshes from files and puts them into the scene, side by side or where they were.
class LoadModel : public QObject, public zeb::main::Command, public zeb::main::StartQuestion
{
    Q_OBJECT
public:
    static const QString CommandName;

    LoadModel();

    bool mayStart(const QString& arguments) override;
    void abort() override;
    void execute() override;

signals:
    void abortLoading();

private slots:
    void updateProgress(int percent, const QString& text);

private:
    struct Request;

    void createEntries();
    void createParameterSets();
    static QFileDialog* createDialog();
    void showGUIWindow();
    bool readRequest(Request& request) const;
    /// Whether the file gave a model.
    bool loadFile(const QString& file, const Request& request);
    bool mayLoad(zeb::io::scene::Loader& loader, const QString& file);
    static bool askUserToAbort(const QString& file);
    static bool addModelToScene(zeb::scene::SceneVCGModel* model, bool inPlace);
    void beginArrival();
    void showArrived(bool isFirst);

    static const bool m_registered;
    std::unique_ptr<zeb::main::FileParameterPanelFactory> mp_FileDialogFactory;
    QString m_LastProgressText;

    /// The models that came in one go, and are to be in view together: those of one run or of one dialog, and those of
    /// runs that follow each other, as in a script, until somebody looks around.
    std::vector<zeb::scene::SceneElement::WeakHandle> m_Arrived;
    std::vector<zeb::scene::Camera> m_CamerasLeft;
    /// Files of the last dialog that are still to come.
    std::atomic<int> m_Chosen{0};
    /// A person begins anew with each dialog, and with each command that he types.
    std::atomic<bool> m_IsStartedByHand{false};

    /// Held while the loader is told to abort and while it goes.
    std::mutex m_LoaderMutex;
    zeb::main::Greying m_Greying;
};

} // namespace zeb::commands::scene
