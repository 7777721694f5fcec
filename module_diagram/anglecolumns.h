#pragma once

#include "module_scene/gui/refresher.h"

namespace zeb::diagram {

/// Gives the collision table and its exports the columns "DIP" and "DIP-Direction", which are empty without a reference
/// plane, and keeps them up to date. Made on the application thread, before the collision window is first shown.
class AngleColumns
{
public:
    AngleColumns();
    ~AngleColumns();

private:
    class Cells;

    void settingsChanged(const zeb::main::Event* event);
    void refillWhenTurned();

    /// The collision window keeps its columns longer than this object lives.
    const std::shared_ptr<Cells> mp_Cells;
    /// The number of the plane's carrier, and where the plane and the models were, when the table was last filled;
    /// empty without a plane.
    std::pair<std::uint64_t, std::vector<zeb::math::Matrix4>> m_Shown;
    const zeb::util::ZPointer<zeb::scene::Scene> m_Scene = zeb::scene::_GlobalScene();
    zeb::gui::Refresher m_Refresher{[this] { refillWhenTurned(); }};
    zeb::gui::Refresher::Watch m_SceneWatch{m_Refresher, *m_Scene};
};

} // namespace zeb::diagram
