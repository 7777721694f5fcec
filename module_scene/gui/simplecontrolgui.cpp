/*
 * A panel that moves and turns the focused scene element by steps or to typed values, and shows
 * facts about it. The focus event brings the element to setSceneElement(), which updates buttons
 * and text. Clicks on the buttons become Translate or Rotate commands that address the element by
 * its name. Changes of lock, unit or transform go to m_Refresher, which then runs updateLock(),
 * showUnit() and showInfo(). Lengths are typed in the user's unit and converted before they are
 * sent.
 */
#include "module_scene/gui/simplecontrolgui.h"

#include "kernel/events/globalevents.h"
#include "kernel/gui/look.h"
#include "kernel/gui/scrollarea.h"
#include "kernel/gui/typednumber.h"
#include "kernel/gui/wheelguard.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_scene/commands/move/rotate.h"
#include "module_scene/commands/move/translate.h"
#include "module_scene/gui/elementpanels.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/measuresystem.h"
#include "module_scene/tree/sceneevents.h"

#include <QApplication>
#include <QCheckBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScrollBar>
#include <QStyle>

using zeb::commands::scene::Rotate;
using zeb::commands::scene::Translate;
using zeb::main::Overseer;
using zeb::scene::SceneElement;
using zeb::scene::SceneVCGModel;

