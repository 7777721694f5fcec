/*
 * Sets up an indentation job in a dialog: two elements, a plane and the numbers of a grid are
 * chosen, and a preview shows the grid that they make. Edits restart a single-shot timer; when it
 * runs out, updateGrid reads the fields, builds the grid, shows it and decides about OK. The
 * methods share m_Grid, which is null when the last build failed or none has run. For an existing
 * job, adopt moves the models back, fills the fields from its grid and builds at once. getCommand
 * writes the fields as the text of the command that starts the job.
 */
#include "module_indentation/gui/indentationgui.h"

#include "kernel/gui/scrollarea.h"
#include "kernel/gui/wheelguard.h"
#include "kernel/log/warn.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/running/commandprocessor.h"
#include "module_indentation/commands/startindentation.h"
#include "module_indentation/gridbuilder.h"
#include "module_scene/commands/move/transform.h"
#include "module_scene/gl/missingopengl.h"
#include "module_scene/gui/elementpanels.h"
#include "module_scene/gui/simplecontrolgui.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/tree/userlengths.h"
#include "module_scene/view/viewer.h"
#include "module_trajectory/elements/poses.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPushButton>
#include <QToolButton>

#include <algorithm>
#include <cmath>

using zeb::commands::scene::Transform;
using zeb::indentation::Grid;
using zeb::indentation::GridBuilder;
using zeb::indentation::GridJob;
using zeb::indentation::GridPointer;
using zeb::indentation::toDegrees;
using zeb::log::logError;
using zeb::log::warn;
using zeb::main::fire;
using zeb::main::Overseer;
using zeb::math::Matrix4;
using zeb::scene::_GlobalScene;
using zeb::scene::Poses;
using zeb::scene::trajectory::SceneTrajectoryGroup;
using Handle = zeb::gui::indentation::ScenePreview::Handle;

