#pragma once

#include "kernel/gui/typedfield.h"
#include "module_collision/gui/linkedslider.h"
#include "module_indentation/gridjob.h"
#include "module_indentation/gui/scenepreview.h"
#include "module_scene/gui/refresher.h"

#include <QDialog>

#include <array>
#include <atomic>

class QComboBox;
class QFormLayout;
class QLabel;
class QPushButton;

namespace zeb::gui {
class ScenePanel;
class SimpleControlGUI;
} // namespace zeb::gui

namespace zeb::gui::indentation {

/// Sets up a job: what is tried against what, and where. The scene shows the grid as it would be, and goes back to
/// what it was with the dialog, so start the job afterwards.
class IndentationGUI : public QDialog
{
    Q_OBJECT
public:
    /// With a job, it opens as that one was set up, and leaves both elements where that one had them.
    explicit IndentationGUI(const zeb::indentation::JobPointer& job = nullptr);
    ~IndentationGUI() override;

    /// The command that starts what is set up.
    QString getCommand() const;

    void accept() override;

private:
    enum Number {
        PointDistance,
        Offset,
        PolarStart,
        PolarEnd,
        PolarStepping,
        AzimuthalStart,
        AzimuthalEnd,
        AzimuthalStepping,
        DirectionX,
        DirectionY,
        DirectionZ,
        DirectionStepping,
        DirectionStart,
        DirectionEnd,
        NumberCount
    };
    struct NumberLook
    {
        const char* name;
        double minimum, maximum, step, start;
        const char* prefix;
        const char* suffix;
    };
    static const NumberLook NumberLooks[NumberCount];

    /// An element of the scene, with buttons to focus and to hide it.
    struct Choice
    {
        ScenePreview::Handle getElement() const;
        void focus() const;

        QComboBox* names;
        QPushButton* hide;
    };

    void layOut();
    QWidget* createSetup();
    void addChoice(Choice& choice, QFormLayout& rows, const QString& label, const QString& name,
                   const QString& hideToolTip, QPushButton* another = nullptr);
    DecimalField* createNumber(Number number);
    QWidget* createControl();
    QWidget* createHideMenu();

    void adopt(const zeb::indentation::GridJob& job);
    void fillPlanes();
    /// The chosen one stays, if it is still possible.
    void fillGridModes();
    void enableLayers();
    void modeChanged();
    void addPlane();
    void updateHideButtons();
    void updateOk();

    double get(Number number) const { return m_Numbers[number]->value(); }
    zeb::indentation::Grid::GridType getGridType() const;
    zeb::indentation::Grid::ShieldInfo getShieldInfo() const;

    void updateGrid();
    /// Null when what is set up makes none; the dialog then tells why.
    zeb::indentation::GridPointer buildGrid(const ScenePreview::Handle& fixed, const ScenePreview::Handle& moving);
    void refuse(const QString& reason);
    void showPosition(int position);

    DeferredUpdate m_UpdateAfterMove{[this] { updateGrid(); }};
    /// While a job is taken over, which ends with a preview anyway. Another one would wipe out what the user is told.
    std::atomic<bool> m_IsAdopting{false};
    ScenePreview m_Preview{[this] {
        if (!m_IsAdopting)
            m_UpdateAfterMove.request();
    }};
    zeb::indentation::GridPointer m_Grid;
    /// A series of edits gives one preview.
    QTimer m_UpdateTimer;

    Choice m_Static, m_Moving, m_Plane;
    QComboBox* const mp_GridMode;
    zeb::gui::collision::LinkedSlider m_Size;
    std::array<DecimalField*, NumberCount> m_Numbers;
    IntegerField* const mp_Parallel;
    QLabel* const mp_CollisionCount;
    zeb::gui::collision::LinkedSlider m_Position;
    QLabel* const mp_Refusal;
    const QPointer<ScenePanel> mp_FormerView;
    ScenePanel* const mp_View;
    SimpleControlGUI* const mp_TransformationPanel;
    QPushButton* mp_Ok;
    Refresher m_Refresher;
};

} // namespace zeb::gui::indentation
