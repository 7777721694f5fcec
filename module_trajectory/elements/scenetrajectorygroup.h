#pragma once

#include "kernel/main/event/event.h"
#include "module_collision/groups/collisionmaps.h"
#include "module_scene/tree/enclosure.h"
#include "module_scene/tree/scalefollower.h"

#include <atomic>
#include <optional>

namespace zeb::scene::trajectory {

/// Binds models into one rigid body. It has no geometry: it stands at the centre of the box around its
/// members, and passes moves and visibility on to them. Members are its children, and what hangs below the lights and
/// clipping planes among them; like all elements they stand in scene coordinates. Any thread.
class SceneTrajectoryGroup : public SceneElement, public ScaleFollower, public Enclosure
{
public:
    static const QString TypeName;
    static const bool m_Registered;
    static const bool m_RegisteredType;

    /// How far a model may give way by itself, in the user's lengths.
    struct ProperMotion
    {
        double radius = 0.2f;
        /// The length of one displacement.
        double stepping = 0.05f;
        /// The way made so far in the present calculation; not stored in the project.
        double stacking = 0;
    };
    using ProperMotionMap = std::map<zeb::collision::ElementHandle, ProperMotion, ByCreation>;

    SceneTrajectoryGroup();
    ~SceneTrajectoryGroup() override;
    static SceneElement* createElement();

    QString getTypeName() const override { return TypeName; }
    QWidget* createCustomGUI() override;
    QString getCustomTitle() override;

    // Members

    using SceneElement::addChild;
    using SceneElement::removeChild;
    void addChild(SceneElement* child, bool setParent) override;
    void removeChild(SceneElement* child) override;
    /// The members that are models.
    List getModels() const;
    /// The same, as a new set.
    std::shared_ptr<zeb::collision::ElementSet> getVCGModelPartSet() const;
    /// Members, and those of groups among them, each before its own children.
    List getAllChilds() const;
    /// Shows or hides the models and groups among the members too.
    void setVisible(bool visible) override;

    // Moves

    /// The models keep their poses relative to the group; other members stay. Throws, with nothing moved,
    /// when the present transform is singular.
    void setTransformMatrix(const Matrix& transform) override;
    /// The own transform that setTransformMatrix(transform) would give the member, to the bit.
    Matrix getMemberTransform(const Matrix& transform, const SceneElement& member) const;
    using SceneElement::modifyToCompleteTransformMatrix;
    /// Adds the complete matrices that the group and its models would have after setTransformMatrix(transform).
    /// Entries that are there already stay.
    void modifyToCompleteTransformMatrix(const Matrix& transform, zeb::collision::ElementMatrixMap& out);
    void setFutureTransform(const Matrix& change) override;
    void shiftMatrices() override;
    void setChanged(CHANGECAUSE cause) override;
    void transformStart(bool withUndo) override;
    void transformFinished(SceneElement* initiator) override;
    void followScale(const Matrix& transform, double factor) override;
    /// Puts the group, unturned, at the centre of its members, and moves none of them. To be called
    /// after members have moved outside a transformStart() and transformFinish().
    void updateBoundingBox();
    void refit() override;

    // Proper motion

    /// A copy. Every model has a record, which it keeps when it moves to another place in the group.
    ProperMotionMap getProperMotionMap() const;
    std::optional<ProperMotion> findProperMotion(const SceneElement& model) const;
    /// These three return false, and change nothing, for a model without record.
    bool setRadius(const SceneElement& model, double radius);
    bool setStepping(const SceneElement& model, double stepping);
    /// Adds the model's stepping to its stacking.
    bool stackStep(const SceneElement& model);
    void resetStacking();

    // The looks of the first model, passed on to the others now and whenever they change

    bool isSettingsPropagationEnabled() const { return m_SettingsPropagationEnabled; }
    void setSettingsPropagationEnabled(bool enabled);

    void drawGL() override {}
    void initializeGL() override {}
    void saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort) override;
    void loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                  std::atomic<bool>& abort) override;

private:
    class PropagationObserver;
    struct Record
    {
        WeakHandle model;
        ProperMotion motion;
    };
    /// By the serial numbers of the models.
    using Records = std::map<std::uint64_t, Record>;

    List getMembers() const;
    List getTransformableMembers() const;
    List getBoxedChilds() const;
    bool isMembersParent(zeb::util::ZPointer<SceneElement> element) const;
    void join(const SceneElement& child);
    void leave(const SceneElement& child);
    void membersChanged(bool areAnyBoxed);
    void childAddedBelow(const zeb::main::Event* event);
    void childRemovedBelow(const zeb::main::Event* event);
    void elementTransformFinished(const zeb::main::Event* event);
    void scalingChanged(const zeb::main::Event* event);

    template <class Change>
    bool changeRecord(const SceneElement& model, const Change& change);
    bool setStoredValue(const SceneElement& model, double ProperMotion::*value, double to);
    void storeRecord(const SceneElement& model, const ProperMotion& motion);
    void readProperMotion(QXmlStreamReader& reader, Scene& scene);

    zeb::util::ZPointer<SceneElement> getPropagationSource() const { return m_PropagationSource.get().lock(); }
    /// The first model, or none.
    void choosePropagationSource();
    void propagateSettingsFromSource();

    zeb::util::Guarded<Records> m_Records;
    /// The records of the models that left last: they may be on their way to another place in the group.
    zeb::util::Guarded<Records> m_LeftRecords;
    /// Between its own transformStart() and transformFinished().
    std::atomic<bool> m_IsMoving{false};
    std::atomic<bool> m_SettingsPropagationEnabled{false};
    zeb::util::Guarded<WeakHandle> m_PropagationSource;
    /// Attached to every model, so that a new source needs no attaching.
    const std::unique_ptr<PropagationObserver> mp_PropagationObserver;
};

} // namespace zeb::scene::trajectory
