/*
 * Puts into words what the time steps hold and asks the user before they are replaced.
 * describeSteps() gives an empty text when there is nothing worth keeping, and mayReplaceSteps()
 * takes that as leave to go on without a question.
 */
#include "module_collision/gui/steploss.h"

#include "kernel/gui/confirm.h"
#include "kernel/main/overseer.h"
#include "module_collision/handler.h"
#include "module_scene/tree/losses.h"

#include <QThread>

#include <algorithm>

using zeb::collision::CollisionGroups;
using zeb::collision::CollisionGroupsMap;
using zeb::collision::Handler;

namespace zeb::gui::collision {

namespace {

bool hasContacts(const CollisionGroups& groups)
{
    const std::shared_lock lock(groups.getLock());
    // Stops at the first step with a group, and holds the shared lock until then.
    for (unsigned long t = 0; t < groups.getCollisionTimes(); ++t)
        if (!groups.getCollisionGroupTimeT(t)->empty())
            return true;
    return false;
}

} // namespace

QString describeSteps()
{
    Handler& handler = *Handler::getInstance();
    // A script is told the same on every machine; a window does not freeze for one more step.
    if (QThread::currentThread() != zeb::main::Overseer::getApplicationThread())
        handler.waitForDetections();
    const CollisionGroupsMap models = handler.getCollisionGroups();
    if (handler.getComments().empty() &&
        std::none_of(models.begin(), models.end(), [](const auto& model) { return hasContacts(*model.second); }))
        return {};
    // Counts the steps without contacts too: one contact in 54 steps gives "54 time steps".
    return zeb::scene::describeCount(handler.getNumberOfTimeSteps(), QObject::tr("one time step"),
                                     QObject::tr("%1 time steps"));
}

bool mayReplaceSteps(const QString& title, const QString& whatGoesWithThem)
{
    QStringList losses{describeSteps(), whatGoesWithThem};
    // Empty parts go first, so that the list names real losses only and an empty list means that
    // nobody is asked.
    losses.removeAll(QString());
    return losses.isEmpty() ||
           confirm(
               nullptr, title,
               QObject::tr("This will be lost, because other contacts take its place:\n%1.\n\nDo you want to go on?")
                   .arg(zeb::scene::joinTexts(losses)));
}

} // namespace zeb::gui::collision
