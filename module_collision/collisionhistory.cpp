/*
 * Keeps the collision groups in savepoints and brings them back from there. Writing goes through
 * the collector registered with the HistoryHandler; restoring is driven by three events, which add
 * what would be lost to the question, load the archive and complete the step in view. The handlers
 * of these events all ask isRestoredBy() first, so they do nothing where the savepoint has no
 * contacts or the restore leaves this type out.
 */
#include "module_collision/collisionhistory.h"

#include "kernel/io/ztarfile.h"
#include "kernel/log/warn.h"
#include "kernel/main/event/listen.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/gui/steploss.h"
#include "module_collision/handler.h"
#include "module_history/historyevents.h"
#include "module_history/historyhandler.h"
#include "module_scene/tree/scene.h"

#include <QBuffer>
#include <QSet>

using zeb::history::HistoryHandler;
using zeb::history::Savepoint;
using zeb::io::ZTarFile;
using zeb::log::warn;

namespace zeb::collision {

CollisionHistory::CollisionHistory(Handler& handler)
    : m_Handler(handler)
{
    // The collector and the three listeners hold a pointer to this object, so the destructor has
    // to take back both kinds of registration.
    HistoryHandler::getInstance()->registerType(
        Type, new HistoryHandler::CollectFunction([this](Savepoint* savepoint) { write(savepoint); }),
        QObject::tr("Collisions"), QIcon(":/module_collision/image/docollision.png"));
    zeb::main::listen(this, events::SAVEPOINT_RESTORING, &CollisionHistory::nameLosses);
    zeb::main::listen(this, events::SAVEPOINT_RESTORE, &CollisionHistory::restore);
    zeb::main::listen(this, events::SAVEPOINT_RESTORED, &CollisionHistory::restored);
}

CollisionHistory::~CollisionHistory()
{
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
    HistoryHandler::getInstance()->unregisterType(Type);
}

void CollisionHistory::write(Savepoint* savepoint)
{
    // Without groups the savepoint gets no entry, and isRestoredBy() takes empty data as nothing
    // to restore.
    if (m_Handler.getCollisionGroups().empty())
        return;
    QBuffer buffer;
    ZTarFile archive(&buffer);
    // The order counts: the archive must be closed before the buffer is read, and a failure in any
    // of the three steps stores nothing.
    if (archive.open(QIODevice::ReadWrite) && m_Handler.save(&archive) && archive.close())
        savepoint->addData(Type, buffer.data());
    else
        warn(QObject::tr("The collisions could not be stored in the savepoint"));
}

bool CollisionHistory::isRestoredBy(const zeb::main::Event* event)
{
    const auto* const types = static_cast<const QSet<QString>*>(event->getData());
    const auto* const savepoint = static_cast<const Savepoint*>(event->getSender());
    // A null set of types stands for a restore of all types.
    return (!types || types->contains(Type)) && !savepoint->getData(Type).isEmpty();
}

void CollisionHistory::nameLosses(const zeb::main::Event* event)
{
    if (isRestoredBy(event))
        static_cast<const events::SavepointQuestion*>(event)->addLoss(gui::collision::describeSteps());
}

void CollisionHistory::restored(const zeb::main::Event* event)
{
    if (isRestoredBy(event))
        m_Handler.completeStepInView();
}

void CollisionHistory::restore(const zeb::main::Event* event)
{
    if (!isRestoredBy(event))
        return;
    const auto* const savepoint = static_cast<const Savepoint*>(event->getSender());
    QByteArray data = savepoint->getData(Type);
    if (!commands::collision::prepareToChangeSteps())
        return;
    // The buffer works on the local array and the archive on the buffer, so they are declared in
    // this order and die in reverse.
    QBuffer buffer(&data);
    ZTarFile archive(&buffer);
    if (!archive.open(QIODevice::ReadOnly))
        return warn(QObject::tr("The collisions of the savepoint are damaged"));
    m_Handler.load(&archive, savepoint->getNewNames());
    scene::_GlobalScene()->setChanged(true);
    scene::_GlobalScene()->triggerUpdate();
}

} // namespace zeb::collision
