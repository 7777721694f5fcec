#pragma once

#include "module_collision/detection/contactsearch.h"

#include <QObject>

#include <atomic>

namespace zeb::collision {

class Handler;

/// An algorithm that finds the contacts between models.
///
/// With CALCULATE_GROUPS several threads may use one at once. For MODEL_FACE_MAP each takes a copy from
/// CollisionTypes.
class CollisionHandler : public QObject
{
    Q_OBJECT

public:
    /// Where the result goes: into a new time step, or into getModelFaceMap().
    enum CollisionMethod { CALCULATE_GROUPS = 0, MODEL_FACE_MAP = 1 };

    /// One detection; the groups, which may be none, get the time step. Progress is told on the calling thread.
    void calculateCollision(const ElementHandle& mover, const GroupBindingMap& byModel, const GroupBindingMap& byUnit,
                            const CollisionGroupsMap& groups, const ElementMatrixMap& matrices);
    virtual void detect(const DetectionRequest& request, const CollisionGroupsMap& groups) = 0;
    /// What this algorithm searches, for callers that want the verdict first or the contacts as a value.
    virtual ContactSearch createSearch(const DetectionRequest& request) const { return ContactSearch(request); }

    /// In scene units.
    double getDistance() const { return getSceneCollisionDistance(); }
    void setMethod(CollisionMethod method) { m_Method = method; }
    /// Whether the last detection found a contact.
    bool isCollision() const { return m_Collision; }
    /// The contact faces of the last detection with MODEL_FACE_MAP; only models in contact have an entry.
    const ModelFaceMap& getModelFaceMap() const { return m_ModelFaceMap; }

    // For algorithms that keep something about the scene. The registered ones do not: a mesh owns its tree.

    /// When it becomes the current one, and when it ceases to be.
    virtual void init(bool* success) { *success = true; }
    virtual void deInit() {}
    virtual void sceneElementAdded(const ElementHandle& /*element*/, Handler*) {}
    virtual void sceneElementRemoved(const ElementHandle& /*element*/) {}
    virtual void sceneElementTransformed(const ElementHandle& /*element*/) {}
    /// After the units have changed.
    virtual void reset() {}
    /// Before and after a series of detections.
    virtual void checkPrerequisites(const ElementHandle& /*mover*/, const GroupBindingMap& /*byUnit*/) {}
    void stopAnyGlobalCollisionTools() {}
    /// Called on a copy, with the current one.
    virtual void takeOver(CollisionHandler* /*previous*/) {}
    /// Whether work goes on after a detection has returned; it never does.
    bool handlesGUIUpdate() const { return false; }

signals:
    /// Percent.
    void process(int processed);
    void textUpdate(QString text);

protected:
    /// Runs its search and puts the result where the method says.
    void deliver(const DetectionRequest& request, const CollisionGroupsMap& groups);

    std::atomic<bool> m_Collision{false};

private:
    CollisionMethod m_Method = CALCULATE_GROUPS;
    ModelFaceMap m_ModelFaceMap;
};

} // namespace zeb::collision
