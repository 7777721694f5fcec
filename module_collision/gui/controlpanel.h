#pragma once

#include "kernel/gui/qcolorframe.h"
#include "module_collision/gui/commenteditor.h"
#include "module_collision/gui/linkedslider.h"

#include <QCheckBox>
#include <QLabel>

namespace zeb::gui::collision {

/// The lower part of the collision window: the time step with its areas and its comment, and how contacts are drawn.
/// Showing a value never changes it.
class ControlPanel : public QWidget
{
    Q_OBJECT
public:
    ControlPanel();

    /// With the handler's present comment and display values.
    void showStep(unsigned long step);
    /// The areas are in the meshes' own units.
    void showAreas(double listed, double selected);

signals:
    void stepChosen(unsigned long step);

private:
    void layOut();
    void showDisplayValues(bool hasSteps);
    void storeComment(const QString& comment);

    unsigned long m_Step = 0;
    QLabel* const mp_Area = new QLabel;
    QLabel* const mp_SelectedArea = new QLabel;
    CommentEditor* const mp_Comment;
    LinkedSlider m_Steps;
    LinkedSlider m_Gradient;
    QSlider* const mp_Alpha = new QSlider(Qt::Horizontal);
    QColorFrame* const mp_StartColor = new QColorFrame;
    QColorFrame* const mp_EndColor = new QColorFrame;
    QCheckBox* const mp_Distances = new QCheckBox(tr("Show distance of collision"));
};

} // namespace zeb::gui::collision
