#pragma once

#include "module_collision/modulecollision.h"
#include "module_grab/modulegrab.h"
#include "module_grab/video/videoencoder.h"
#include "module_project/moduleproject.h"
#include "module_scene/tests/program.h"
#include "module_trajectory/moduletrajectory.h"
#include "tests/support/builtprogram.h"
#include "tests/support/userinput.h"

#include <QDir>

namespace zeb::grab::fixtures {

/// Joins the program of the scene's tests.
template <class... Modules>
struct FurtherModules : testing::Environment
{
    void SetUp() override { (add(zeb::main::SingleModuleFactory<Modules>::getInstance()), ...); }

    static void add(zeb::main::ModuleFactory* factory)
    {
        zeb::main::ModuleManager::getInstance()->addModule(factory);
        zeb::main::ModuleManager::getInstance()->getModules().back()->initialize([](const QString&) {});
    }
};

inline testing::Environment* const g_Modules =
    testing::AddGlobalTestEnvironment(new FurtherModules<zeb::project::ModuleProject, zeb::collision::ModuleCollision,
                                                         zeb::trajectory::ModuleTrajectory, ModuleGrab>);

/// Has a folder for its files, and another one for the program's temporary files.
struct GrabTest : zeb::scene::fixtures::ProgramTest
{
    GrabTest()
    {
        zebSettings()->clear();
        qputenv("TMPDIR", QFile::encodeName(temporary.path()));
    }
    ~GrabTest() override { qputenv("TMPDIR", QFile::encodeName(QFileInfo(temporary.path()).path())); }

    QString path(const QString& name) const { return folder.filePath(name); }
    static QStringList filesIn(const QTemporaryDir& where) { return QDir(where.path()).entryList(QDir::Files); }

    QTemporaryDir folder;
    QTemporaryDir temporary;
};

} // namespace zeb::grab::fixtures
