#pragma once

#include "module_scene/sceneelement.h"

#include <atomic>
#include <vector>

namespace zeb::scene {

/// The root of every scene: axes, a grid in the x-y plane, and labels that tell lengths in the
/// models' own units whatever scaling the scene applies.
class SceneCoordinateSystem : public SceneElement
{
public:
    static const QString TypeName;
    static const bool m_Registered;

    /// Positions in the scene at which grid lines stand, and the length that a label shows for ten.
    struct Steps
    {
        float grid = 10;
        float label = 10;
    };

    SceneCoordinateSystem();
    static SceneElement* createElement();

    QString getTypeName() const override;
    void drawGL() override;
    void initializeGL() override;

    /// The scene tells its scaling divided by its measure.
    void setUnit(double sceneUnitsPerLength) { m_Unit = sceneUnitsPerLength; }
    /// Steps of at least 1 and below 100 scene units, or the plain ones for a unit that is no length.
    static Steps stepsFor(double sceneUnitsPerLength);

private:
    struct Lines;

    std::atomic<double> m_Unit{1};
};

} // namespace zeb::scene
