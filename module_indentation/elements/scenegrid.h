#pragma once

#include "module_indentation/grid.h"
#include "module_scene/tree/sceneelement.h"

#include <atomic>

namespace zeb::scene::indentation {

/// Draws the positions of a grid, coloured by what a run has done with them, and its rotation directions.
class SceneGrid : public SceneElement
{
public:
    static const QString TypeName;

    enum STATE : std::uint8_t { NotCalculated = 0, Started = 1, Finished = 2, Current = 3 };

    explicit SceneGrid(const QString& name);
    ~SceneGrid() override;
    static SceneElement* createElement();

    QString getTypeName() const override { return TypeName; }

    /// Any thread. Another grid than before begins anew. The directions are shown around the center.
    void setGrid(zeb::indentation::GridPointer grid, const zeb::math::Vector4& center = {});
    STATE getState(std::size_t position) const;

    bool isPositionsVisible() const { return m_PositionsVisible; }
    void setPositionsVisible(bool visible);
    bool isDirectionsVisible() const { return m_DirectionsVisible; }
    void setDirectionsVisible(bool visible);

    void drawGL() override;
    void initializeGL() override;

private:
    struct Shown;

    void follow(const std::shared_ptr<Shown>& shown, unsigned long event, STATE state);

    /// Never null.
    zeb::util::Guarded<std::shared_ptr<Shown>> m_Shown;
    std::atomic<bool> m_PositionsVisible{true};
    std::atomic<bool> m_DirectionsVisible{true};
};

} // namespace zeb::scene::indentation
