#pragma once

#include "module_diagram/models/diagrammodel.h"
#include "module_diagram/models/groupsource.h"

namespace zeb::gui {
class DeferredUpdate;
}
namespace zeb::scene::fittingtools {
class SceneFittingPlane;
}

namespace zeb::diagram::model {

/// One measure of the contact regions of one mesh model, in the user's units: a step is a time step, a sub-step a
/// group of it.
///
/// Made on the application thread, it follows the scene: a moment after changes, however many, all such models
/// catch up together, and then each emits one signal. It must be released there too. Made on another thread, it
/// keeps the steps that it found and emits nothing. When the mesh model leaves the scene, no steps are left.
class ZebDiagramModel : public DiagramModel
{
    Q_OBJECT

public:
    /// The numbers are stored in definitions.
    enum SelectOption {
        AREA = 1,
        FACES = 2,
        PERIMETER = 4,
        PERIMETER_AREA_QUOTIENT = 8,
        /// From here on, every value is the number of groups in its step.
        HIERARCHY = 16,
        STEREOPLOT = 32,
        /// The sub-steps of every step are the visible fitting planes, with the colours and texts of step 0.
        STEREOPLOT_FITTING_PLANES = 64
    };
    using FittingPlanes = std::vector<zeb::util::ZPointer<zeb::scene::fittingtools::SceneFittingPlane>>;

    /// Models that are to share a proxy are made under Handler::holdSteps(), so that their steps agree.
    ZebDiagramModel(const zeb::collision::CollisionGroupsPtr& groups, int selectOption);
    ~ZebDiagramModel() override;

    /// Null once the mesh model has left the scene, and for a stub.
    zeb::collision::CollisionGroupsPtr getCollisionGroups() const { return m_Source.get(); }
    /// The planes below the mesh model, visible or not.
    FittingPlanes getFittingPlanes() const;
    int getSelectOption() const { return m_SelectOption; }
    /// Emits nothing, and leaves the scale rate at 1 until updateScalling().
    void setSelectOption(int option);
    /// Gives it a GroupColorModel and a ZebGroupModelInfoText.
    void useGroupColors();
    /// Gives it a SingleModelColor and a ZebSingleInfoText. Only the sums of its steps are shown then.
    void useSingleColor(const QColor& color);

    /// dataChanged() follows in a moment. Any thread.
    void triggerDataChanged();
    /// While the model serves a stereo plot, a change of the element's properties counts as one of the data.
    void watchElementChange(zeb::scene::SceneElement* element);
    /// While fitting planes are shown, the removal of the element that was given last counts as that of the data
    /// source.
    void watchElementRemoval(const zeb::scene::SceneElement* element);

    int getStepCount() const override;
    std::vector<unsigned long> getDeletedSteps() const override { return m_DeletedSteps.get(); }
    QBrush getColor(int step, int subStep) const override;
    QString getText(int step, int subStep) const override;
    bool saveSource(QXmlStreamWriter* writer) const override;
    int getInternalValueCountForStep(int step) const override;
    float getInternalValue(int step, int subStep) const override;

private:
    class Watch;
    using Signal = void (DiagramModel::*)();
    /// All that the values depend on.
    struct State
    {
        bool hasSource = false;
        int steps = 0;
        std::uint64_t revision = 0;
        double measuring = 1;
        double unit = 1;
    };

    State readState() const;
    float getQuotient(const zeb::collision::GroupList& groups, int subStep) const;
    void follow();
    static void catchUpAll();
    Signal catchUp();

    void stateMayHaveChanged(const zeb::main::Event* event);
    void stepDeleted(const zeb::main::Event* event);
    void anglesMayHaveChanged(const zeb::main::Event* event);
    void groupsEdited(const zeb::main::Event* event);
    void elementRenamed(const zeb::main::Event* event);
    void elementRemoved(const zeb::main::Event* event);

    GroupSource m_Source;
    std::atomic<int> m_SelectOption;
    bool m_ShowsSums = false;
    State m_State;
    zeb::util::Guarded<std::vector<unsigned long>> m_DeletedSteps;

    /// Null when the model does not follow the scene.
    std::unique_ptr<zeb::gui::DeferredUpdate> mp_Update;
    std::atomic<bool> m_IsChanged{false};
    std::atomic<bool> m_IsNeededElementRemoved{false};
    /// Serial numbers, as are the keys of the watches.
    std::atomic<std::uint64_t> m_NeededElement{~std::uint64_t(0)};
    std::map<std::uint64_t, std::unique_ptr<Watch>> m_Watches;
};

/// Stands in a report template for the mesh models of whatever scene it will be used with. It has no data.
class ZebTemplateStub : public ZebDiagramModel
{
public:
    /// Single: one colour for each mesh model, and not those of the groups.
    ZebTemplateStub(int selectOption, bool single);

    bool saveSource(QXmlStreamWriter* writer) const override;

private:
    bool m_IsSingle;
};

} // namespace zeb::diagram::model
