#pragma once

#include "kernel/main/module/module.h"
#include "kernel/main/module/singlemodulefactory.h"

#include <memory>

namespace zeb::events::scene {
class UndoRedoAdapter;
}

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

    int getInterfaceVersion() const override;
    /// Loads the plug-ins that read meshes.
    void initialize(boost::function<void(QString)> progress) override;
    void finalize() override;

private:
    class Advice;

    std::unique_ptr<Advice> mp_Advice;
    std::unique_ptr<zeb::events::scene::UndoRedoAdapter> mp_UndoRedoAdapter;
    std::unique_ptr<SceneHistory> mp_SceneHistory;
};

} // namespace zeb::scene
