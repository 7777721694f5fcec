/*
 * Reads trajectory points from a text file into the simple result and, if asked to, computes the
 * contacts at each point. mayStart() puts the question about replacing the present path before the
 * run; execute() then takes the run guard, loads the points and passes the same guard on to the
 * contact search. Loading changes the results only after the whole file has been read. The search
 * works on a snapshot of them and finally moves the model to the last step that it tested.
 */
#include "kernel/gui/zprogressdialog.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/running/startbyhand.h"
#include "module_collision/detection/collisionhandler.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_collision/handler.h"
#include "module_scene/tree/scene.h"
#include "module_trajectory/commands/pointfilecommand.h"
#include "module_trajectory/elements/poses.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/gui/pathloss.h"
#include "module_trajectory/io/pointfiles.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/runguard.h"
#include "module_trajectory/search/movetest.h"
#include "module_trajectory/search/stepgeometry.h"
#include "module_trajectory/trajectoryevents.h"
#include "module_trajectory/trajectoryhandler.h"

#include <QFileInfo>

using namespace zeb::main;
using namespace zeb::trajectory;
using zeb::collision::Handler;
using zeb::log::warn;

namespace zeb::commands::trajectory {

namespace {

/// Replaces the simple result by the points of a text file, and can find the contacts at each of them.
class ImportPoints : public PointFileCommand, public StartQuestion
{
public:
    ImportPoints()
        : PointFileCommand("importpoints", QObject::tr("Imports calculated collision points"),
                           QObject::tr("Import calculated points"), "importcollisionpoints", QFileDialog::AcceptOpen)
    {
        m_ExecutionMode = Own;
        m_Abortable = true;
        addSetWithFile(QObject::tr("Single file format"), QObject::tr("The name of the file with the points to load"))
            .addParameter(new Parameter<bool>("calculate collision",
                                              QObject::tr("If enabled (1=true, 0=false) collision information will be "
                                                          "calculated for every collisionpoint")));
    }

    bool mayStart(const QString& arguments) override
    {
        // The run says so, and leaves everything as it is. A form tells no arguments.
        const std::vector<QString> texts = zeb::util::ParameterStringAnalyzer::findParameters(arguments);
        // Only the first argument, the file name, matters here. With no arguments isMissing stays
        // false, so in simple mode the question is asked.
        const bool isMissing =
            !texts.empty() && !QFileInfo(zeb::util::ParameterStringAnalyzer::unquote(texts.front())).isReadable();
        // Nothing would be replaced in these cases, because loadAscii() refuses an unreadable file
        // and a mode other than SIMPLE. The user is spared a question without consequences.
        if (isMissing || TrajectoryHandler::getInstance()->getSelectedMode() != TrajectoryHandler::SIMPLE)
            return true;
        return zeb::gui::trajectory::mayReplacePath(QObject::tr("Import calculated points"));
    }

    void execute() override
    {
        QString file;
        bool calculates = false;
        if (getSelectedID() != 0)
            return warn("Invalid ParameterSet selected");
        if (!readParameters(getSelectedParameterSet(), file, calculates))
            return refuse(4000, "Parameter failure");
        if (!isTextFile(file))
            return;
        RunGuard guard(*this);
        // The order matters: without the guard nothing is loaded, and without loaded points there
        // is no search for contacts.
        if (guard && loadAscii(file) && calculates)
            recalcCollision(guard);
    }

private:
    /// Changes nothing when it fails.
    bool loadAscii(const QString& name)
    {
        QFile file(name);
        const auto mode = TrajectoryHandler::getInstance()->getSelectedMode();
        if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
            refuseWithWarning(QString("Couldn't open file '%1' for reading").arg(name));
        else if (mode == TrajectoryHandler::SIMPLE)
            return loadAsciiSimple(file);
        else if (mode == TrajectoryHandler::ADVANCED)
            refuseWithWarning("Import of advanced trajectory points is not supported.");
        else
            refuseWithWarning("Unknown trajectroy mode selected!");
        return false;
    }

