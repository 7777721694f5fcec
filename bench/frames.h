#pragma once

#include "bench/measuring.h"
#include "module_scene/view/scenepanel.h"

/// For measuring what something adds to a frame.
namespace zeb::bench {

/// Draws when it is told to, not when the window system likes.
struct View : zeb::gui::ScenePanel
{
    explicit View(const zeb::util::ZPointer<zeb::scene::Scene>& scene = zeb::scene::_GlobalScene())
        : ScenePanel(scene, nullptr)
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
    double worked = 0, measured = 0;
    for (auto _ : state) {
        const double seconds = secondsOf(work);
        state.SetIterationTime(seconds);
        worked += seconds;
        measured += secondsOf(yardstick);
    }
    state.counters["ratio"] = worked / measured;
}

} // namespace zeb::bench
