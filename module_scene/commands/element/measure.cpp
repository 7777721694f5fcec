/*
 * Scales the scene so that one unit of its files has a given length in millimetres. That number is
 * either typed directly or worked out by dividing a typed true length by the distance between two
 * points; execute() chooses the way by the selected parameter set, and both ways end in
 * setMeasuring(). In the other direction, point selection events and the opening of the form lead
 * to offerPresentValues(), which writes the present state into the form's default texts and
 * switches the toolbar button.
 */
#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/gui/elementpanels.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"

#include <optional>

using namespace zeb::main;
using namespace zeb::scene;
using zeb::log::logError;
using zeb::log::warn;
using zeb::math::Vector3;
using zeb::util::exactArgument;

namespace zeb::commands::scene {

namespace {

constexpr char Name[] = "measure";

CommandGUIDescriptor* createEntry(CommandGUIDescriptor::GUIFLAG flag, int position)
{
    return new CommandGUIDescriptor(flag, QObject::tr("Scene"), position, Name, QObject::tr("Measure"),
                                    new QIcon(":/module_scene/image/measure.png"));
}

/// Exact, or the length of a short line far from the origin would be rounded away.
QString toText(const Vector3& point)
{
    return QString("[%1,%2,%3]").arg(exactArgument(point[0]), exactArgument(point[1]), exactArgument(point[2]));
}

/// All lengths and areas that the user has seen up to now change with it.
void setMeasuring(double measuring)
{
    // Compares the formatted texts and not the numbers, so a change too small to show in the
    // output gives no message.
    const QString before = zeb::gui::formatLength(1);
    _GlobalScene()->setMeasuring(measuring);
    if (const QString now = zeb::gui::formatLength(1); now != before)
        Overseer::getOutputConsole()->appendText(
            QObject::tr("One unit of the files is now %1 long, and not %2. All lengths and areas change with it.")
                .arg(now, before));
}

} // namespace

/// Sets how many millimetres a unit of the scene stands for: outright, or from the real length of the
/// line between two points. While two points are selected, the form offers them.
class Measure : public Command
{
public:
    Measure();
    // The constructor registers this object for three events, which must not reach it once it is
    // gone.
    ~Measure() override { EventManager::unregisterAllEventFunctionsOf(this); }

    QWidget* getGUIWindow(CommandGUIDescriptor* entry) override;
    void execute() override;

private:
    // In both sets parameter 0 is the number, so execute() can read it before it tells the sets
    // apart.
    enum SetID { ByValue = 0, ByLine = 1 };

    void selectedPointsChanged(const Event*);
    void offerPresentValues();
    void measureByLine(double length) const;
    /// Point 1 or 2; tells the user when there is none.
    std::optional<Vector3> readPoint(int number) const;