    bool loadAsciiSimple(QFile& file)
    {
        updateProcessed(-1);
        std::optional<PointFile> read = readPointFile(file);
        // The error state is looked at after reading, so that points from a file that broke off
        // midway are not taken for the whole.
        if (!read || file.error() != QFile::NoError) {
            refuseWithWarning(QObject::tr("No points were imported from %1").arg(file.fileName()));
            return false;
        }
        // Logged before the points are moved into the result below, while the list still has its
        // size.
        zeb::log::Logger::log(3000, "Imported %d simple points.", int(read->points.size()));
        // The contacts belong to the steps of the former path, so they go before new points come
        // in. All that can refuse the file lies above this line.
        Handler::getInstance()->deleteAllTimesteps();
        TrajectoryInfo& result = *TrajectoryHandler::getInstance()->getTrajectoryInfo();
        // If the file names no usable element, the result keeps the one that it had, and the
        // points then apply to that one. The message further down therefore asks the result for
        // its element, not the file.
        if (const ElementHandle mover = findMover(read->mover))
            result.setSceneElement(mover.get());
        result.setPoints(std::move(read->points));
        zeb::scene::_GlobalScene()->setChanged(true);
        if (const ElementHandle mover = result.getSceneElement(); mover && result.getNumberOfSteps() > 0)
            Overseer::getOutputConsole()->appendText(
                QObject::tr("'%1' moves along the imported points").arg(mover->getName()));
        return true;
    }

    /// The element that the file names. Null, with a warning, when it cannot move along the points by itself.
    static ElementHandle findMover(const QString& name)
    {
        using zeb::scene::trajectory::SceneTrajectoryGroup;
        // A file without a name is no fault, so this ends without a warning.
        if (name.isEmpty())
            return {};
        const ElementHandle element = zeb::scene::_GlobalScene()->getSceneElement(name);
        // The element must exist, be a model or a group, and have no trajectory group above it.
        // The warning below tells a missing element from an unsuitable one.
        if (element && zeb::scene::trajectory::isModelOrGroup(*element) &&
            !element->findFirstParentOfType(SceneTrajectoryGroup::TypeName))
            return element;
        warn(QObject::tr(element ? "The points are those of '%1', which cannot move by itself"
                                 : "The points are those of '%1', which is not in the scene")
                 .arg(name));
        return {};
    }

    void recalcCollision(RunGuard& guard)
    {
        // The steps and the element come from one snapshot, so the loop has a fixed list to go
        // through.
        const auto result = TrajectoryHandler::getInstance()->getTrajectoryInfo()->getSnapshot();
        GroupBindingMap byModel, byUnit;
        TrajectoryHandler::getPreCollisionInformation(byModel, byUnit);
        // The imported points are already in place and stay; only the search for contacts ends
        // here.
        if (!byUnit.count(result.element))
            return warn("No scene element selected to use for trajectory");
        updateText(QObject::tr("Recalulating collision informations"));
        guard.lockScene();
        zeb::util::ZProgressDialog dialog(QObject::tr("Generating collision informations"), true);
        // The loop checks isAborted() before each step, so a cancel lets the step under way finish
        // and keeps the contacts found up to then.
        QObject::connect(&dialog, &zeb::util::ZProgressDialog::canceled, [this] { abort(); });

        const zeb::collision::CollisionGroupsMap groups = Handler::getInstance()->getCollisionGroups();
        zeb::collision::CollisionHandler* const algorithm =
            zeb::collision::CollisionTypes::getInstance()->getChoosenHandler();
        zeb::scene::Poses last;
        unsigned long next = 0;
        // After the loop next is the number of steps tested: 0 without an algorithm or with an
        // early abort, the full count after a complete run.
        for (; algorithm && next < result.steps.size() && !isAborted(); ++next) {
            // Counts the steps already done: at index 50 of 200 it gives 25, and at the last
            // index, 199, it gives 99.
            const int percent = int(100 * next / result.steps.size());
            updateProcessed(percent);
            dialog.setValue(percent);
            const Matrix4 transform = getNextStep(result.element->getTransformMatrix(), result.steps[next]);
            algorithm->calculateCollision(result.element, byModel, byUnit, groups,
                                          createMatrixMapForCollision(result.element, transform, byUnit));
            // Overwritten at each step, so only the poses of the last tested one are left for the
            // move after the loop. It stays empty if no step was tested.
            last = zeb::scene::trajectory::getPosesAt(*result.element, transform);
        }
        // As after a path that was calculated here, the model stands where the contacts in view are.
        zeb::scene::moveToPoses(last, true);
        Handler::getInstance()->syncTimeT();
        // Told as a look at that step, so that nobody takes its place for the user's choice.
        if (const unsigned long shown = next - 1; next > 0)
            fire(zeb::events::POSITION_CHANGED, &shown, TrajectoryHandler::getInstance()->getTrajectoryInfo());
    }
};

const bool isRegistered = ModuleTrajectory::ModuleTrajectoryFactory::registerCommand<ImportPoints>();

} // namespace

} // namespace zeb::commands::trajectory
