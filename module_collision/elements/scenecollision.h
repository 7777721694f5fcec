#pragma once

#include "kernel/main/event/event.h"
#include "module_scene/tree/sceneelement.h"

namespace zeb::collision {
class CollisionGroups;
}

namespace zeb::scene::collision {

/// Draws the contacts of one model at the time step that was last announced; the model's child.
class SceneCollision : public SceneElement
{
public:
    static const QString TypeName;

    /// Without groups or model it draws nothing.
    SceneCollision(zeb::collision::CollisionGroups* groups, const SceneElement* model, const QString& name);
    ~SceneCollision() override;
    static SceneElement* createElement();

    QString getTypeName() const override;
    void drawGL() override;
    void initializeGL() override;
};

} // namespace zeb::scene::collision
