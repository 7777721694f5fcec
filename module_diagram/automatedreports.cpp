/*
 * Answers the event of a calculated path with a report command, unless the user's setting is off
 * or the path has no steps. Both path events lead to the same handler.
 */
#include "module_diagram/automatedreports.h"

#include "kernel/log/logger.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/running/eventanswer.h"
#include "module_diagram/commands/createreport.h"
#include "module_trajectory/trajectoryevents.h"

using namespace zeb::main;

namespace zeb::diagram {

AutomatedReports::AutomatedReports()
{
    listen(this, zeb::events::PATH_AVAILABLE, &AutomatedReports::newTrajectoryPath);
    listen(this, zeb::events::ADVANCEDPATH_AVAILABLE, &AutomatedReports::newTrajectoryPath);
}

AutomatedReports::~AutomatedReports()
{
    EventManager::unregisterAllEventFunctionsOf(this);
}

// Both events must be a PathEvent, as the cast is not checked. The setting is read for each event,
// so a change counts from the next path on.
void AutomatedReports::newTrajectoryPath(const Event* event)
{
    // A path that could not start has no steps.
    if (!AreOn.read() || static_cast<const zeb::events::trajectory::PathEvent*>(event)->m_MatrixMapList->empty())
        return;
    zeb::log::Logger::log(4000, "Starting automated report generation");
    answerEvent(event, zeb::commands::diagram::createUnaskedReport());
}

} // namespace zeb::diagram
