#pragma once

#include "module_collision/gui/linkedslider.h"
#include "module_scene/gui/refresher.h"
#include "module_trajectory/trajectoryhandler.h"

class QCheckBox;
class QLabel;
class QLineEdit;
class QPushButton;

namespace zeb::gui {
class QBorderLayout;
}

namespace zeb::gui::trajectory {

class PathList;

/// What the setups of both kinds of path have: the list, the length of a step, which is lambda, and "Start", and the
/// position in the result.
class SetupPanel : public QWidget
{
    Q_OBJECT
public:
    using Mode = zeb::trajectory::TrajectoryHandler::MODE;

    Mode getMode() const { return m_Mode; }

protected:
    /// Takes the list.
    SetupPanel(Mode mode, PathList* list);

    virtual void updateGUI();
    /// In millimetres. None, with a warning, when what the user has typed is no length.
    std::optional<double> readLambda() const;
    /// Also while a start makes its savepoint, and during other work that locks the scene, such as saving.
    static bool isCalculating();

    QBorderLayout* const mp_Layout;
    QPushButton* const mp_StartButton;
    Refresher m_Refresher;

private:
    virtual void startPressed() = 0;

    zeb::trajectory::TrajectoryResult& getResult() const;
    QWidget* createControls();
    void choosePosition(unsigned long position);
    void showLambda();
    void lambdaChanged(const QString& text);

    const Mode m_Mode;
    QLabel* const mp_Unit;
    /// In the user's unit.
    QLineEdit* const mp_Lambda;
    QCheckBox* const mp_SyncWithCollision;
    zeb::gui::collision::LinkedSlider m_Position;
    /// What the text stands for. While the result has it, the text stays as the user has typed it.
    double m_ShownLambda = 0;
    /// Of the last choice of a position.
    quint64 m_MacroLine = 0;
};

} // namespace zeb::gui::trajectory
