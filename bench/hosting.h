#pragma once

// First, since tests have Qt's headers precompiled.
#include <QApplication>
#include <QMainWindow>
#include <QMdiSubWindow>
#include <QStandardPaths>
#include <QTemporaryDir>

#include "module_scene/tree/scene.h"
#include "tests/support/hostedmodules.h"

#include <benchmark/benchmark.h>

namespace zeb::bench {

/// Runs the benchmarks in the program around these modules, in this order, with settings of its own: the defaults, but
/// no reports of paths. What sets up the scene may also register benchmarks.
template <class... Module>
int runIn(
    int argc, char** argv, const std::function<void()>& setUp = [] {})
{
    QStandardPaths::setTestModeEnabled(true);
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    const QApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    static const QTemporaryDir folder;
    zeb::main::Overseer::setSettingsFile(folder.filePath("settings.ini"));
    zebSettings()->setValue("settings/automatedcollisionreports", false);
    zeb::test::HostedModules program({&zeb::test::factoryOf<Module>...});
    program.SetUp();
    setUp();
    benchmark::RunSpecifiedBenchmarks();
    zeb::scene::_GlobalScene()->cleanScene();
    program.TearDown();
    return 0;
}

/// The main window alone: drawing is measured elsewhere.
inline void showWithoutViews()
{
    for (QMdiSubWindow* view : zeb::main::Overseer::getMainWindow()->findChildren<QMdiSubWindow*>())
        view->close();
    zeb::main::Overseer::getMainWindow()->show();
}

} // namespace zeb::bench
