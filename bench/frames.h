#pragma once

#include "module_scene/view/scenepanel.h"

#include <QElapsedTimer>

#include <benchmark/benchmark.h>

/// For measuring what something adds to a frame of the global scene.
namespace zeb::bench {

/// Draws when it is told to, not when the window system likes.
struct View : zeb::gui::ScenePanel
{
    View()
        : ScenePanel(zeb::scene::_GlobalScene(), nullptr)
    {
        resize(1024, 768);
        grabFramebuffer();
    }

    void drawFrame()
    {
        makeCurrent();
        paintGL();
    }
};

/// Times the work, and gives its ratio to the yardstick. They take turns, so that both meet the same load.
template <class Work, class Yardstick>
void compare(benchmark::State& state, const Work& work, const Yardstick& yardstick)
{
    const auto time = [](const auto& function) {
        QElapsedTimer timer;
        timer.start();
        function();
        return timer.nsecsElapsed() * 1e-9;
    };
    double worked = 0, measured = 0;
    for (auto _ : state) {
        const double seconds = time(work);
        state.SetIterationTime(seconds);
        worked += seconds;
        measured += time(yardstick);
    }
    state.counters["ratio"] = worked / measured;
}

} // namespace zeb::bench
