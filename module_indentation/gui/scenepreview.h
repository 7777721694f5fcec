#pragma once

#include "kernel/main/event/event.h"
#include "kernel/main/running/calculation.h"
#include "module_indentation/elements/scenegrid.h"
#include "module_indentation/elements/scenegridinfo.h"
#include "module_scene/gui/shownelement.h"
#include "module_scene/tree/pose.h"
#include "module_scene/tree/scene.h"

namespace zeb::gui::indentation {

/// The scene while a job is set up: it shows the job's grid, and the moving element at one of the positions. At the
/// end everything stands and is visible as before, but for what the user has moved meanwhile. No calculation begins
/// while it lives, or it would start from the preview.
///
/// For the application thread.
class ScenePreview
{
public:
    using Element = zeb::scene::SceneElement;
    using Handle = zeb::util::ZPointer<Element>;

    /// The function is called on any thread, when the user has moved an element or a plane.
    explicit ScenePreview(const std::function<void()>& moved);
    ~ScenePreview();
    ScenePreview(const ScenePreview&) = delete;
    ScenePreview& operator=(const ScenePreview&) = delete;

    /// The groups, and then the models that are in none.
    const QStringList& getCandidateNames() const { return m_CandidateNames; }
    /// All indentation planes of the scene. New ones are taken into account from then on.
    Element::List findPlanes();

    void setElementsVisible(bool visible) { setVisible(visible, false); }
    void setPlanesVisible(bool visible) { setVisible(visible, true); }

    /// Null shows none. The elements may be null too. The moving one gets a mark.
    void showGrid(const zeb::indentation::GridPointer& grid, const Handle& fixed, const Handle& moving);
    void setPositionsVisible(bool visible) { m_Grid->setPositionsVisible(visible); }
    void setDirectionsVisible(bool visible) { m_Grid->setDirectionsVisible(visible); }
    /// Puts the element on a position of the grid, until restorePlaces().
    void place(Element& moving, const zeb::math::Vector4& position);
    void restorePlaces();

private:
    struct Shown
    {
        ShownElement<> element;
        bool wasVisible;
        bool isPlane;
    };

    void remember(const Handle& element);
    void setVisible(bool visible, bool planes);
    void elementMoved(const zeb::main::Event* event);

    const std::function<void()> m_Moved;
    const zeb::main::CalculationBarrier m_Barrier{zeb::main::CalculationBarrier::Await};
    const zeb::util::ZPointer<zeb::scene::Scene> m_Scene;
    const zeb::util::ZPointer<zeb::scene::indentation::SceneGrid> m_Grid;
    const zeb::util::ZPointer<zeb::scene::indentation::SceneGridInfo> m_Info;
    QStringList m_CandidateNames;
    /// Groups come before their members, to which they pass their visibility on.
    std::vector<Shown> m_Shown;
    /// Where models and other members of groups belong, by serial number. Commands move elements on threads of their
    /// own.
    zeb::util::Guarded<std::map<std::uint64_t, zeb::scene::Pose>> m_Places;
};

} // namespace zeb::gui::indentation