    // Null until the constructor has made the button. It also serves as the target that brings
    // calls to the application thread.
    QAction* mp_ToolbarAction = nullptr;
    AbstractParameter* const mp_Measure =
        new Parameter<double>(QObject::tr("measure"), QObject::tr("The length in mm of one unit of the files"));
    AbstractParameter* const mp_Length = new Parameter<double>(
        QObject::tr("unit length"), QObject::tr("The true length in mm of the line between the two points"));
    AbstractParameter* const mp_Point1 =
        new Parameter<std::vector<double>>(QObject::tr("point 1"), QObject::tr("first point"));
    AbstractParameter* const mp_Point2 =
        new Parameter<std::vector<double>>(QObject::tr("point 2"), QObject::tr("second point"));
};

Measure::Measure()
    : Command(new CommandDescriptor(QObject::tr("Sets the measure of the scene"), Name),
              createEntry(CommandGUIDescriptor::MENU, 100))
{
    m_ExecutionMode = Application;
    // At this point front() is the menu entry given to the base class; the toolbar button is added
    // further down.
    getCommandGUIDescriptors().front()->setShortcut(QKeySequence(Qt::Key_M));

    ParameterSet byValue(ByValue, QString());
    byValue.addParameter(mp_Measure);
    ParameterSet byLine(ByLine, QString());
    // The order counts: the length is read at index 0, and readPoint() takes its number 1 or 2 as
    // the index of the point.
    byLine.addParameter(mp_Length);
    byLine.addParameter(mp_Point1);
    byLine.addParameter(mp_Point2);
    getParameterSets() = {byValue, byLine};

    CommandGUIDescriptor* const button = createEntry(CommandGUIDescriptor::TOOLBAR, 40);
    // The button can be pressed only while two points are selected, so it shows the form for the
    // line alone.
    button->useOnly({byLine});
    getCommandGUIDescriptors().push_back(button);
    mp_ToolbarAction = button->getQAction();
    mp_ToolbarAction->setEnabled(false);
    // Comes after mp_ToolbarAction is set, because the handler posts its work to that action.
    for (const unsigned long event : {events::POINTS_SELECTED, events::POINTS_DESELECTED, events::POINTS_REPLACED})
        listen(this, event, &Measure::selectedPointsChanged);
}

QWidget* Measure::getGUIWindow(CommandGUIDescriptor* entry)
{
    // The points may have moved with their models since they were picked.
    offerPresentValues();
    return Command::getGUIWindow(entry);
}

// From another thread the call is queued, so offerPresentValues() sees the selection as it is when
// the call runs, not as it was when the event was fired.
void Measure::selectedPointsChanged(const Event*)
{
    // Forms read the default texts on the application thread, so they are written there.
    QMetaObject::invokeMethod(mp_ToolbarAction, [this] { offerPresentValues(); });
}

// With any number of points other than two, the texts for the line are emptied and the button is
// greyed, so that no old points are left in the form.
void Measure::offerPresentValues()
{
    const double measuring = _GlobalScene()->getMeasuring();
    const Scene::PointList points = _GlobalScene()->getSelectedPoints();
    const bool isLine = points.size() == 2;
    const double length = isLine ? (points.back()->getPoint() - points.front()->getPoint()).length() : 0;
    mp_Measure->setDefaultParameterForDefaultGUI(exactArgument(measuring));
    // The distance is in scene units and is offered in millimetres. Points [0,0,0] and [3,4,0] are
    // 5 apart; with a measure of 2 the form offers 10, and accepting that gives 10 / 5 = 2 again.
    mp_Length->setDefaultParameterForDefaultGUI(isLine ? QString::number(length * measuring, 'g', 10) : QString());
    mp_Point1->setDefaultParameterForDefaultGUI(isLine ? toText(points.front()->getPoint()) : QString());
    mp_Point2->setDefaultParameterForDefaultGUI(isLine ? toText(points.back()->getPoint()) : QString());
    mp_ToolbarAction->setEnabled(isLine);
}

void Measure::execute()
{
    // The checks build on each other: the set must be known before its first parameter is read.
    // Zero is tested here for the direct value only; for a line it is the quotient that counts,
    // and measureByLine() tests that.
    double value = 0;
    if (getSelectedID() != ByValue && getSelectedID() != ByLine)
        warn("Invalid parameterset specified!");
    else if (!readParameter(mp_SelectedParameterSet, 0, value))
        warn("Parameter failure");
    else if (getSelectedID() == ByLine)
        measureByLine(value);
    else if (Vector3::clean(value) == 0)
        warn("Measure value cannot be 0 - ignoring.");
    else
        setMeasuring(value);
}

void Measure::measureByLine(double length) const
{
    const std::optional<Vector3> from = readPoint(1);
    // The second point is read only if the first one is there, so a bad first point gives one
    // message and not two.
    const std::optional<Vector3> to = from ? readPoint(2) : std::nullopt;
    if (!to)
        return;
    // A true length of 50 between points 20 apart gives 2.5 mm per unit. Points that coincide give
    // infinity, or NaN if the length is 0 too, and isfinite() stops both before they reach the
    // scene.
    const double measuring = length / (*to - *from).length();
    if (!std::isfinite(measuring))
        warn("The points are too close to each other to measure - ignoring.");
    else if (Vector3::clean(measuring) == 0)
        warn("Measure results to 0 - ignoring.");
    else
        setMeasuring(measuring);
}

std::optional<Vector3> Measure::readPoint(int number) const
{
    std::vector<double> values;
    if (!readParameter(mp_SelectedParameterSet, number, values)) {
        warn("Parameter failure");
        return std::nullopt;
    }
    // The parameter is a list of any length, and the indices below need exactly three values.
    if (values.size() != 3) {
        logError(QString("Invalid size (%1) of vector %2 found").arg(values.size()).arg(number));
        return std::nullopt;
    }
    return Vector3(values[0], values[1], values[2]);
}

namespace {

const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<Measure>();

} // namespace

} // namespace zeb::commands::scene
