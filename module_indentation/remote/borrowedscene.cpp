/*
 * Empties the global scene for the life of the object, and afterwards empties it again and
 * restores the project settings and the measuring. The elements that were in the scene before are
 * not brought back.
 */
#include "module_indentation/remote/borrowedscene.h"

#include "kernel/events/globalevents.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "module_project/commands/clearscene.h"
#include "module_project/unsavedchanges.h"
#include "module_scene/tree/scene.h"

using zeb::main::Overseer;
using zeb::project::ProjectSettings;
using zeb::scene::_GlobalScene;

namespace zeb::indentation {

namespace {

void clearScene()
{
    Overseer::getCommandProcessor()->processCommand(new commands::project::ClearScene(false),
                                                    zeb::main::Command::Inline);
}

} // namespace

// Both values are read by the initializers, before the body clears the scene.
BorrowedScene::BorrowedScene()
    : m_Settings(ProjectSettings::getInstance()->getValues())
    , m_Measuring(_GlobalScene()->isClean() ? _GlobalScene()->getMeasuring() : 1)
{
    clearScene();
}

BorrowedScene::~BorrowedScene()
{
    clearScene();
    ProjectSettings::getInstance()->restore(m_Settings);
    // 1 also stands for a scene that was not clean, whose measuring is not carried over.
    if (m_Measuring != 1)
        _GlobalScene()->setMeasuring(m_Measuring);
    // Comes after clearing and restoring, so that it covers the changes made by both.
    zeb::project::forgetChanges();
    zeb::main::fire(zeb::events::SETTINGS_CHANGED);
}

} // namespace zeb::indentation
