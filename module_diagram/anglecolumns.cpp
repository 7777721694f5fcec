/*
 * Adds the two angle columns to the collision table and has the table filled again when their
 * values may have changed. The registered column functions share one Cells object, which looks up
 * the time step of a contact group and keeps the last Angles, so that cells asked for in a row
 * reuse both. Two paths lead to a refill. A settings event first drops the kept Angles, while
 * movements go through the refresher, which compares the present places with those last shown.
 */
#include "module_diagram/anglecolumns.h"

#include "kernel/events/globalevents.h"
#include "kernel/main/event/listen.h"
#include "module_collision/gui/collisiongui.h"
#include "module_collision/handler.h"
#include "module_diagram/diagramevents.h"
#include "module_diagram/scenereferenceplane.h"
#include "module_diagram/util/angles.h"
#include "module_diagram/util/geometry.h"

using namespace zeb::collision;
using zeb::math::Matrix4;
using zeb::scene::SceneElement;
using zeb::scene::diagram::SceneReferencePlane;
using zeb::util::diagram::Angles;

namespace zeb::diagram {

namespace {

// The values index the pair of angles in getText(), so they must stay 0 and 1.
enum Column { Dip, DipDirection };

zeb::gui::collision::CollisionGui& getCollisionGui()
{
    return *Handler::getInstance()->getCollisionGui();
}

/// A further plane may stand where the last one stood, but go with another model.
std::uint64_t getCarrierNumber(const SceneReferencePlane& plane)
{
    const auto carrier = plane.getCarrier();
    // A plane without a carrier gives 0, as no plane does in refillWhenTurned(). The list of
    // places tells the two apart, since it is empty only without a plane.
    return carrier ? carrier->getSerialNumber() : 0;
}

std::vector<Matrix4> collectPlaces()
{
    const auto plane = SceneReferencePlane::find();
    // The list stays empty however the models move, so the table is not refilled for columns that
    // are empty anyway.
    if (!plane)
        return {};
    std::vector<Matrix4> places{plane->getTransformMatrix()};
    for (const auto& [model, groups] : Handler::getInstance()->getCollisionGroups())
        places.push_back(zeb::util::diagram::getSurfacePlace(*model));
    return places;
}

} // namespace

/// An export asks for many thousand cells, so the settings are not read for each. Any thread.
class AngleColumns::Cells
{
public:
    /// Empty without a plane, and for steps of older files that do not know where the models stood.
    QString getText(Column column, const SceneElement* model, const CollisionGroups& groups,
                    const CollisionGroup* group)
    {
        const auto plane = SceneReferencePlane::find();
        const unsigned long step = plane ? findStep(groups, group) : NoTimeStep;
        if (!plane || !groups.getPoseTimeT(step))
            return {};
        double angles[2];
        getAnglesAgainst(*plane).getAnglesFor(&angles[Dip], &angles[DipDirection], group, model, step);
        return Angles::toText(angles[column]);
    }

    // The next cell builds new Angles. A change of the settings shows neither in the plane's place
    // nor in its carrier, so the comparison in getAnglesAgainst() would miss it.
    void forgetSettings() { m_Kept = std::nullopt; }

private:
    struct Kept
    {
        Matrix4 planePlace;
        std::uint64_t carrier;
        Angles angles;
    };

    Angles getAnglesAgainst(const SceneReferencePlane& plane)
    {
        const Matrix4 place = plane.getTransformMatrix();
        const std::uint64_t carrier = getCarrierNumber(plane);
        // The lambda returns a copy, so a caller goes on with its own Angles even when another
        // thread replaces the kept ones.
        return m_Kept.with([&](std::optional<Kept>& kept) {
            if (!kept || kept->planePlace != place || kept->carrier != carrier)
                kept = Kept{place, carrier, Angles(&plane)};
            return kept->angles;
        });
    }

    /// Cells are asked for step by step.
    unsigned long findStep(const CollisionGroups& groups, const CollisionGroup* group)
    {
        // After a hit in step 7, steps 7 and 8 are tried before the full search. Threads may
        // overwrite each other's last step, which costs no more than a search, since a step counts
        // only if it contains the group.
        for (unsigned long step : {m_LastStep.load(), m_LastStep + 1})
            if (const GroupList* const list = groups.getCollisionGroupTimeT(step); list && list->contains(group))
                return m_LastStep = step;
        return m_LastStep = groups.findTimeStep(group);
    }

    zeb::util::Guarded<std::optional<Kept>> m_Kept;
    std::atomic<unsigned long> m_LastStep{0};
};

AngleColumns::AngleColumns()
    : mp_Cells(std::make_shared<Cells>())
{
    for (const auto& [title, column, toolTip] : {std::tuple{"DIP", Dip, Angles::explainDip()},
                                                 {"DIP-Direction", DipDirection, Angles::explainDipDirection()}}) {
        // The function shares ownership of the cells and does not capture this, so it can still be
        // called when this object is gone.
        const auto getText = [cells = mp_Cells, column = column](auto* model, CollisionGroups* groups, auto* group) {
            return cells->getText(column, model, *groups, group);
        };
        getCollisionGui().registerAdditionalTableColumn({title, getText, toolTip});
    }
    m_Refresher.follow({events::SCENE_REFERENCEPLANE_TRANSFORMED});
    zeb::main::listen(this, events::SETTINGS_CHANGED, &AngleColumns::settingsChanged);
}

AngleColumns::~AngleColumns()
{
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

void AngleColumns::settingsChanged(const zeb::main::Event*)
{
    // Forgetting comes first, or the refilled cells could still use the old Angles.
    mp_Cells->forgetSettings();
    getCollisionGui().fillTable();
}

void AngleColumns::refillWhenTurned()
{
    const auto plane = SceneReferencePlane::find();
    const std::pair shown(plane ? getCarrierNumber(*plane) : 0, collectPlaces());
    // The exchange stores the new state and hands back the old one for the comparison. If one of
    // the models has turned, one matrix differs and the table is refilled; if nothing has moved,
    // it is left alone.
    if (std::exchange(m_Shown, shown) != shown)
        getCollisionGui().fillTable();
}

} // namespace zeb::diagram
