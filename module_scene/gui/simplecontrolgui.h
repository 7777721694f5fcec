#pragma once

#include "kernel/gui/typedfield.h"
#include "module_scene/gui/refresher.h"

#include <array>
#include <optional>

class QCheckBox;
class QGroupBox;
class QLabel;
class QLineEdit;
class QPlainTextEdit;
class QPushButton;
class QVBoxLayout;

namespace zeb::gui {

/// Moves the focused element by numbers, and tells where it is and how large.
class SimpleControlGUI : public QWidget
{
    Q_OBJECT
public:
    explicit SimpleControlGUI(QWidget* parent = nullptr, Qt::WindowFlags flags = Qt::WindowFlags());
    ~SimpleControlGUI() override;

    /// Elements that cannot be moved count as none. Any thread.
    void setSceneElement(zeb::scene::SceneElement* element);
    /// Writes the information anew; the panel does so by itself when something changes. Any thread.
    void updateInfo();

protected:
    void showEvent(QShowEvent* event) override;

private:
    using Fields = std::array<QLineEdit*, 3>;

    QGroupBox* addGroup(const char* name, const QString& title);
    void createTranslation();
    void createRotation();
    void createAbsoluteTransformation();
    void createInformation();
    QPushButton* createButton(const char* name, const QString& text, const QString& icon);

    void sceneElementFocused(const zeb::main::Event* event);
    void updateLock();
    void showUnit();
    void updateButtons();
    void showInfo();
    QString describeElement();
    QString describeMesh();

    void translate(int axis, double distance);
    void rotate();
    void translateAbsolute();
    void rotateAbsolute();

    zeb::util::ZPointer<zeb::scene::SceneElement> m_Element;
    /// The average in the element's mesh; kept, since large meshes take their time.
    std::optional<double> m_EdgeLength;

    QVBoxLayout* mp_Layout;
    std::vector<QGroupBox*> m_ActionGroups;
    std::array<DecimalField*, 3> m_Distances;
    std::vector<QPushButton*> m_StepButtons;
    std::array<QCheckBox*, 3> m_Axes;
    DecimalField* mp_Angle;
    QPushButton* mp_Rotate;
    QLabel* mp_PositionTitle;
    Fields m_Position;
    Fields m_Orientation;
    DecimalField* mp_AbsoluteAngle;
    QPushButton* mp_TranslateAbsolute;
    QPushButton* mp_RotateAbsolute;
    QPlainTextEdit* mp_Info;
    /// The control that lost the keyboard when the scene was locked.
    QPointer<QWidget> mp_Interrupted;
    Refresher m_Refresher;
    Refresher::Watch m_SceneWatch;
};

} // namespace zeb::gui
