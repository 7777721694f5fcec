#pragma once

#include "module_scene/tree/sceneelement.h"

#include <atomic>
#include <memory>
#include <vector>

namespace zeb::scene {

/// The root of every scene: axes, a grid in the x-y plane, and labels that tell lengths in the
/// models' own units whatever scaling the scene applies.
class SceneCoordinateSystem : public SceneElement
{
public:
    static const QString TypeName;
    static const bool m_Registered;

    /// The distance of two grid lines in the scene, and the length for which it stands.
    struct Steps
    {
        float grid = 10;
        float label = 10;
    };

    struct Label
    {
        float position;
        QString text;
    };

    SceneCoordinateSystem();
    ~SceneCoordinateSystem() override;
    static SceneElement* createElement();

    QString getTypeName() const override { return TypeName; }
    void drawGL() override;
    void initializeGL() override;

    /// The scene tells its scaling factor divided by its measure.
    void setUnit(double unit) { m_Unit = unit; }
    /// Such that there are neither too many lines nor too few; the plain steps for a unit that is no
    /// length.
    static Steps stepsFor(double unit);
    /// One at every tenth line; fewer when texts of this scale would run into each other.
    static std::vector<Label> labelsFor(const Steps& steps, float textScale);

private:
    class Lines;

    std::atomic<double> m_Unit{1};
    std::unique_ptr<Lines> mp_Lines;
};

} // namespace zeb::scene
