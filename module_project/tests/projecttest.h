#pragma once

#include "kernel/events/globalevents.h"
#include "kernel/io/zgzfile.h"
#include "kernel/io/ztarfile.h"
#include "kernel/log/logger.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/running/commandstep.h"
#include "module_project/commands/load.h"
#include "module_project/commands/save.h"
#include "module_project/moduleproject.h"
#include "module_project/projectevents.h"
#include "module_project/projectsettings.h"
#include "module_scene/modulescene.h"
#include "module_scene/tests/fixtures.h"
#include "tests/support/commandaction.h"
#include "tests/support/files.h"
#include "tests/support/hostedmodules.h"
#include "tests/support/listener.h"

#include <QBuffer>
#include <QTemporaryDir>
#include <QTest>

/// For tests that save and load projects, whichever modules they host.
namespace zeb::project::fixtures {

using zeb::main::fire;
using zeb::test::Listener;
using zeb::test::readFile;
using zeb::test::writeFile;
using Entries = std::vector<std::pair<QString, QByteArray>>;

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

/// Goes on with the events of the program until it is true; false when that takes absurdly long.
template <class Condition>
bool waitFor(const Condition& condition)
{
    bool isTrue = false;
    return QTest::qWaitFor([&] { return isTrue = isTrue || condition(); }, 120000);
}

inline void setProjectSetting(const QString& key, const QVariant& value)
{
    ProjectSettings::getInstance()->setValue(key, value);
    fire(zeb::events::SETTINGS_CHANGED);
}

/// Begins with an empty scene that belongs to no project.
class ProjectTest : public testing::Test
{
protected:
    void SetUp() override
    {
        clear();
        zeb::log::Logger::setListener([](int, const char*, const QString& message) {
            zeb::main::Overseer::getOutputConsole()->appendText(message);
        });
        takeConsole();
    }
    void TearDown() override
    {
        zeb::log::Logger::setListener({});
        clear();
    }

    /// What the user was told since the last call, warnings included.
    static std::string takeConsole() { return zeb::test::takeConsole().toStdString(); }

    /// Whether "Save project" is offered, which writes to the current project's file without asking.
    static bool canSave() { return zeb::test::actionOf("saveproject")->isEnabled(); }

    static void clear()
    {
        run("clearscene");
        // What was closed goes with the next events, first the window and then what stands behind it.
        for (int i = 0; i < 2; ++i)
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    QString path(const QString& name) const { return m_Directory.filePath(name); }
    static bool run(const QString& command) { return zeb::main::CommandStep().run(command); }
    bool save(const QString& name) { return run(zeb::commands::project::Save::commandFor(path(name))); }
    bool load(const QString& name)
    {
        m_Scene->setChanged(false);
        return run(zeb::commands::project::Load::commandFor(path(name)));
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
