#include "module_indentation/elements/scenegrid.h"

#include "kernel/main/event/eventmanager.h"
#include "module_indentation/elements/markerdrawing.h"
#include "module_indentation/indentationevents.h"
#include "module_scene/tree/sceneelementfactory.h"

using zeb::indentation::Grid;
using zeb::indentation::GridPointer;
using zeb::main::Event;
using zeb::main::EventManager;

namespace zeb::scene::indentation {

const QString SceneGrid::TypeName = "SceneGrid";

namespace {

const SceneElementFactory::Register Type(SceneGrid::TypeName, &SceneGrid::createElement);

/// By state.
constexpr MarkerDrawing::Color PositionColors[] = {{179, 179, 179}, {179, 0, 0}, {0, 179, 0}, {0, 0, 179}};
constexpr MarkerDrawing::Color DirectionColor = {0, 204, 204};

/// Every how many of them are drawn. Markers by the hundred thousand hide each other, and the user would wait for
/// every picture.
std::size_t getStep(const Grid::Points& points)
{
    return std::max<std::size_t>(1, points.size() / 100'000);
}

const GridPointer NoGrid = std::make_shared<const Grid>();

} // namespace

/// A grid with the states of its positions. The functions that follow a run share it, so that none of them needs a
/// lock for a position, nor the element itself.
struct SceneGrid::Shown
{
    Shown(const GridPointer& shownGrid, const zeb::math::Vector4& middle)
        : grid(shownGrid)
        , center(middle)
        , states(shownGrid->getPositions().size())
    {
    }

    void setCurrent(std::size_t position)
    {
        const std::lock_guard guard(mutex);
        if (current)
            states[*current] = savedState;
        savedState = states[position];
        states[position] = Current;
        current = position;
    }

    const GridPointer grid;
    const zeb::math::Vector4 center;
    std::vector<std::atomic<STATE>> states;
    /// Since the last drawing. Until the next one, further changes ask for nothing: however fast a run is, there is
    /// one request for each picture.
    std::atomic<bool> isRedrawRequested{false};

    std::mutex mutex;
    std::optional<std::size_t> current;
    /// Which the current position had before.
    STATE savedState = NotCalculated;
};

SceneGrid::SceneGrid(const QString& name)
    : SceneElement(name)
    , m_Shown(std::make_shared<Shown>(NoGrid, zeb::math::Vector4()))
{
    m_ViewOrientationEnabled = false;
    m_Transformable = false;
    m_Reparentable = false;
}

SceneGrid::~SceneGrid()
{
    EventManager::unregisterAllEventFunctionsOf(this);
}

SceneElement* SceneGrid::createElement()
{
    return new SceneGrid(QString());
}

void SceneGrid::setGrid(GridPointer grid, const zeb::math::Vector4& center)
{
    if (!grid)
        grid = NoGrid;
    if (m_Shown.get()->grid == grid)
        return;
    const auto shown = std::make_shared<Shown>(grid, center);
    EventManager::unregisterAllEventFunctionsOf(this);
    m_Shown = shown;
    follow(shown, events::POSITION_CALCULATION_STARTED, Started);
    follow(shown, events::POSITION_CALCULATION_FINISHED, Finished);
    follow(shown, events::POSITION_CALCULATION_UNKNOWN, NotCalculated);
    follow(shown, events::POSITION_CURRENT, Current);
    setChanged(CHANGED_PROPERTY);
}

void SceneGrid::follow(const std::shared_ptr<Shown>& shown, unsigned long event, STATE state)
{
    const auto follower = [shown, state, self = getWeakHandle()](const Event* fired) {
        const auto position = shown->grid->findPosition(static_cast<const zeb::math::Vector4*>(fired->getData()));
        if (!position)
            return;
        if (state == Current)
            shown->setCurrent(*position);
        else
            shown->states[*position] = state;
        if (state == Started || shown->isRedrawRequested.exchange(true))
            return;
        if (const auto element = self.lock())
            element->informObservers(nullptr);
    };
    EventManager::registerEventFunction(event, new EventManager::Function(follower), this, shown->grid.get());
}

SceneGrid::STATE SceneGrid::getState(std::size_t position) const
{
    return m_Shown.get()->states[position];
}

void SceneGrid::setPositionsVisible(bool visible)
{
    if (m_PositionsVisible.exchange(visible) != visible)
        setChanged(CHANGED_PROPERTY);
}

void SceneGrid::setDirectionsVisible(bool visible)
{
    if (m_DirectionsVisible.exchange(visible) != visible)
        setChanged(CHANGED_PROPERTY);
}

void SceneGrid::drawGL()
{
    const std::shared_ptr<Shown> shown = m_Shown.get();
    const Grid::Points& positions = shown->grid->getPositions();
    if (positions.empty())
        return;
    // First, for what changes from now on may come too late for this picture.
    shown->isRedrawRequested = false;

    MarkerDrawing markers(1);
    // The rarer a state, the later, or the many others would cover it.
    if (m_PositionsVisible)
        for (const STATE state : {NotCalculated, Finished, Started, Current}) {
            const std::size_t step = state == Started || state == Current ? 1 : getStep(positions);
            for (std::size_t i = 0; i < positions.size(); i += step)
                if (shown->states[i] == state)
                    markers.add(positions[i], PositionColors[state]);
        }
    const Grid::Points& directions = shown->grid->getRotations();
    if (m_DirectionsVisible)
        for (std::size_t i = 0; i < directions.size(); i += getStep(directions))
            markers.add(shown->center + directions[i] * shown->grid->getCombinedRadius(), DirectionColor);
}

void SceneGrid::initializeGL()
{
    MarkerDrawing::createTexture();
}

} // namespace zeb::scene::indentation
