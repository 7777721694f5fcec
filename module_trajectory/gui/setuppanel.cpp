/*
 * Connects the controls that both kinds of setup share to the result of the panel's mode. Events
 * reach updateGUI() through the refresher, which shows the position, the synchronization and
 * lambda. In the other direction a chosen position goes to the macro recorder and the result, and
 * typed text goes to the result's lambda as soon as it can be read as a number. m_ShownLambda
 * links the two directions, so that a refresh does not rewrite what the user is typing.
 */
#include "module_trajectory/gui/setuppanel.h"

#include "kernel/events/globalevents.h"
#include "kernel/gui/qborderlayout.h"
#include "kernel/gui/typednumber.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/undoredomanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/macrorecorder.h"
#include "module_collision/collisionevents.h"
#include "module_history/historyevents.h"
#include "module_project/projectevents.h"
#include "module_scene/tree/measuresystem.h"
#include "module_scene/tree/sceneevents.h"
#include "module_trajectory/commands/tools/commandtext.h"
#include "module_trajectory/gui/pathlist.h"
#include "module_trajectory/trajectoryevents.h"

#include <QCheckBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

using zeb::main::Overseer;
using zeb::trajectory::TrajectoryHandler;
using zeb::util::MeasureSystem;

namespace zeb::gui::trajectory {

SetupPanel::SetupPanel(Mode mode, PathList* list)
    : mp_Layout(new QBorderLayout(this, 4, 4))
    , mp_StartButton(new QPushButton("Start"))
    , m_Refresher([this] { updateGUI(); })
    , m_Mode(mode)
    , mp_Unit(new QLabel)
    , mp_Lambda(new QLineEdit)
    , mp_SyncWithCollision(new QCheckBox)
    , m_Position("position", [this](int position) { choosePosition(position); })
{
    mp_Layout->addWidget(list, QBorderLayout::Center);
    mp_Layout->addWidget(createControls(), QBorderLayout::South);
    connect(mp_Lambda, &QLineEdit::textChanged, this, &SetupPanel::lambdaChanged);
    connect(mp_StartButton, &QPushButton::clicked, this, &SetupPanel::startPressed);
    // clicked() is not emitted by setChecked(), so a refresh does not run the command again. The
    // bool is written as a number, as in "synchronizesteps(1)".
    connect(mp_SyncWithCollision, &QCheckBox::clicked,
            [](bool on) { Overseer::executeNativeCommand(QString("synchronizesteps(%1)").arg(on)); });

    // Both results announce the end of a calculation, and a project may bring a lambda without steps.
    using namespace zeb::events;
    m_Refresher.follow({mode == TrajectoryHandler::SIMPLE ? POSITION_CHANGED : ADVANCEDPOSITION_CHANGED, POINTS_CHANGED,
                        ADVANCEDPOINTS_CHANGED, PATH_CALCULATION_STARTED, SYNC_CHANGED, COLLISION_TIMET_CHANGED,
                        PROJECT_LOADED, SCENE_STRUCTURE_LOCKED, SCENE_STRUCTURE_UNLOCKED, SETTINGS_CHANGED,
                        SCENE_ELEMENT_TRANSFORM_FINISHED, SCENE_ELEMENT_MULTIPLE_TRANSFORM_FINISH, UNDO_OR_REDO_DONE,
                        SAVEPOINT_RESTORED});
    // Calling updateGUI() directly from this constructor would run the version of this class,
    // since the derived part does not exist yet.
    m_Refresher.request();
}

QWidget* SetupPanel::createControls()
{
    showDecimalPoint(mp_Lambda);
    mp_Lambda->setToolTip(tr("How far the model moves from one step to the next"));
    auto* const name = new QLabel(tr("&Length of a step"));
    name->setBuddy(mp_Lambda);
    mp_Lambda->setObjectName("lambda");
    mp_SyncWithCollision->setToolTip(tr("synchronize with collision timesteps if changes"));
    m_Position.slider->setToolTip(tr("Step of the calculated path"));
    m_Position.spinBox->setToolTip(m_Position.slider->toolTip());

    auto* const controls = new QWidget;
    auto* const rows = new QVBoxLayout(controls);
    rows->setContentsMargins(0, 0, 0, 0);
    const auto addRow = [rows](std::initializer_list<QWidget*> widgets) {
        auto* const row = new QHBoxLayout;
        rows->addLayout(row);
        for (QWidget* const widget : widgets)
            row->addWidget(widget);
    };
    addRow({name, mp_Lambda, mp_Unit, mp_StartButton});
    addRow({mp_SyncWithCollision, m_Position.slider, m_Position.spinBox});
    return controls;
}

zeb::trajectory::TrajectoryResult& SetupPanel::getResult() const
{
    return *TrajectoryHandler::getInstance()->getResult(m_Mode);
}

void SetupPanel::choosePosition(unsigned long position)
{
    // The number from the previous choice, 0 at first, goes back to the recorder, and the new one
    // is kept for the next choice.
    m_MacroLine = Overseer::getCommandProcessor()->getMacroRecorder()->addInPlaceOf(
        m_MacroLine, zeb::commands::trajectory::writeShowPathStep(m_Mode, position));
    getResult().showPosition(position);
}

bool SetupPanel::isCalculating()
{
    return TrajectoryHandler::getInstance()->isTrajectoryCalculationInProgress() ||
           zeb::scene::_GlobalScene()->isStructureLocked();
}

void SetupPanel::updateGUI()
{
    mp_SyncWithCollision->setChecked(TrajectoryHandler::getInstance()->isSyncWithCollisionEnabled());
    const std::size_t count = getResult().getNumberOfSteps();
    const unsigned long position = getResult().getPosition();
    // True whenever nothing is running, even without a result, which shows as a count of 0.
    const bool isCalculated = !isCalculating();
    // A position outside the result falls back to 0: of 10 steps, 9 is shown as it is, and 10
    // becomes 0.
    m_Position.showStep(position < count ? position : 0, count, isCalculated && getResult().haveModelsLeft(),
                        isCalculated);
    showLambda();
}

void SetupPanel::showLambda()
{
    const MeasureSystem& system = *MeasureSystem::getInstance();
    const double lambda = getResult().getLambda();
    // Rewriting an unchanged length would disturb the typing, for example by turning "0.50" into
    // "0.5". A new unit needs new text even if lambda is the same.
    if (lambda == m_ShownLambda && mp_Unit->text() == system.getMeasureExtension())
        return;
    m_ShownLambda = lambda;
    mp_Unit->setText(system.getMeasureExtension());
    // Otherwise lambdaChanged() would read the text back. It has six significant digits, so
    // 1.2345678 would return as 1.23457 and mark the project as changed.
    const QSignalBlocker blocker(mp_Lambda);
    mp_Lambda->setText(QString::number(system.measure(lambda)));
}

void SetupPanel::lambdaChanged(const QString& text)
{
    const std::optional<double> length = readTypedNumber(text);
    // Text that is no number leaves the last lambda in the result, and readLambda() refuses it at
    // the start.
    if (!length)
        return;
    // Noted before the result gets it, so that a refresh finds this length already shown and keeps
    // the text.
    m_ShownLambda = MeasureSystem::getInstance()->unmeasure(*length);
    // Going from "1" to "1.0" changes no length and must not mark the project as changed.
    if (m_ShownLambda == getResult().getLambda())
        return;
    getResult().setLambda(m_ShownLambda);
    // The project stores it.
    zeb::scene::_GlobalScene()->setChanged(true);
}

std::optional<double> SetupPanel::readLambda() const
{
    // An empty optional is not greater than 0, so unreadable text fails here just as 0 and
    // negative numbers do. The result's lambda is returned because lambdaChanged() has already
    // stored it there, converted from the user's unit.
    if (readTypedNumber(mp_Lambda->text()) > 0)
        return getResult().getLambda();
    zeb::log::warn("Lambda too small!");
    return std::nullopt;
}

} // namespace zeb::gui::trajectory
