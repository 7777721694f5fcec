#pragma once

#include "kernel/io/zgzfile.h"
#include "kernel/io/ztarfile.h"
#include "kernel/main/commandstep.h"
#include "module_project/moduleproject.h"
#include "module_project/projectevents.h"
#include "module_scene/modulescene.h"
#include "module_scene/tests/fixtures.h"
#include "tests/support/hostedmodules.h"

#include <QBuffer>
#include <QFile>
#include <QTemporaryDir>

/// What the tests of project files share.
namespace zeb::project::fixtures {

inline const auto* const g_Environment = testing::AddGlobalTestEnvironment(new zeb::test::HostedModules(
    {[]() -> zeb::main::ModuleFactory* { return ModuleProject::ModuleProjectFactory::getInstance(); },
     []() -> zeb::main::ModuleFactory* { return zeb::scene::ModuleScene::ModuleSceneFactory::getInstance(); }}));

using Entries = std::vector<std::pair<QString, QByteArray>>;

inline QByteArray readFile(const QString& path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

inline void writeFile(const QString& path, const QByteArray& content)
{
    QFile file(path);
    file.open(QIODevice::WriteOnly);
    file.write(content);
}

inline QByteArray readEntry(const QString& project, const QString& name)
{
    zeb::io::ZGZFile file(project);
    zeb::io::ZTarFile archive(&file);
    archive.open(QIODevice::ReadOnly);
    const std::unique_ptr<QIODevice> entry(archive.getFile(name));
    return entry ? entry->readAll() : QByteArray();
}

inline void writeProject(const QString& path, const Entries& entries)
{
    zeb::io::ZGZFile file(path);
    zeb::io::ZTarFile archive(&file);
    archive.open(QIODevice::WriteOnly);
    for (const auto& [name, content] : entries) {
        QBuffer buffer;
        buffer.setData(content);
        archive.addFile(&buffer, name);
    }
}

/// Begins with an empty scene that belongs to no project.
class ProjectTest : public testing::Test
{
protected:
    void SetUp() override { clear(); }
    void TearDown() override { clear(); }

    static void clear()
    {
        run("clearscene");
        // What was closed goes with the next events, first the window and then what stands behind it.
        for (int i = 0; i < 2; ++i)
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    QString path(const QString& name) const { return m_Directory.filePath(name); }
    static bool run(const QString& command) { return zeb::main::CommandStep().run(command); }
    bool save(const QString& name) { return run("saveproject(" + path(name) + ")"); }
    bool load(const QString& name)
    {
        m_Scene->setChanged(false);
        return run("loadproject(" + path(name) + ")");
    }

    zeb::scene::SceneVCGModel* addModel(const QString& name, zeb::scene::SceneElement* parent = nullptr)
    {
        auto* const model = new zeb::scene::SceneVCGModel(zeb::scene::fixtures::makeTriangle(3, 4), name);
        if (parent)
            parent->addChild(model, true);
        m_Scene->addElement(model);
        return model;
    }

    const zeb::util::ZPointer<zeb::scene::Scene> m_Scene = zeb::scene::_GlobalScene();
    QTemporaryDir m_Directory;
};

} // namespace zeb::project::fixtures
