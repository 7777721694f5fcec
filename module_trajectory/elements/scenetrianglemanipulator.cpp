#include "module_scene/tree/sceneelement.h"
#include "module_scene/tree/sceneelementfactory.h"

namespace zeb::scene::trajectory {

/// A cube that can be picked and moved, and is neither drawn nor stored. Only the element factory makes one.
class SceneTriangleManipulator : public SceneElement
{
public:
    static const QString TypeName;
    static SceneElement* createElement() { return new SceneTriangleManipulator(QString()); }

    explicit SceneTriangleManipulator(const QString& name)
        : SceneElement(name)
    {
        m_Internal = true;
        m_Intersectable = true;
        m_ViewOrientationEnabled = false;
        m_Reparentable = false;
        m_BoundingBox = zeb::math::Box4({0, 0, 0, 1}, {5, 5, 5, 0});
    }

    QString getTypeName() const override { return TypeName; }
    void drawGL() override {}
    void initializeGL() override {}
};

const QString SceneTriangleManipulator::TypeName = "SceneTriangleManipulator";

namespace {

const SceneElementFactory::Register Type(SceneTriangleManipulator::TypeName, &SceneTriangleManipulator::createElement);

} // namespace

} // namespace zeb::scene::trajectory
