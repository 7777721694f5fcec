#pragma once

#include "kernel/main/command/command.h"
#include "module_collision/detection/collisionhandler.h"

namespace zeb::commands::collision {

/// One detection, under the scene's structure lock. It is not registered: its maker hands it to the command
/// processor, for the pool "DetectCollision" or inline.
class DetectCollision : public zeb::main::Command
{
public:
    static const QString CommandName;

    /// The groups may be none.
    DetectCollision(zeb::collision::DetectionRequest request, zeb::collision::CollisionGroupsMap groups);
    /// Copies all arguments, and the collision distance.
    DetectCollision(const zeb::collision::ElementHandle& mover, const zeb::collision::GroupBindingMap& byModel,
                    const zeb::collision::GroupBindingMap& byUnit, zeb::collision::CollisionGroupsMap groups,
                    zeb::collision::ElementMatrixMap matrices);
    ~DetectCollision() override;

    /// In place of the one that is chosen when the run starts. It must outlive the run.
    void setHandler(zeb::collision::CollisionHandler* handler) { mp_Handler = handler; }

    void execute() override;
    /// Refuses.
    Command* clone() const override;

private:
    const zeb::collision::DetectionRequest m_Request;
    const zeb::collision::CollisionGroupsMap m_Groups;
    zeb::collision::CollisionHandler* mp_Handler = nullptr;
};

} // namespace zeb::commands::collision
