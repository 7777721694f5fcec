#pragma once

#include "kernel/gui/typedfield.h"
#include "module_scene/gui/propertypanel.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"

class QCheckBox;
class QGroupBox;
class QScrollArea;

namespace zeb::gui::trajectory {

/// Whether a group passes colours on, and how far each of its models may give way.
class SceneTrajectoryGroupGUI : public PropertyPanel
{
    Q_OBJECT
public:
    using Group = zeb::scene::trajectory::SceneTrajectoryGroup;

    explicit SceneTrajectoryGroupGUI(Group* group);

private:
    struct Editor
    {
        ShownElement<> model;
        QGroupBox* box;
        DecimalField* radius;
        DecimalField* stepping;
    };
    using Setter = bool (Group::*)(const zeb::scene::SceneElement&, double);

    void updateGUI() override;
    void buildProperMotionWidget(const Group::ProperMotionMap& motions);
    DecimalField* createSpinBox(const ShownElement<>& model, double least, Setter set);

    Group* mp_Group;
    QCheckBox* mp_PropagationCheckBox;
    QScrollArea* mp_ScrollArea;
    /// In the order of the map.
    std::vector<Editor> m_Editors;
    /// For which they are wide enough.
    QString m_Unit;
};

} // namespace zeb::gui::trajectory
