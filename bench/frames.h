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

template <class Work, class Yardstick>
void compare(benchmark::State& state, const Work& work, const Yardstick& yardstick)
{
    compareSeconds(
        state, [&] { return secondsOf(work); }, [&] { return secondsOf(yardstick); });
}

} // namespace zeb::bench