namespace zeb::gui::indentation {

namespace {

/// In the units of the user: a kilometre of micrometres.
constexpr double LongestLength = 1e9;

QPushButton* createIconButton(const QString& name, const QString& toolTip, const QString& icon)
{
    auto* const button = new QPushButton(QIcon(icon), QString());
    button->setObjectName(name);
    button->setToolTip(toolTip);
    // Push buttons in a dialog are auto default, and the one with the focus would take Return away
    // from the Update button.
    button->setAutoDefault(false);
    button->setFixedWidth(button->sizeHint().height() + 4);
    return button;
}

/// As users would write it: 1.13, 0.011.
double roundLength(double length)
{
    // The decimals grow as the length shrinks, at least two and otherwise enough for two
    // significant digits. For 0.01134 the magnitude is -2, the unit 1000 and the result 0.011; for
    // 1.134 the unit is 100 and the result 1.13. Zero has no logarithm and takes the magnitude 0.
    const double magnitude = length > 0 ? std::floor(std::log10(length)) : 0;
    const double unit = std::pow(10, std::max(2.0, 1 - magnitude));
    return std::round(length * unit) / unit;
}

/// A job that is set up again gets the very grid that it had: its numbers come back as they were typed.
double withoutNoise(double converted)
{
    // Twelve significant digits drop what the way through radians and scene units has added:
    // 84.99999999999999 becomes 85.
    return QString::number(converted, 'g', 12).toDouble();
}

/// In scene units.
double getUserUnit()
{
    // A typed length is multiplied by this, and a scene length is divided by it to be shown. If it
    // is 0.1, a typed 5 is 0.5 in the scene, and a scene length of 2 is shown as 20.
    return zeb::scene::toSceneLength(*_GlobalScene(), 1);
}

double getMeanDiameter(const Handle& a, const Handle& b)
{
    // This is also the sum of the two radii, the distance of the centres at which the bounding
    // spheres touch: diameters of 4 and 2 give 3. The size slider takes it as its 100%.
    return (a->getBoundingSphereDiameter() + b->getBoundingSphereDiameter()) * 0.5;
}

/// Where the group stood when the job was made. It has noted the centre of its members and not how they were turned,
/// which a result can tell.
Matrix4 findFormerTransform(const GridJob& job, const Handle& group, const Matrix4& noted)
{
    // Only a result holds matrices from which the turn can be found. Without one, the noted
    // transform has to do.
    const GridJob::Results results = job.getResults();
    if (results.empty())
        return noted;
    const auto& matrices = results.front()->elementMatrices;
    const auto placed = matrices.find(group);
    const auto models = zeb::scene::trajectory::getMovingModels(*group);
    // Two matrices of the result are needed: that of the group itself and that of one of its
    // members, whichever is found first.
    const auto member = std::find_if(matrices.begin(), matrices.end(), [&](const auto& known) {
        return std::find(models.begin(), models.end(), known.first) != models.end();
    });
    if (placed == matrices.end() || member == matrices.end())
        return noted;
    try {
        // What did not move is in its place.
        const Matrix4 back =
            group == job.getMovingElement()
                ? noted * Matrix4::createScaling(group->getScalingFactor()) * placed->second.getInverse()
                : Matrix4::createIdentity();
        // From the right: the present transform of the group, with the member's present matrix
        // undone and its matrix from the result put in its place. This is the group as it stood in
        // the result, provided that the member has kept its place within the group. For the moving
        // group, back then leads from the result to the noted start; for the resting one it is the
        // identity.
        return back * member->second * member->first->getCompleteTransformMatrix().getInverse() *
               group->getTransformMatrix();
    } catch (const zeb::Exception&) {
        // A file can hold matrices that have no inverse.
        return noted;
    }
}

/// Where the model or the members of the group stood when the job was made. None where a file has not noted it.
Poses findFormerPoses(const GridJob& job, const Handle& element)
{
    // Whatever is not the moving element is taken for the static one, so the element has to be one
    // of the job's two.
    const auto& noted = element == job.getMovingElement() ? job.getMobilePose() : job.getStaticPose();
    if (!noted)
        return {};
    // A single model has its one noted pose. A group is spread over the poses of its members, and
    // for these the transform of the whole must be found first.
    if (element->getTypeName() != SceneTrajectoryGroup::TypeName)
        return {{element, noted->getFor(*element)}};
    return zeb::scene::trajectory::getPosesAt(*element, findFormerTransform(job, element, noted->transform));
}

/// The group that a model has come into since the job was made, or else the element itself.
Handle findUnit(const Handle& element)
{
    // A group stands for itself and is not searched for groups above it.
    const Handle group = element->getTypeName() == SceneTrajectoryGroup::TypeName
                             ? nullptr
                             : element->findFirstParentOfType(SceneTrajectoryGroup::TypeName);
    return group ? group : element;
}

/// Has a macro repeat the move that the element has made.
void noteMove(const zeb::scene::SceneElement& element, bool withOrigin = false)
{
    // Has to come after the move, as the command is taken from the element itself.
    auto* const line = Transform::getTransformCommand(&element, withOrigin);
    Overseer::getCommandProcessor()->processCommand(line, line->getExecutionMode(), true);
}

/// As one move, which a macro repeats.
void moveBack(const Poses& former)
{
    // The copy serves for its elements: each pose in it is replaced by the present one before
    // anything moves, which leaves something to compare with afterwards.
    Poses before = former;
    for (auto& [element, pose] : before)
        pose = getPose(*element);
    moveToPoses(former, true);
    // Only elements whose pose has changed are noted, so a model that already stood in its place
    // adds nothing to the macro. The origin goes along only where it has changed too.
    for (const auto& [element, pose] : before) {
        const zeb::scene::Pose present = getPose(*element);
        if (present != pose)
            noteMove(*element, present.origin != pose.origin);
    }
}

/// Whether the grid begins elsewhere than there.
bool isAside(const Grid& grid, const zeb::math::Vector4& place)
{
    // The first position decides, with a tolerance of a thousandth of the distance between points:
    // at a distance of 2, being 0.002 away still counts as there. A grid without positions is not
    // aside.
    return !grid.getPositions().empty() && (grid.getPositions().front() - place).length() > 1e-3 * grid.getDistance();
}

} // namespace

// Indexed by Number, so each row must stand at the place of its enumerator. After the object name
// come minimum, maximum, step, start value, prefix and suffix.
const IndentationGUI::NumberLook IndentationGUI::NumberLooks[NumberCount] = {
    {"sbPointDistance", 0, LongestLength, 0.1, 1, "", " mm"},
    {"sbOffset", -LongestLength, LongestLength, 1, 0, "", " mm"},
    {"sbPolarStart", 0, 180, 1, 85, "", " °"},
    {"sbPolarEnd", 0, 180, 1, 95, "", " °"},
    {"sbPolarStepping", 0, 180, 1, 5, "", " °"},
    {"sbAzimuthalStart", 0, 180, 1, 85, "", " °"},
    {"sbAzimuthalEnd", 0, 180, 1, 95, "", " °"},
    {"sbAzimuthalStepping", 0, 359, 1, 5, "", " °"},
    {"sbDirectionX", -1, 1, 0.01, 0, "x: ", ""},
    {"sbDirectionY", -1, 1, 0.01, 0, "y: ", ""},
    {"sbDirectionZ", -1, 1, 0.01, 1, "z: ", ""},
    {"sbDirectionStepping", 0, 99.99, 1, 1, "", "°"},
    {"sbDirectionStart", -90, 0, 1, -5, "", "°"},
    {"sbDirectionEnd", 0, 90, 1, 5, "", "°"},
};

Handle IndentationGUI::Choice::getElement() const
{
    // The list holds only names, and the element is looked up anew at each call. Without a current
    // entry the result is null, which callers have to expect.
    return names->currentIndex() < 0 ? nullptr : _GlobalScene()->getSceneElement(names->currentText());
}

void IndentationGUI::Choice::focus() const
{
    if (const Handle element = getElement()) {
        // The event carries a pointer to this local list, which ends with the block.
        const zeb::scene::SceneElement::List selection{element};
        fire(events::SCENE_ELEMENTS_SELECTION, &selection);
    }
}

IndentationGUI::IndentationGUI(const zeb::indentation::JobPointer& job)
    : QDialog(zeb::main::Overseer::getMainWindow())
    , mp_GridMode(new QComboBox)
    , m_Size("slSize", [this](int) { m_UpdateTimer.start(); })
    , mp_Parallel(new IntegerField)
    , mp_CollisionCount(new QLabel("0"))
    , m_Position("slPosition", [this](int position) { showPosition(position); })
    , mp_Refusal(new QLabel)
    , mp_FormerView(Viewer::getInstance()->getActivePanel())
    , mp_View(new ScenePanel(_GlobalScene(), nullptr))
    , mp_TransformationPanel(new SimpleControlGUI)
    , m_Refresher([this] { updateHideButtons(); })
{
    setWindowTitle(tr("Indentation Setup"));
    m_UpdateTimer.setSingleShot(true);
    // Each change starts the half second again, so a number typed digit by digit leads to one
    // build and not to one for each digit.
    m_UpdateTimer.setInterval(500);
    connect(&m_UpdateTimer, &QTimer::timeout, this, &IndentationGUI::updateGrid);
    layOut();
    resize(1200, 700);
    if (mp_FormerView) {
        mp_View->setTransformMatrix(mp_FormerView->getTransformMatrix());
        mp_View->setScale(mp_FormerView->getScale());
    }

    // The boxes are already connected, so filling them starts the timer and, for the static
    // element, lists the grid modes.
    for (const Choice* const choice : {&m_Static, &m_Moving})
        choice->names->addItems(m_Preview.getCandidateNames());
    // A tenth of the static element's diameter is the first proposal for the distance between
    // points: a diameter of 12.34 in the user's units gives 1.23.
    if (const Handle first = m_Static.getElement())
        m_Numbers[PointDistance]->setValue(roundLength(first->getBoundingSphereDiameter() / getUserUnit() / 10));
    fillPlanes();
    fillGridModes();
    updateHideButtons();
    m_Refresher.follow({events::SCENE_ELEMENT_HIDDEN, events::SCENE_ELEMENT_SHOWN});
    m_Static.focus();
    // Filling the fields has started the timer. After this stop, a dialog without a job has no
    // grid, and OK stays disabled until a change or the Update button builds one.
    m_UpdateTimer.stop();
    if (job)
        adopt(*job);
}

IndentationGUI::~IndentationGUI()
{
    // Commands for the view are not to go to this one, once it was clicked.
    Viewer::getInstance()->setActivePanel(mp_FormerView);
}

void IndentationGUI::layOut()
{
    auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    connect(buttons, &QDialogButtonBox::accepted, this, &IndentationGUI::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &IndentationGUI::reject);
    mp_Ok = buttons->button(QDialogButtonBox::Ok);
    // There is no grid yet; updateOk enables the button later.
    mp_Ok->setEnabled(false);
    auto* const update = new QPushButton(tr("&Update"));
    update->setObjectName("btnUpdate");
    // Return ends the editing of a number, and should not start the job.
    update->setDefault(true);
    connect(update, &QPushButton::clicked, this, &IndentationGUI::updateGrid);
    mp_Refusal->setObjectName("refusal");
    mp_Refusal->setStyleSheet("color: #bf3030");
    mp_Refusal->setWordWrap(true);
    mp_View->setMinimumSize(300, 300);
    // Matches the entry in the hide menu, which starts out checked.
    mp_TransformationPanel->hide();

    auto* const grid = new QGridLayout(this);
    grid->addWidget(createSetup(), 0, 0);
    grid->addWidget(createControl(), 1, 0);
    grid->addWidget(mp_Refusal, 2, 0);
    grid->addWidget(getShownWidget(mp_View), 0, 1, 2, 3);
    grid->addWidget(mp_TransformationPanel, 0, 4, 2, 1);
    grid->addWidget(update, 2, 1);
    grid->addWidget(createHideMenu(), 2, 2);
    grid->addWidget(buttons, 2, 3, 1, 2);
    grid->setColumnStretch(3, 1);
    grid->setRowStretch(0, 1);
}

QWidget* IndentationGUI::createSetup()
{
    auto* const group = new QGroupBox(tr("Setup"));
    QVBoxLayout* const layout = createScrollingLayout(group);
    layout->setContentsMargins(4, 4, 4, 4);
    auto* const rows = new QFormLayout;
    rows->setVerticalSpacing(2);
    layout->addLayout(rows);
    const auto addNumber = [&](const QString& label, Number number) { rows->addRow(label, createNumber(number)); };
    // Puts several fields into one row. The list must not be empty, as its first field becomes the
    // buddy of the label.
    const auto addRow = [rows](const QString& label, std::initializer_list<QWidget*> fields) {
        auto* const row = new QHBoxLayout;
        for (QWidget* const field : fields)
            row->addWidget(field);
        auto* const title = new QLabel(label);
        title->setBuddy(*fields.begin());
        rows->addRow(title, row);
    };

    auto* const add =
        createIconButton("btnAddPlane", tr("Add new indentation plane"), ":/module_indentation/image/plane.png");
    connect(add, &QPushButton::clicked, this, &IndentationGUI::addPlane);
    addChoice(m_Static, *rows, tr("Static element:"), "Static", tr("Hide element"));
    addChoice(m_Moving, *rows, tr("Moving element:"), "Moving", tr("Hide element"));
    addChoice(m_Plane, *rows, tr("Indentation planes:"), "Plane", tr("Hide plane"), add);
    // Which modes are possible depends on the static element. The refilled mode list sends no
    // signal, so the grid follows with the timer that addChoice has connected.
    connect(m_Static.names, qOverload<int>(&QComboBox::currentIndexChanged), this, &IndentationGUI::fillGridModes);

    mp_GridMode->setObjectName("cbGridMode");
    mp_GridMode->setMinimumContentsLength(26);
    connect(mp_GridMode, qOverload<int>(&QComboBox::currentIndexChanged), this, &IndentationGUI::modeChanged);
    rows->addRow(tr("Grid mode:"), mp_GridMode);
    m_Size.show(100, 100, true);
    // A size of 0 would give the grid a radius of 0.
    m_Size.slider->setMinimum(1);
    m_Size.spinBox->setMinimum(1);
    m_Size.spinBox->setSuffix("%");
    m_Size.spinBox->setObjectName("sbSize");
    addRow(tr("Size:"), {m_Size.slider, m_Size.spinBox});
    addNumber(tr("Distance between points:"), PointDistance);
    addNumber(tr("Offset:"), Offset);
    mp_Parallel->setObjectName("sbParallel");
    connect(mp_Parallel, qOverload<int>(&QSpinBox::valueChanged), this, [this] { m_UpdateTimer.start(); });
    rows->addRow(tr("Parallel planes:"), mp_Parallel);
    addNumber(tr("Polar angle start:"), PolarStart);
    addNumber(tr("Polar angle end:"), PolarEnd);
    addNumber(tr("Polar angle stepping:"), PolarStepping);
    addNumber(tr("Azimuthal angle start:"), AzimuthalStart);
    addNumber(tr("Azimuthal angle end:"), AzimuthalEnd);
    addNumber(tr("Azimuthal angle stepping:"), AzimuthalStepping);
    addRow(tr("Rotation direction:"), {createNumber(DirectionX), createNumber(DirectionY), createNumber(DirectionZ)});
    addNumber(tr("Direction stepping:"), DirectionStepping);
    addNumber(tr("Direction angle start:"), DirectionStart);
    addNumber(tr("Direction angle end:"), DirectionEnd);
    mp_CollisionCount->setObjectName("txtCollisionCount");
    mp_CollisionCount->setFrameStyle(QFrame::Box | QFrame::Raised);
    mp_CollisionCount->setMargin(3);
    rows->addRow(tr("# Collision calculations:"), mp_CollisionCount);

    // A half-typed text need not change the value, so valueChanged would not tell of it. The
    // change of text does, and OK can react at once.
    for (const IntegerField* const count : {m_Size.spinBox, mp_Parallel})
        connect(count->lineEdit(), &QLineEdit::textChanged, this, &IndentationGUI::updateOk);
    // In a scrolling column, the wheel would change whichever field comes under the pointer. This
    // runs after the rows are made, as findChildren finds only what is already in the group.
    for (QWidget* const field : group->findChildren<QWidget*>())
        if (qobject_cast<QAbstractSpinBox*>(field) || qobject_cast<QComboBox*>(field) || field == m_Size.slider)
            guardWheel(field);
    // Leaves room for a vertical scroll bar beside the contents, so that it covers none of the
    // fields.
    group->setMinimumWidth(layout->minimumSize().width() + style()->pixelMetric(QStyle::PM_ScrollBarExtent) + 8);
    return group;
}

void IndentationGUI::addChoice(Choice& choice, QFormLayout& rows, const QString& label, const QString& name,
                               const QString& hideToolTip, QPushButton* another)
{
    choice.names = new QComboBox;
    choice.names->setObjectName("cb" + name);
    // Long names must not widen the dialog.
    choice.names->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    choice.names->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    // The hide buttons follow the new choice at once, the grid after the delay.
    connect(choice.names, qOverload<int>(&QComboBox::currentIndexChanged), this, [this] {
        updateHideButtons();
        m_UpdateTimer.start();
    });
    QPushButton* const focus =
        createIconButton("btnFocus" + name, tr("Focus element"), ":/module_scene/image/selectmodel.png");
    // The choice is captured by reference here and below, so it must live as long as the buttons.
    // The dialog's own members do.
    connect(focus, &QPushButton::clicked, this, [&choice] { choice.focus(); });
    choice.hide = createIconButton("btnHide" + name, hideToolTip, ":/module_scene/image/hide.png");
    choice.hide->setCheckable(true);
    // A click comes from the user, whereas setChecked sends no clicked signal. So
    // updateHideButtons can set the button without changing the element.
    connect(choice.hide, &QPushButton::clicked, this, [&choice](bool hide) {
        if (const Handle element = choice.getElement())
            element->setVisible(!hide);
    });

    auto* const row = new QHBoxLayout;
    row->setSpacing(2);
    // A row without a further button passes null for it, which is skipped.
    for (QWidget* const part : {static_cast<QWidget*>(choice.names), static_cast<QWidget*>(focus),
                                static_cast<QWidget*>(choice.hide), static_cast<QWidget*>(another)})
        if (part)
            row->addWidget(part);
    auto* const title = new QLabel(label);
    title->setBuddy(choice.names);
    rows.addRow(title, row);
}

DecimalField* IndentationGUI::createNumber(Number number)
{
    const NumberLook& look = NumberLooks[number];
    auto* const field = new DecimalField;
    field->setObjectName(look.name);
    // The range goes before the value, since a spin box clamps a value to the range that it has at
    // that moment.
    field->setRange(look.minimum, look.maximum);
    field->setSingleStep(look.step);
    field->setPrefix(look.prefix);
    field->setSuffix(look.suffix);
    field->setValue(look.start);
    // Connected after the start value is set, so that setting it does not count as an edit.
    connect(field, qOverload<double>(&DecimalField::valueChanged), this, [this] { m_UpdateTimer.start(); });
    connect(field->lineEdit(), &QLineEdit::textChanged, this, &IndentationGUI::updateOk);
    // Through this slot adopt and updateOk reach the field later.
    return m_Numbers[number] = field;
}

QWidget* IndentationGUI::createControl()
{
    // Disabled and with 0 as its only value until updateGrid gives it the range of a grid.
    m_Position.show(0, 0, false);
    m_Position.spinBox->setObjectName("sbPosition");
    auto* const group = new QGroupBox(tr("Control"));
    auto* const row = new QHBoxLayout(group);
    auto* const title = new QLabel(tr("Position"));
    title->setBuddy(m_Position.slider);
    row->addWidget(title);
    row->addWidget(m_Position.slider);
    row->addWidget(m_Position.spinBox);
    return group;
}

QWidget* IndentationGUI::createHideMenu()
{
    auto* const button = new QToolButton;
    button->setObjectName("btnHide");
    button->setText(tr("Hide ..."));
    button->setIcon(QIcon(":/module_scene/image/hide.png"));
    button->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    button->setPopupMode(QToolButton::InstantPopup);
    auto* const menu = new QMenu(button);
    // A checked entry means hidden, hence the negation. The function is captured by copy, because
    // the menu outlives this call. As setChecked does not send triggered, checking the last entry
    // below leaves its function uncalled.
    const auto addSwitch = [this, menu](const char* text, const auto& show) {
        QAction* const entry = menu->addAction(text);
        entry->setCheckable(true);
        connect(entry, &QAction::triggered, this, [show](bool hide) { show(!hide); });
        return entry;
    };
    addSwitch("Elements", [this](bool show) { m_Preview.setElementsVisible(show); });
    addSwitch("Grid", [this](bool show) { m_Preview.setPositionsVisible(show); });
    addSwitch("Rotation", [this](bool show) { m_Preview.setDirectionsVisible(show); });
    addSwitch("Planes", [this](bool show) { m_Preview.setPlanesVisible(show); });
    addSwitch("Transformation panel", [this](bool show) {
        mp_TransformationPanel->setVisible(show);
    })->setChecked(true);
    button->setMenu(menu);
    return button;
}

// The order matters: the models move first, since the sizes and the grid are taken from them, then
// the choices and numbers are set, and the mode comes last and builds the grid. The refusals
// follow after that, as updateGrid clears the label.
void IndentationGUI::adopt(const GridJob& job)
{
    const Handle fixed = findUnit(job.getStaticElement()), moving = findUnit(job.getMovingElement());
    const bool areOnTheirOwn = fixed == job.getStaticElement() && moving == job.getMovingElement();
    // The former poses belong to the job's own elements. Once a group stands in for one of them,
    // nothing is moved.
    if (areOnTheirOwn) {
        Poses former = findFormerPoses(job, fixed);
        former.merge(findFormerPoses(job, moving));
        m_IsAdopting = true;
        moveBack(former);
        m_IsAdopting = false;
    }
    // A name that is not in the list leaves the box as it was.
    m_Moving.names->setCurrentText(moving->getName());
    m_Static.names->setCurrentText(fixed->getName());

    const Grid& grid = *job.getGrid();
    const Grid::ShieldInfo& info = grid.getShieldInfo();
    // A script may give longer ones than the fields can show.
    const zeb::math::Vector4& direction = info.sphereDirection;
    // Dividing all three by the largest keeps the direction: (0, 3, 4) becomes (0, 0.75, 1). The
    // 1.0 in the list leaves shorter ones unchanged.
    const double shrink = std::max({1.0, std::abs(direction[0]), std::abs(direction[1]), std::abs(direction[2])});
    // The grid holds scene units and radians, the fields show the user's units and degrees.
    // buildGrid and getShieldInfo convert the other way, so the two directions have to be changed
    // together.
    const std::pair<Number, double> numbers[] = {
        {PointDistance, grid.getDistance() / getUserUnit()},
        {Offset, grid.getOffset() / getUserUnit()},
        {PolarStart, toDegrees(info.polarStart)},
        {PolarEnd, toDegrees(info.polarEnd)},
        {PolarStepping, toDegrees(info.radianPolarStepping)},
        {AzimuthalStart, toDegrees(info.azimuthalStart)},
        {AzimuthalEnd, toDegrees(info.azimuthalEnd)},
        {AzimuthalStepping, toDegrees(info.radianAzimuthalStepping)},
        {DirectionX, direction[0] / shrink},
        {DirectionY, direction[1] / shrink},
        {DirectionZ, direction[2] / shrink},
        {DirectionStepping, toDegrees(info.directionStepping)},
        {DirectionStart, toDegrees(info.directionSteppingStart)},
        {DirectionEnd, toDegrees(info.directionSteppingEnd)},
    };
    // Each new value starts the timer, which the build through modeChanged stops again.
    for (const auto& [number, value] : numbers)
        m_Numbers[number]->setValue(withoutNoise(value));
    // The dialog puts a full sphere around the resting element, but that of a refinement lies around the results that
    // were refined.
    const bool cannotBeSetUp = job.getStaticPose() && grid.getType() == Grid::FullSphere &&
                               isAside(grid, job.getStaticPose()->transform * zeb::math::Vector4(0, 0, 0, 1));
    // Here the distance is the one that a new dialog proposes, and the size stays as it is.
    // Otherwise the size is the radius of the grid as a share of the mean diameter, at most 100: a
    // radius of 1.5 with a mean of 3 gives 50. A mean of 0 is left out, as it cannot divide.
    if (cannotBeSetUp)
        m_Numbers[PointDistance]->setValue(roundLength(fixed->getBoundingSphereDiameter() / getUserUnit() / 10));
    else if (const double whole = getMeanDiameter(fixed, moving); whole > 0)
        m_Size.slider->setValue(int(std::lround(std::min(1.0, grid.getCombinedRadius() / whole) * 100)));
    mp_Parallel->setValue(grid.getParallel());
    const QString plane = grid.getIndentationPlaneName();
    const bool isPlaneGone = !plane.isEmpty() && m_Plane.names->findText(plane) < 0;
    // For a plane that is gone, findText gives -1, and no plane is chosen then. Another plane
    // would otherwise stay selected and be used in its place.
    if (!plane.isEmpty())
        m_Plane.names->setCurrentIndex(m_Plane.names->findText(plane));
    {
        // The signal would build the grid here and the call below would do it again. Relying on
        // the signal alone would not do either, as none comes when the mode stays the same.
        const QSignalBlocker blocker(mp_GridMode);
        mp_GridMode->setCurrentText(Grid::getTypeName(grid.getType()));
    }
    modeChanged();
    // At most one of these three is reported, the first that applies. The comparison with the new
    // grid's front is possible because buildGrid returns no grid without positions.
    if (isPlaneGone)
        refuse(tr("The indentation plane '%1' of this job is no longer in the scene.").arg(plane));
    else if (!areOnTheirOwn && m_Grid)
        refuse(tr("A model of this job is in a group by now, which takes its place here. All models stay where they "
                  "are."));
    else if (!plane.isEmpty() && m_Grid && job.hasPoses() && isAside(grid, m_Grid->getPositions().front()))
        refuse(tr("The indentation plane '%1' was moved since, and so is this grid.").arg(plane));
    // Replaces a reason set just before. Without a grid, the label tells why none could be built,
    // and that is kept.
    if (cannotBeSetUp && m_Grid)
        refuse(tr("The positions of this job lie elsewhere, as after a refinement, and cannot be set up here. This "
                  "grid lies around '%1'.")
                   .arg(fixed->getName()));
}

void IndentationGUI::fillPlanes()
{
    // Emptying and refilling the list makes its first plane the current one, so a caller who wants
    // another has to choose it afterwards. The change also starts the timer.
    m_Plane.names->clear();
    for (const Handle& plane : m_Preview.findPlanes())
        m_Plane.names->addItem(plane->getName());
}

void IndentationGUI::fillGridModes()
{
    // The mode is kept by its name if the static element still allows it. If not, findText gives
    // -1, which becomes 0, the first possible mode. As the signals are blocked, enableLayers has
    // to be called here.
    const QString chosen = mp_GridMode->currentText();
    const QSignalBlocker blocker(mp_GridMode);
    mp_GridMode->clear();
    for (const Grid::GridType type : GridBuilder::getPossibleGridTypes(m_Static.getElement()))
        mp_GridMode->addItem(Grid::getTypeName(type));
    mp_GridMode->setCurrentIndex(std::max(0, mp_GridMode->findText(chosen)));
    enableLayers();
}

void IndentationGUI::enableLayers()
{
    const Grid::GridType type = getGridType();
    // Offset and parallel planes are closed for the spheres and for no type. A disabled field
    // keeps its value, which buildGrid and getCommand still pass on.
    const bool hasLayers = type != Grid::NoType && type != Grid::FullSphere && type != Grid::HalfSphere;
    m_Numbers[Offset]->setEnabled(hasLayers);
    mp_Parallel->setEnabled(hasLayers);
}

// Builds without the delay, so m_Grid fits the fields when this returns, on which adopt relies.
void IndentationGUI::modeChanged()
{
    enableLayers();
    updateGrid();
}

void IndentationGUI::addPlane()
{
    // The new plane is recognised as the one that was not there before, so this list must be taken
    // ahead of the command.
    const auto before = m_Preview.findPlanes();
    runCommand("addindentationplane");
    fillPlanes();
    fillGridModes();
    mp_GridMode->setCurrentIndex(0);
    for (const Handle& plane : m_Preview.findPlanes()) {
        if (std::find(before.begin(), before.end(), plane) != before.end())
            continue;
        m_Plane.names->setCurrentText(plane->getName());
        if (const Handle fixed = m_Static.getElement()) {
            // Shifts the plane by the centre of the static element: with a centre at (1, 2, 3), a
            // plane at the origin comes to lie at that point.
            plane->translate(fixed->getCenter());
            noteMove(*plane);
        }
        break;
    }
    // The choice of the plane has only started the timer, and the plane has moved since it was
    // chosen. This builds at once with its final place.
    updateGrid();
}

void IndentationGUI::updateHideButtons()
{
    // The button of a choice without an element keeps its state.
    for (const Choice& choice : {m_Static, m_Moving, m_Plane})
        if (const Handle element = choice.getElement())
            choice.hide->setChecked(!element->isVisible());
}

void IndentationGUI::updateOk()
{
    // A grid alone is not enough: while a number is half typed, m_Grid is still that of the former
    // value. So the fields are asked as well.
    mp_Ok->setEnabled(m_Grid && areRead(m_Numbers) && areRead(std::array{m_Size.spinBox, mp_Parallel}));
}

Grid::GridType IndentationGUI::getGridType() const
{
    // The text in the list is the key: fillGridModes writes it with getTypeName, and this turns it
    // back.
    return Grid::findType(mp_GridMode->currentText());
}

Grid::ShieldInfo IndentationGUI::getShieldInfo() const
{
    const auto getAngle = [this](Number number) { return zeb::indentation::toRadians(get(number)); };
    // Filled by position, with the polar and azimuthal steppings ahead of their ranges, so a
    // changed order would mix up angles without any error. The fourth component of the direction
    // is 0, as it is no point, and adds nothing to the dot product in buildGrid.
    return {getAngle(PolarStepping),     getAngle(AzimuthalStepping),
            getAngle(PolarStart),        getAngle(PolarEnd),
            getAngle(AzimuthalStart),    getAngle(AzimuthalEnd),
            getAngle(DirectionStepping), getAngle(DirectionStart),
            getAngle(DirectionEnd),      {get(DirectionX), get(DirectionY), get(DirectionZ), 0}};
}

void IndentationGUI::updateGrid()
{
    // Whoever calls this builds now, and a pending timer would only build the same again.
    m_UpdateTimer.stop();
    mp_Refusal->clear();
    // The position slider may have put the moving element elsewhere, so this comes before the
    // elements are read for the new grid.
    m_Preview.restorePlaces();
    const Handle moving = m_Moving.getElement();
    m_Grid = buildGrid(m_Static.getElement(), moving);
    m_Preview.showGrid(m_Grid, m_Static.getElement(), moving);

    const std::size_t positions = m_Grid ? m_Grid->getPositions().size() : 0;
    // The slider holds an index: 50 positions give 0 to 49. Without a grid it stays at 0 and is
    // disabled.
    m_Position.show(0, std::max(0, int(positions) - 1), positions > 0);
    // Every position is tried with every rotation and every self angle: 50 positions, 9 rotations
    // and 4 self angles make 1800.
    const qulonglong attempts = m_Grid ? positions * m_Grid->getRotations().size() * m_Grid->getSelfAngles().size() : 0;
    mp_CollisionCount->setText(QLocale::system().toString(attempts));
    updateOk();
}

GridPointer IndentationGUI::buildGrid(const Handle& fixed, const Handle& moving)
{
    // A missing element gives no grid and no reason. On the other ways to null, the refusal label
    // is set.
    if (!fixed || !moving)
        return nullptr;
    const Grid::ShieldInfo info = getShieldInfo();
    // The first check that applies gives the reason, and the builder runs only when none does.
    if (fixed == moving)
        refuse(tr("Static element must be different from moving element."));
    else if (info.sphereDirection.dot(info.sphereDirection) == 0)
        refuse(tr("Invalid rotation vector"));
    else if (m_Plane.names->currentIndex() < 0 &&
             (getGridType() == Grid::HalfSphere || getGridType() == Grid::IndentationPlane))
        refuse(tr("Choose an indentation plane."));
    else if (info.directionStepping == 0)
        refuse(tr("direction stepping has to be greater then zero!"));
    else
        try {
            // The size is a percentage of the mean diameter: 50 with a mean of 3 gives a radius of
            // 1.5. Both lengths typed by the user become scene units here.
            GridPointer grid = GridBuilder::buildGrid(
                getGridType(), getMeanDiameter(fixed, moving) * m_Size.slider->value() / 100,
                get(PointDistance) * getUserUnit(), fixed->getTransformMatrix(), fixed, moving,
                get(Offset) * getUserUnit(), info, true, mp_Parallel->value(), m_Plane.names->currentText());
            // An empty grid is refused, so whoever finds m_Grid set can rely on a first position.
            if (!grid->getPositions().empty())
                return grid;
            refuse(tr("no positions available"));
        } catch (const zeb::Exception& exception) {
            // It has logged itself.
            mp_Refusal->setText(exception.getMessage());
        } catch (...) {
            // Other exceptions have not logged themselves, so it is done here. None may leave this
            // method, since it runs in slots and Qt does not support exceptions that pass through
            // its signals.
            logError("unknown error");
            mp_Refusal->setText(zeb::Exception::describeCurrent());
        }
    return nullptr;
}

void IndentationGUI::refuse(const QString& reason)
{
    warn(reason);
    mp_Refusal->setText(reason);
}

void IndentationGUI::showPosition(int position)
{
    const Handle moving = m_Moving.getElement();
    // The position is used as an index without a check. It fits because updateGrid sets m_Grid
    // first and then takes the slider's range from it.
    if (moving && m_Grid)
        m_Preview.place(*moving, m_Grid->getPositions()[position]);
}

QString IndentationGUI::getCommand() const
{
    // The numbers are written in the order given and in the units of the fields. Unlike in
    // buildGrid, nothing is converted to scene units or radians.
    const auto write = [this](std::initializer_list<Number> numbers) {
        QStringList texts;
        for (const Number number : numbers)
            texts << zeb::util::exactArgument(get(number));
        return texts.join(',');
    };
    QStringList names;
    // The names go by position: static, moving, plane. An empty one is left out, so without a
    // plane the list has two names.
    for (const Choice& choice : {m_Static, m_Moving, m_Plane})
        if (const QString name = choice.names->currentText(); !name.isEmpty())
            names << zeb::util::quoteArgument(name);
    // The order is that of the command's arguments and not that of the dialog: the polar and
    // azimuthal steppings precede their ranges. With the start values of the fields, the second
    // argument reads 1,5,5,85,95,85,95.
    const QStringList arguments = {
        "[" + names.join(',') + "]",
        write({PointDistance, PolarStepping, AzimuthalStepping, PolarStart, PolarEnd, AzimuthalStart, AzimuthalEnd}),
        "[" + write({DirectionX, DirectionY, DirectionZ}) + "]",
        QString::number(getGridType()),
        QString::number(m_Size.slider->value()),
        write({Offset}),
        QString::number(mp_Parallel->value()),
        write({DirectionStepping, DirectionStart, DirectionEnd}),
    };
    return QString(zeb::commands::indentation::StartIndentation::CommandName) + "(" + arguments.join(',') + ")";
}

/// Numbers that were typed a moment ago may make no grid.
void IndentationGUI::accept()
{
    // A running timer means that the fields are newer than m_Grid, so the grid is built before it
    // is judged.
    if (m_UpdateTimer.isActive())
        updateGrid();
    // If the last numbers make no grid, the dialog stays open, and the label shows the reason.
    if (m_Grid)
        QDialog::accept();
}

} // namespace zeb::gui::indentation
