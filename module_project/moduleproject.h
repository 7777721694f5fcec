#pragma once

#include "kernel/main/command/undoredoadapter.h"
#include "kernel/main/module/singlemodulefactory.h"
#include "module_project/projectevents.h"

#include <QTimer>

namespace zeb::project {

/// Project files: the whole state of the work in one file.
class ModuleProject : public zeb::main::Module
{
public:
    typedef zeb::main::SingleModuleFactory<ModuleProject> ModuleProjectFactory;

    static zeb::main::InformationObject* createInformation();
    explicit ModuleProject(zeb::main::InformationObject* information);

    void initialize(boost::function<void(QString)> progress) override;

private:
    /// The steps belong to the elements of the former project.
    zeb::events::UndoRedoAdapter m_UndoRedoAdapter{zeb::events::PROJECT_LOADED, zeb::events::PROJECT_NEW};
    QTimer m_TitleUpdate;
};

} // namespace zeb::project
