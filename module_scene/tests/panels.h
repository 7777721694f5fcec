#pragma once

#include "module_scene/tests/fixtures.h"
#include "module_scene/tests/program.h"
#include "tests/support/userinput.h"

#include <future>

namespace zeb::scene::fixtures {

struct PanelTest : ProgramTest
{
    ~PanelTest() override
    {
        run("measuresystem(1)");
        scene->cleanScene();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    template <class Element>
    Element* add(Element* element)
    {
        scene->addElement(element);
        return element;
    }
    /// A triangle with sides of 60, 80 and 100, which leaves the scene unscaled.
    SceneVCGModel* addModel(const QString& name) { return add(new SceneVCGModel(makeTriangle(60, 80), name)); }

    /// As a command would do it, while the window goes on.
    static void onOtherThread(const std::function<void()>& work)
    {
        auto done = std::async(std::launch::async, work);
        while (done.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
            QTest::qWait(1);
    }

    zeb::test::UserCommands commands;
};

} // namespace zeb::scene::fixtures
