#pragma once

#include "module_collision/octrees/octree.h"
#include "module_collision/octrees/octreesphere.h"
#include "module_scene/tree/sceneelement.h"

namespace zeb::scene::collision {

/// Shows an octree of a model, down to a depth or at that depth alone. It is never saved.
class SceneOctreeBase : public SceneElement
{
public:
    /// 0 without an octree.
    unsigned int getOctreeDepth() const { return mp_Octree ? mp_Octree->getDepth() : 0; }
    unsigned int getShowUntilDepth() const { return m_ShowUntilDepth; }
    /// Warns of a depth that the octree does not have, and takes it.
    void setShowUntilDepth(unsigned int depth);
    bool isOnlyLevel() const { return m_OnlyLevel; }
    void setOnlyLevel(bool onlyLevel);

    QWidget* createCustomGUI() override;
    void initializeGL() override {}

protected:
    /// Draws nothing without octree or model.
    SceneOctreeBase(std::unique_ptr<zeb::collision::OctreeBase> octree, const SceneElement* model, const QString& name);

    template <class Tree>
    void drawTree() const;

private:
    const std::unique_ptr<zeb::collision::OctreeBase> mp_Octree;
    const WeakHandle m_Model;
    std::atomic<unsigned int> m_ShowUntilDepth{1};
    std::atomic<bool> m_OnlyLevel{true};
};

class SceneOctree : public SceneOctreeBase
{
public:
    static const QString TypeName;

    SceneOctree(std::unique_ptr<zeb::collision::Octree> octree, const SceneElement* model, const QString& name)
        : SceneOctreeBase(std::move(octree), model, name)
    {
    }

    QString getTypeName() const override { return TypeName; }
    void drawGL() override;
};

class SceneOctreeSphere : public SceneOctreeBase
{
public:
    static const QString TypeName;

    SceneOctreeSphere(std::unique_ptr<zeb::collision::OctreeSphere> octree, const SceneElement* model,
                      const QString& name)
        : SceneOctreeBase(std::move(octree), model, name)
    {
    }

    QString getTypeName() const override { return TypeName; }
    void drawGL() override;
};

} // namespace zeb::scene::collision