namespace zeb::gui {

namespace {

// Indexed by axis from 0 to 2. The letters also go into object names and, in lower case, into the
// names of the icon resources.
constexpr char AxisNames[] = "XYZ";

QIcon getIcon(const QString& name)
{
    return QIcon(":/module_scene/image/" + name + ".png");
}

QIcon getAxisIcon(int axis)
{
    return getIcon(QString("rotate") + QChar(AxisNames[axis]).toLower());
}

// Both angle fields take a full turn either way.
DecimalField* createAngleField(const char* name)
{
    auto* const field = new DecimalField;
    field->setObjectName(name);
    field->setSuffix(" °");
    field->setRange(-360, 360);
    field->setSingleStep(10);
    return field;
}

/// Nothing unless all fields hold numbers.
std::optional<std::array<double, 3>> readNumbers(const std::array<QLineEdit*, 3>& fields)
{
    std::array<double, 3> numbers;
    for (int i = 0; i < 3; ++i) {
        const std::optional<double> number = readTypedNumber(fields[i]->text());
        // Stops at the first field that cannot be read, so no caller gets a half filled array.
        if (!number)
            return std::nullopt;
        numbers[i] = *number;
    }
    return numbers;
}

} // namespace

SimpleControlGUI::SimpleControlGUI(QWidget* parent, Qt::WindowFlags flags)
    : QWidget(parent, flags)
    , mp_Layout(createScrollingLayout(this))
    , m_Refresher([this] {
        // Runs for each request, whatever its cause, so all three have to be cheap when nothing
        // has changed.
        updateLock();
        showUnit();
        showInfo();
    })
    , m_SceneWatch(m_Refresher, *zeb::scene::_GlobalScene())
{
    setObjectName("SimpleControlGUI");
    setWindowTitle(tr("Simple Controls"));
    resize(263, 634);
    // The groups come first: showUnit(), updateLock() and updateButtons() reach into the widgets
    // that they create.
    createTranslation();
    createRotation();
    createAbsoluteTransformation();
    createInformation();
    showUnit();
    for (DecimalField* const field : {m_Distances[0], m_Distances[1], m_Distances[2], mp_Angle, mp_AbsoluteAngle}) {
        guardWheel(field);
        // Follows the text rather than the value, because a half typed number may leave the value
        // as it was, while the buttons have to react to it.
        connect(field->lineEdit(), &QLineEdit::textChanged, this, &SimpleControlGUI::updateButtons);
    }
    // Leaves room for the vertical scroll bar, so that its appearance does not cover the controls.
    setMinimumWidth(mp_Layout->minimumSize().width() + style()->pixelMetric(QStyle::PM_ScrollBarExtent));
    updateLock();
    updateButtons();

    using namespace zeb::events;
    // The focus has its own listener because its event carries the element; the refresher's
    // callback gets no data.
    zeb::main::listen(this, SCENE_ELEMENT_FOCUSED, &SimpleControlGUI::sceneElementFocused);
    m_Refresher.follow({SCENE_MEASURING_CHANGED, SCENE_GLOBALSCALING_CHANGED, SCENE_TRANSFORM_LOCKED,
                        SCENE_TRANSFORM_UNLOCKED, SCENE_ELEMENT_TRANSFORM_FINISHED, SETTINGS_CHANGED});
}

SimpleControlGUI::~SimpleControlGUI()
{
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

// Appends the group to the scrolling layout, so the order of the create calls in the constructor
// is the order on screen.
QGroupBox* SimpleControlGUI::addGroup(const char* name, const QString& title)
{
    auto* const group = new QGroupBox(title);
    group->setObjectName(name);
    mp_Layout->addWidget(group);
    return group;
}

QPushButton* SimpleControlGUI::createButton(const char* name, const QString& text, const QString& icon)
{
    auto* const button = new QPushButton(getIcon(icon), text);
    button->setObjectName(name);
    return button;
}

void SimpleControlGUI::createTranslation()
{
    QGroupBox* const group = addGroup("grpTranslate", tr("Translate"));
    // Groups in this list are disabled by updateLock() during a move. The information group is
    // left out and stays usable.
    m_ActionGroups.push_back(group);
    auto* const layout = new QGridLayout(group);
    layout->setColumnStretch(1, 1);
    for (int axis = 0; axis < 3; ++axis) {
        auto* const picture = new QLabel;
        picture->setPixmap(getAxisIcon(axis).pixmap(zeb::gui::getIconSize(24)));
        auto* const distance = new DecimalField;
        distance->setObjectName(QString("sbTranslate") + AxisNames[axis]);
        // Distances are not negative; the direction comes from the minus and plus buttons.
        distance->setRange(0, 1000);
        distance->setSingleStep(0.1);
        distance->setValue(1);
        m_Distances[axis] = distance;
        layout->addWidget(picture, axis, 0);
        layout->addWidget(distance, axis, 1);
        for (const int sign : {-1, 1}) {
            auto* const button = new QPushButton(sign < 0 ? "-" : "+");
            button->setObjectName(QString("btnTranslate") + AxisNames[axis] + (sign < 0 ? "m" : "p"));
            button->setFixedWidth(zeb::gui::scaleWithTexts(32));
            // Axis, sign and field are copied into the lambda, and the distance is read at the
            // click. With 2 in the Y field, the minus button calls translate(1, -2).
            connect(button, &QPushButton::clicked, this, [=] { translate(axis, sign * distance->value()); });
            layout->addWidget(button, axis, sign < 0 ? 2 : 3);
            m_StepButtons.push_back(button);
        }
    }

    // One button for all axes, which is why it spans the three rows.
    auto* const lock = new QPushButton;
    lock->setObjectName("btnLockTranslate1");
    lock->setCheckable(true);
    lock->setToolTip(tr("Same distance for all axes"));
    lock->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
    layout->addWidget(lock, 0, 4, 3, 1);
    connect(lock, &QPushButton::toggled, this, [this, lock](bool isLocked) {
        lock->setIcon(getIcon(isLocked ? "object-locked" : "object-unlocked"));
        m_Distances[1]->setDisabled(isLocked);
        m_Distances[2]->setDisabled(isLocked);
    });
    // Comes after the connection on purpose: the button starts unchecked, so this fires toggled
    // and gives it its icon and disables the Y and Z fields.
    lock->setChecked(true);
    connect(m_Distances[0], QOverload<double>::of(&QDoubleSpinBox::valueChanged), this, [this, lock](double value) {
        if (!lock->isChecked())
            return;
        // Disabled fields can still be set by code, so Y and Z follow X, and their step buttons
        // use the same number.
        m_Distances[1]->setValue(value);
        m_Distances[2]->setValue(value);
    });
}

void SimpleControlGUI::createRotation()
{
    QGroupBox* const group = addGroup("grpRotate", tr("Rotate"));
    m_ActionGroups.push_back(group);
    auto* const axes = new QHBoxLayout;
    for (int axis = 0; axis < 3; ++axis) {
        auto* const box = new QCheckBox;
        box->setObjectName(QString("chkRotate") + AxisNames[axis]);
        box->setIcon(getAxisIcon(axis));
        box->setIconSize(zeb::gui::getIconSize(32));
        box->setToolTip(tr("%1 axis").arg(AxisNames[axis]));
        // rotate() needs at least one axis, so every tick has the buttons judged again.
        connect(box, &QCheckBox::toggled, this, &SimpleControlGUI::updateButtons);
        axes->addWidget(box);
        m_Axes[axis] = box;
    }
    mp_Angle = createAngleField("sbRotateAngle");
    mp_Rotate = createButton("btnRotate", tr("Rotate"), "rotate");
    connect(mp_Rotate, &QPushButton::clicked, this, &SimpleControlGUI::rotate);

    auto* const layout = new QGridLayout(group);
    layout->addLayout(axes, 0, 0, 1, 2);
    layout->addWidget(mp_Angle, 1, 0);
    layout->addWidget(mp_Rotate, 1, 1);
}

void SimpleControlGUI::createAbsoluteTransformation()
{
    QGroupBox* const group = addGroup("grpAbsolute", tr("Absolute Transformation"));
    m_ActionGroups.push_back(group);
    auto* const layout = new QGridLayout(group);
    mp_PositionTitle = new QLabel;
    layout->addWidget(mp_PositionTitle, 0, 1);
    layout->addWidget(new QLabel(tr("Orientation")), 0, 2);
    // Used only while this method runs, as it refers to the local layout. The connection it makes
    // captures nothing local and stays valid.
    const auto addField = [&](const QString& name, const QString& text, int row, int column) {
        auto* const field = new QLineEdit(text);
        field->setObjectName(name);
        connect(field, &QLineEdit::textChanged, this, &SimpleControlGUI::updateButtons);
        showDecimalPoint(field);
        layout->addWidget(field, row, column);
        return field;
    };
    for (int axis = 0; axis < 3; ++axis) {
        const QChar name(AxisNames[axis]);
        layout->addWidget(new QLabel(name), axis + 1, 0);
        m_Position[axis] = addField(QString("txtPos") + name, "0.0", axis + 1, 1);
        // The orientation starts as 1, 0, 0, the X axis, so that there is a direction to turn
        // about before anything is typed.
        m_Orientation[axis] = addField(QString("txtRot") + name, axis == 0 ? "1" : "0", axis + 1, 2);
    }
    mp_AbsoluteAngle = createAngleField("sbAbsAngle");
    layout->addWidget(mp_AbsoluteAngle, 4, 2);
    mp_TranslateAbsolute = createButton("btnAbsTranslate", tr("Translate"), "translate");
    mp_RotateAbsolute = createButton("btnAbsRotate", tr("Rotate"), "rotate");
    layout->addWidget(mp_TranslateAbsolute, 5, 1);
    layout->addWidget(mp_RotateAbsolute, 5, 2);
    connect(mp_TranslateAbsolute, &QPushButton::clicked, this, &SimpleControlGUI::translateAbsolute);
    connect(mp_RotateAbsolute, &QPushButton::clicked, this, &SimpleControlGUI::rotateAbsolute);

    // Tab goes down a column: X, Y and Z are typed one after the other.
    const std::vector<QWidget*> order{m_Position[0],        m_Position[1],    m_Position[2],
                                      mp_TranslateAbsolute, m_Orientation[0], m_Orientation[1],
                                      m_Orientation[2],     mp_AbsoluteAngle, mp_RotateAbsolute};
    // Links each control to the next one; the order would otherwise follow creation, which goes
    // along the rows.
    for (std::size_t i = 1; i < order.size(); ++i)
        setTabOrder(order[i - 1], order[i]);
}

void SimpleControlGUI::createInformation()
{
    mp_Info = new QPlainTextEdit;
    mp_Info->setObjectName("txtInfo");
    QFont font("Courier New");
    font.setStyleHint(QFont::TypeWriter);
    // A row of the matrix should fit the dock.
    font.setPointSizeF(0.8 * QFontInfo(this->font()).pointSizeF());
    mp_Info->setFont(font);
    // Tall enough for about eight lines, whatever the size of the font.
    mp_Info->setMinimumHeight(8 * QFontMetrics(font).lineSpacing());
    mp_Info->setFrameShape(QFrame::NoFrame);
    mp_Info->setReadOnly(true);
    // The text is replaced again and again by code, so there is no point in keeping a history of
    // it.
    mp_Info->setUndoRedoEnabled(false);
    mp_Info->setLineWrapMode(QPlainTextEdit::NoWrap);
    // Without this a text field may keep the Tab key for itself instead of passing the focus on.
    mp_Info->setTabChangesFocus(true);
    auto* const layout = new QVBoxLayout(addGroup("grpInfo", tr("Information")));
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(mp_Info);
}

void SimpleControlGUI::setSceneElement(SceneElement* element)
{
    zeb::util::runOnApplicationThread([&] {
        // The same element again changes nothing, so the edge length already worked out is kept.
        if (element == m_Element.get())
            return;
        // An element that cannot be transformed is treated like none: the buttons go off and the
        // text becomes empty.
        m_Element = element && element->isTransformable() ? element : nullptr;
        // Belongs to the former element; describeMesh() works it out anew when it is next shown.
        m_EdgeLength.reset();
        updateButtons();
        showInfo();
    });
}

void SimpleControlGUI::sceneElementFocused(const zeb::main::Event* event)
{
    // The event's data may be null, which clears the panel.
    setSceneElement(static_cast<SceneElement*>(event->getData()));
}

void SimpleControlGUI::updateInfo()
{
    m_Refresher.request();
}

void SimpleControlGUI::showEvent(QShowEvent* event)
{
    QWidget::showEvent(event);
    // showInfo() does nothing while the panel is hidden, so what was missed is caught up on here.
    showInfo();
}

/// The keyboard comes back to its control when the move is over.
void SimpleControlGUI::updateLock()
{
    const bool isLocked = zeb::scene::_GlobalScene()->isTransformLocked();
    for (QGroupBox* const group : m_ActionGroups) {
        // The control is remembered before its group is disabled, as a disabled one cannot keep
        // the keyboard. If the focus is in none of these groups, nothing is noted.
        if (QWidget* const focused = QApplication::focusWidget(); isLocked && group->isAncestorOf(focused)) {
            mp_Interrupted = focused;
            focused->clearFocus();
        }
        group->setDisabled(isLocked);
    }
    if (isLocked || !mp_Interrupted)
        return;
    // The focus is given back only if nothing else has it by now. Either way the note is cleared,
    // so that a later unlock does not pull the focus back.
    if (!QApplication::focusWidget())
        mp_Interrupted->setFocus();
    mp_Interrupted.clear();
}

/// What is typed keeps its number when the unit changes.
void SimpleControlGUI::showUnit()
{
    const QString unit = zeb::util::MeasureSystem::getInstance()->getMeasureExtension();
    // Set only when it differs: a spin box with a new suffix rewrites its text from its value,
    // which could wipe out a number that is still being typed.
    for (DecimalField* const distance : m_Distances)
        if (distance->suffix() != ' ' + unit)
            distance->setSuffix(' ' + unit);
    mp_PositionTitle->setText(tr("Position (%1)").arg(unit));
}

void SimpleControlGUI::updateButtons()
{
    // translate(), rotate() and their absolute counterparts use m_Element without testing it. They
    // rely on the buttons being off without an element, so this has to run whenever m_Element
    // changes.
    const bool hasElement = bool(m_Element);
    for (QPushButton* const button : m_StepButtons)
        button->setEnabled(hasElement && areRead(m_Distances));
    const bool hasAxis =
        std::any_of(m_Axes.begin(), m_Axes.end(), [](const QCheckBox* axis) { return axis->isChecked(); });
    mp_Rotate->setEnabled(hasElement && hasAxis && mp_Angle->hasAcceptableInput());
    // The typed position has to be readable on all three axes: with 1 and 2 in the first fields
    // and the third empty, the button is off.
    mp_TranslateAbsolute->setEnabled(hasElement && readNumbers(m_Position));
    mp_RotateAbsolute->setEnabled(hasElement && readNumbers(m_Orientation) && mp_AbsoluteAngle->hasAcceptableInput());
}

void SimpleControlGUI::showInfo()
{
    // Spares the work for a panel nobody sees; showEvent() makes up for it.
    if (!isVisible())
        return;
    const QString text = m_Element ? describeElement() + describeMesh() : QString();
    // Setting the same text again would lose the user's marked text and scroll position for
    // nothing.
    if (text == mp_Info->toPlainText())
        return;
    // setPlainText() goes back to the start, so both positions are noted before and restored
    // afterwards. A shorter text limits them by itself.
    const QPoint scrolled(mp_Info->horizontalScrollBar()->value(), mp_Info->verticalScrollBar()->value());
    mp_Info->setPlainText(text);
    mp_Info->horizontalScrollBar()->setValue(scrolled.x());
    mp_Info->verticalScrollBar()->setValue(scrolled.y());
}

// To be called only with an element set, as showInfo() does.
QString SimpleControlGUI::describeElement()
{
    const SceneElement& element = *m_Element;
    return "Name\n" + element.getName() + "\n\nPosition\n" + formatLengths(element.getCenter()) +
           "\n\nSize of bounding Box\n" + formatLengths(element.getBoundingBox(true).getSize()) +
           "\n\nComplete-Matrix (" + describeMatrixUnit() + ")\n" + formatMatrix(element.getCompleteTransformMatrix());
}

QString SimpleControlGUI::describeMesh()
{
    // The type name is compared before the cast, so elements of another type, and models without a
    // mesh, add nothing to the text.
    const auto* const model =
        m_Element->getTypeName() == SceneVCGModel::TypeName ? static_cast<SceneVCGModel*>(m_Element.get()) : nullptr;
    if (!model || !model->getMeshModel())
        return QString();
    const quint64 vertices = model->getMeshModel()->m_Mesh.vert.size();
    const quint64 faces = model->getMeshModel()->m_Mesh.face.size();
    // Worked out once for each element and kept, because showInfo() builds the text anew at every
    // refresh. setSceneElement() drops it.
    if (!m_EdgeLength)
        m_EdgeLength = model->getAverageEdgeLength(faces);
    // The memory is summed in bytes and shifted by 20 bits into whole MiB, rounded down. For
    // 100000 vertices and 200000 faces that is 22400824 bytes, shown as 21; small meshes show 0.
    // The counts are 64 bits wide, so the products do not overflow for large meshes.
    return QString("\n# Verticies: %1\n# Faces: %2\nAvg. edge length: %3\nMemory used: ~%4 MiB\n")
        .arg(QString::number(vertices), QString::number(faces), formatLength(*m_EdgeLength),
             QString::number((96 * vertices + 64 * faces + 824) >> 20));
}

void SimpleControlGUI::translate(int axis, double distance)
{
    // Only the chosen axis gets a value, the other two stay 0. The sign in the distance gives the
    // direction.
    double by[3] = {};
    by[axis] = zeb::util::MeasureSystem::getInstance()->unmeasure(distance);
    // The closing false asks for a step from where the element is now; translateAbsolute() passes
    // true.
    Overseer::executeNativeCommand(
        Translate::buildCommandString(zeb::util::quoteArgument(m_Element->getName()), by[0], by[1], by[2], false));
}

void SimpleControlGUI::rotate()
{
    // The ticks go where rotateAbsolute() puts the typed axis: X and Z ticked are passed as true,
    // false, true.
    Overseer::executeNativeCommand(Rotate::buildCommandString(zeb::util::quoteArgument(m_Element->getName()),
                                                              m_Axes[0]->isChecked(), m_Axes[1]->isChecked(),
                                                              m_Axes[2]->isChecked(), mp_Angle->value(), false));
}

void SimpleControlGUI::translateAbsolute()
{
    // Read afresh at the click, since the button's state only told that the fields were readable,
    // not what they held.
    auto to = readNumbers(m_Position);
    if (!to)
        return;
    // Converted one by one from the unit in the title above the fields, as the command does not
    // take the user's unit.
    for (double& length : *to)
        length = zeb::util::MeasureSystem::getInstance()->unmeasure(length);
    Overseer::executeNativeCommand(Translate::buildCommandString(zeb::util::quoteArgument(m_Element->getName()),
                                                                 (*to)[0], (*to)[1], (*to)[2], true));
}

void SimpleControlGUI::rotateAbsolute()
{
    // Unlike a position, the axis is a direction and has no unit, so its numbers are passed on as
    // typed.
    if (const auto axis = readNumbers(m_Orientation))
        Overseer::executeNativeCommand(Rotate::buildCommandString(zeb::util::quoteArgument(m_Element->getName()),
                                                                  (*axis)[0], (*axis)[1], (*axis)[2],
                                                                  mp_AbsoluteAngle->value(), true));
}

} // namespace zeb::gui
