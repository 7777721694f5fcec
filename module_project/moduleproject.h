#pragma once

#include "kernel/main/module/module.h"
#include "kernel/main/module/singlemodulefactory.h"

#include <QTimer>

#include <memory>

namespace zeb::events::project {
class UndoRedoAdapter;
}

namespace zeb::project {

/// Project files: the whole state of the work in one file.
class ModuleProject : public zeb::main::Module
{
public:
    typedef zeb::main::SingleModuleFactory<ModuleProject> ModuleProjectFactory;

    static zeb::main::InformationObject* createInformation();
    explicit ModuleProject(zeb::main::InformationObject* information);
    ~ModuleProject() override;

    int getInterfaceVersion() const override;
    void initialize(boost::function<void(QString)> progress) override;
    void finalize() override;

private:
    std::unique_ptr<zeb::events::project::UndoRedoAdapter> mp_UndoRedoAdapter;
    QTimer m_TitleUpdate;
};

} // namespace zeb::project
