/*
 * Holds the checks that commands on time steps run before their work, and a helper for their menu
 * entries. The checks that answer with a bool print their refusal themselves, so a caller just
 * returns, whereas findFaultOfRange() leaves the printing to its caller.
 */
#include "module_collision/commands/stepcommand.h"

#include "kernel/main/command/refuse.h"
#include "module_collision/handler.h"
#include "module_scene/tree/sceneevents.h"

using namespace zeb::main;
using zeb::collision::Handler;

namespace zeb::commands::collision {

void prepareToReadSteps()
{
    Handler::getInstance()->waitForDetections();
}

bool prepareToChangeSteps()
{
    // The lock is queried after the wait, so that the answer is not outdated by the time spent
    // waiting.
    prepareToReadSteps();
    if (!Handler::getInstance()->isLocked())
        return true;
    refuse(QObject::tr("The timesteps cannot be changed while a calculation is running"));
    return false;
}

bool requireModels()
{
    if (!Handler::getInstance()->getCollisionGroups().empty())
        return true;
    refuse("no scene elements");
    return false;
}

QString findFaultOfRange(double from, double to)
{
    if (from < 0)
        return "\"from\" value can not be less then 0";
    if (from > to)
        return "\"from\" value can not be larger than \"to\" value";
    // The tests above leave only the upper bound open: with 5 steps, 0 to 4 passes and 0 to 5 does
    // not.
    if (to >= double(Handler::getInstance()->getNumberOfTimeSteps()))
        return " \"to\" value is larger then timesteps available";
    return {};
}

StepCommand::StepCommand(CommandDescriptor* descriptor, CommandGUIDescriptor* entry)
    : Command(descriptor, entry)
    , m_Greying(*this, zeb::events::SCENE_STRUCTURE_LOCKED, zeb::events::SCENE_STRUCTURE_UNLOCKED)
{
}

CommandGUIDescriptor* createEntry(CommandGUIDescriptor::GUIFLAG flag, const QString& group, int position,
                                  const QString& commandName, const QString& text, const char* icon)
{
    // The leading colon points into the Qt resources: "showcollisiongui" gives
    // :/module_collision/image/showcollisiongui.png.
    return new CommandGUIDescriptor(flag, group, position, commandName, text,
                                    new QIcon(QString(":/module_collision/image/%1.png").arg(icon)));
}

} // namespace zeb::commands::collision
