/*
 * Gives the tests of grabbing a program with the modules they need, cleared settings and two
 * folders of their own.
 */
#pragma once

#include "module_collision/modulecollision.h"
#include "module_grab/modulegrab.h"
#include "module_grab/video/videoencoder.h"
#include "module_project/moduleproject.h"
#include "module_scene/tests/program.h"
#include "module_trajectory/moduletrajectory.h"
#include "tests/support/files.h"
#include "tests/support/userinput.h"

#include <QDir>

namespace zeb::grab::fixtures {

// Initialised before main runs, so the modules are joined before the first test; inline keeps it a
// single variable however many tests include this header.
inline const auto* const g_Modules =
    zeb::test::joinModules<zeb::project::ModuleProject, zeb::collision::ModuleCollision,
                           zeb::trajectory::ModuleTrajectory, ModuleGrab>();

/// Has a folder for its files, and another one for the program's temporary files.
struct GrabTest : zeb::scene::fixtures::ProgramTest
{
    // Without this, values stored by an earlier test would replace the defaults.
    GrabTest() { zebSettings()->clear(); }

    QString path(const QString& name) const { return folder.filePath(name); }
    static QStringList filesIn(const QTemporaryDir& where) { return QDir(where.path()).entryList(QDir::Files); }

    QTemporaryDir folder;
    zeb::test::TemporaryFolder temporary;
};

} // namespace zeb::grab::fixtures
