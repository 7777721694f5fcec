#pragma once

#include "kernel/main/command/undoredoadapter.h"
#include "kernel/main/module/singlemodulefactory.h"
#include "module_scene/tree/sceneevents.h"

#include <memory>

namespace zeb::scene {

class SceneHistory;

/// The scene with its elements, views, panels and commands.
class ModuleScene : public zeb::main::Module
{
public:
    typedef zeb::main::SingleModuleFactory<ModuleScene> ModuleSceneFactory;

    static zeb::main::InformationObject* createInformation();
    explicit ModuleScene(zeb::main::InformationObject* information);
    ~ModuleScene() override;

    /// Loads the plug-ins that read meshes.
    void initialize(boost::function<void(QString)> progress) override;

private:
    class Advice;

    /// Steps may refer to the element, unless it is one that cannot move, such as a preview.
    void elementDeleted(const zeb::main::Event* event);

    /// Steps refer to places that would be others in another scale.
    zeb::events::UndoRedoAdapter m_UndoRedoAdapter{zeb::events::SCENE_GLOBALSCALING_CHANGED};
    std::unique_ptr<SceneHistory> mp_SceneHistory;
    std::unique_ptr<Advice> mp_Advice;
};

} // namespace zeb::scene
