/*
 * Draws the cells of an octree as scene elements, one type for boxes and one for spheres, and
 * registers both with the factory. An element owns its octree but holds the model weakly, so it
 * does not keep the model alive. The panel changes the depth and the level mode, and the next
 * drawing walks down from the root with them.
 */
#include "module_collision/octrees/sceneoctree.h"

#include "module_collision/octrees/sceneoctreegui.h"
#include "module_scene/gl/glscopes.h"
#include "module_scene/gl/shapes.h"
#include "module_scene/tree/sceneelementfactory.h"

using namespace zeb::collision;
using zeb::log::warn;

namespace zeb::scene::collision {

const QString SceneOctree::TypeName = "CollisionOctree";
const QString SceneOctreeSphere::TypeName = "CollisionSphereOctree";

namespace {

template <class Element>
bool registerType()
{
    return SceneElementFactory::getInstance()->registerElement(
        Element::TypeName, []() -> SceneElement* { return new Element(nullptr, nullptr, QString()); });
}

// Has to stand below the type names, because statics of one source file are initialised in order.
// Elements made by the factory have neither octree nor model, and draw nothing.
const bool m_registered[] = {registerType<SceneOctree>(), registerType<SceneOctreeSphere>()};

void drawCell(const OctreeNode& node)
{
    // Replaces the colour that drawNode() has just set, so marked boxes are red at any level.
    if (node.isCollision())
        glColor3f(0.8f, 0, 0);
    drawBoxEdges(node.getCell().box);
}

void drawCell(const OctreeSphereNode& node)
{
    const MatrixScope matrix;
    moveTo(node.getCenter());
    drawWireSphere(node.getRadius(), 16, 8);
}

template <class Node>
void drawNode(const Node& node, unsigned int levels, bool onlyLast)
{
    // The count falls to 0 at the chosen depth. With 2 and onlyLast, the root and its children are
    // skipped and the grandchildren drawn; a branch that ends earlier shows nothing.
    if (levels == 0 || !onlyLast) {
        glColor3f(node.isLeaf() ? 0.6f : 0.8f, 0.8f, 0);
        drawCell(node);
    }
    if (levels > 0 && node.getChilds())
        for (const auto& child : *node.getChilds())
            drawNode(*child, levels - 1, onlyLast);
}

} // namespace

SceneOctreeBase::SceneOctreeBase(std::unique_ptr<OctreeBase> octree, const SceneElement* model, const QString& name)
    : SceneElement(name)
    , mp_Octree(std::move(octree))
    , m_Model(model ? model->getWeakHandle() : WeakHandle())
{
    m_HasCustomGUI = true;
    m_Internal = true;
    m_Focusable = false;
    m_Transformable = false;
}

void SceneOctreeBase::setShowUntilDepth(unsigned int depth)
{
    if (depth > getOctreeDepth())
        warn(QString("Octree depth is %1").arg(getOctreeDepth()));
    // A depth beyond the tree draws nothing in single-level mode, and the whole tree otherwise.
    m_ShowUntilDepth = depth;
    triggerPropertyChange();
}

void SceneOctreeBase::setOnlyLevel(bool onlyLevel)
{
    m_OnlyLevel = onlyLevel;
    triggerPropertyChange();
}

QWidget* SceneOctreeBase::createCustomGUI()
{
    // The panel puts itself into its dock while being constructed, so its parent is already that
    // dock.
    return (new zeb::gui::collision::SceneOctreeGUI(this))->parentWidget();
}

template <class Tree>
void SceneOctreeBase::drawTree() const
{
    if (!mp_Octree)
        return;
    const auto model = m_Model.lock();
    if (!model)
        return;
    const AttributeScope state;
    usePlainColors();
    scaleBy(model->getScalingFactor());
    // The cast is unchecked: Tree must be the type that the derived constructor accepted.
    drawNode(*static_cast<const Tree&>(*mp_Octree).getRootNode(), m_ShowUntilDepth, m_OnlyLevel);
}

void SceneOctree::drawGL()
{
    drawTree<Octree>();
}

void SceneOctreeSphere::drawGL()
{
    drawTree<OctreeSphere>();
}

} // namespace zeb::scene::collision
