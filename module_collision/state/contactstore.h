#pragma once

#include "module_collision/groups/collisiongroups.h"

namespace zeb::collision {

class Arrangement;

/// The groups of all models, which have the same number of time steps, the places at which the models stood in them,
/// and the comments on these steps. A part of the Handler; any thread.
class ContactStore
{
public:
    using Comments = std::map<unsigned long, QString>;

    /// A copy, with an entry for every model of the scene.
    CollisionGroupsMap getCollisionGroups() const { return m_Groups.get(); }
    /// These two throw zeb::Exception for a model without groups.
    CollisionGroupsPtr getCollisionGroup(const zeb::scene::SceneElement* model) const;
    CollisionGroupsPtr getCollisionGroup(const QString& name) const;
    /// Null for what has none.
    CollisionGroupsPtr findCollisionGroups(const zeb::scene::SceneElement* model) const;
    /// The model that holds the group at some step, or null. The group may have died.
    ElementHandle findSceneElement(const CollisionGroup* group) const;

    /// The number of steps; 0 without models.
    unsigned long getNumberOfTimeSteps() const;
    /// The index of the last step: NoTimeStep when the models have none, but 0 without models.
    unsigned long getTimeStepCount() const;
    /// The step if there is such a one, otherwise the last one; 0 without steps.
    unsigned long findStepToShow(unsigned long wanted) const;

    /// Where the models stood in that step, as far as it is known.
    zeb::scene::Poses getPoses(unsigned long t) const;
    /// For steps of which that is not known, as in older files.
    void completePoses(unsigned long t, const zeb::scene::Poses& poses);
    /// Whether the models stood alike to each other in that step; nothing when that is not known.
    std::optional<bool> isArrangedAs(const Arrangement& arrangement, unsigned long t) const;
    /// Whether the models have moved to each other since that step. No more is asked of them, so they may all be turned
    /// together for a better look. Not for a step whose places are not known.
    bool haveModelsLeft(unsigned long t) const;
    /// The step that the models have not left, the nearest one to `t` of several; NoTimeStep when there is none.
    unsigned long findStepOfModels(unsigned long t) const;

    /// Whether a detection where the models stood in that step would now find other contacts.
    bool isOutdated(unsigned long t) const;

    /// Gives each of the groups a new last step with the regions of its model, or an empty one; fires nothing.
    /// The complete matrices tell where the models have these contacts; those without one stand there now.
    /// When they are a copy of getCollisionGroups() and a model has come or gone since, nothing happens and
    /// the answer is false. The generation at which the search began also tells of one that did both.
    bool appendTimeStep(const CollisionGroupsMap& groups, ModelRegionsMap regions,
                        const ElementMatrixMap& matrices = {}, std::optional<unsigned> generation = std::nullopt);
    /// Rises whenever a model comes or goes.
    unsigned getGeneration() const { return m_Generation; }

    /// Empty when the step has none.
    QString getComment(unsigned long t) const;
    /// An empty text removes it.
    void setComment(unsigned long t, const QString& text);
    Comments getComments() const { return m_Comments.get(); }

    /// Held for writing while steps, groups or faces are deleted and while models come and go; for reading while
    /// groups of several models are in use. Taken before the lock of any CollisionGroups, and under
    /// the same rules. Drawing only tries it.
    ReadWriteLock& getGuiDeleteLock() const { return m_DeleteLock; }
    /// While it is held no step comes or goes, and none is there for only some models: for writing files.
    [[nodiscard]] auto holdSteps() const
    {
        return std::pair{std::shared_lock(m_DeleteLock), std::shared_lock(m_AppendLock)};
    }

protected:
    /// The groups of the oldest model; null without models.
    CollisionGroupsPtr getFirstGroups() const;
    void setComments(Comments comments) { m_Comments = std::move(comments); }
    /// Gives all models as many steps as the one with most, by appending empty ones.
    void fillUpSteps();
    /// False, with a warning, when there is no such step.
    bool removeStep(unsigned long t);
    /// That step and all after it.
    void removeStepsFrom(unsigned long first);
    void removeAllSteps();
    void outdateAllSteps();
    /// Returns the model's groups, new ones unless it has some.
    CollisionGroupsPtr addModel(const zeb::scene::SceneVCGModel* model);
    /// Drops all steps of the others too.
    void removeModel(const zeb::scene::SceneElement* model);

private:
    mutable ReadWriteLock m_DeleteLock;
    /// Taken after it, and for writing while a step is appended.
    mutable ReadWriteLock m_AppendLock;
    std::atomic<unsigned> m_Generation{0};
    /// The fill count at which all steps were removed last.
    std::uint64_t m_EmptiedAt = 0;
    zeb::util::Guarded<CollisionGroupsMap> m_Groups;
    zeb::util::Guarded<Comments> m_Comments;
};

} // namespace zeb::collision
