#pragma once

#include "kernel/log/logger.h"
#include "kernel/main/command/command.h"
#include "module_history/modulehistory.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scene.h"
#include "tests/support/commandaction.h"
#include "tests/support/hostedmodules.h"

#include <QStringList>

#include <gmock/gmock.h>

#include <mutex>

/// For tests that run commands in a program with the scene module. Include it once a program.
namespace zeb::scene::fixtures {

using zeb::test::actionOf;

inline const auto* const g_Program = zeb::test::hostModules<zeb::history::ModuleHistory, ModuleScene>();

/// Begins with an empty scene and keeps the warnings that come.
struct ProgramTest : testing::Test
{
    ProgramTest()
    {
        scene->cleanScene();
        scene->clearSelectedPoints();
        scene->setMeasuring(1);
        zeb::log::Logger::setListener([this](int, const char*, const QString& message) {
            const std::lock_guard lock(m_Mutex);
            m_Warnings << message;
        });
    }
    ~ProgramTest() override { zeb::log::Logger::setListener({}); }

    /// Returns after the run.
    static void run(const QString& text)
    {
        zeb::main::Overseer::executeCommand(text, zeb::main::Command::Inline, false);
    }

    QStringList takeWarnings()
    {
        const std::lock_guard lock(m_Mutex);
        return std::exchange(m_Warnings, {});
    }

    /// The lines of the output console since the last call.
    static QStringList takeConsole() { return zeb::test::takeConsole().split('\n', Qt::SkipEmptyParts); }

    zeb::util::ZPointer<SceneElement> find(const QString& name) const { return scene->getSceneElement(name); }

    zeb::util::ZPointer<Scene> scene = _GlobalScene();

private:
    std::mutex m_Mutex;
    QStringList m_Warnings;
};

} // namespace zeb::scene::fixtures
