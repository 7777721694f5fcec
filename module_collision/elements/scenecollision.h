#pragma once

#include "kernel/main/event/event.h"
#include "module_collision/elements/contactdrawing.h"

#include <optional>

namespace zeb::scene::collision {

/// Draws the contacts of one model at the time step that was last announced; the model's child.
///
/// The picture is kept in a display list and made anew when its ContactLook has changed. While steps are being
/// deleted it cannot be; that frame then shows no contacts, and does not wait.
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

private:
    void timeTChanged(const zeb::main::Event* event);
    void collisionGroupsChanged(const zeb::main::Event* event);
    void appearanceChanged(const zeb::main::Event* event);
    void drawAnew(const zeb::collision::CollisionGroups& groups, const ContactLook& look);

    const WeakHandle m_Model;
    zeb::util::Guarded<zeb::collision::CollisionGroupsPtr> m_Groups;
    std::atomic<unsigned long> m_Step{zeb::collision::NoTimeStep};
    /// Revisions of different groups cannot be compared.
    std::atomic<bool> m_HasOtherGroups{false};

    // For the thread that draws.
    unsigned int m_DisplayList;
    /// What the list shows.
    std::optional<ContactLook> m_Listed;
};

} // namespace zeb::scene::collision
