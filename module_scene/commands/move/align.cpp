/*
 * Offers three commands that turn the active view to face the x-y, x-z or y-z plane. Each small
 * class hands its name, text, toolbar position and a fixed rotation to the shared base, whose aim
 * sets that rotation on the panel it is given.
 */
#include "kernel/math/quaternion.h"
#include "module_scene/commands/viewcommand.h"
#include "module_scene/modulescene.h"
#include "module_scene/view/scenepanel.h"

using namespace zeb::main;
using Quaternion = zeb::math::Quaternion<double>;

namespace zeb::commands::scene {

/// Has the active view look straight at a plane of the coordinate system; its shift and zoom stay.
class Align : public ViewCommand
{
protected:
    // The name also selects the icon: "alignxy" needs an image alignxy.png in the resources.
    Align(const QString& name, const QString& text, int position, const Quaternion& rotation)
        : ViewCommand(new CommandDescriptor(text, name),
                      new CommandGUIDescriptor(CommandGUIDescriptor::TOOLBAR, QObject::tr("Scene"), position, name,
                                               text, new QIcon(":/module_scene/image/" + name + ".png")))
        , m_Rotation(rotation)
    {
        m_ExecutionMode = Own;
    }

    void aim(zeb::gui::ScenePanel& panel) override { panel.setRotation(m_Rotation); }

private:
    const Quaternion m_Rotation;
};

class AlignXY : public Align
{
public:
    // The components are x, y, z, w, so this is the rotation by nothing.
    AlignXY()
        : Align("alignxy", QObject::tr("View x-y-plane"), 10, {0, 0, 0, 1})
    {
    }
};

class AlignXZ : public Align
{
public:
    // A quaternion holds the half angle: sine and cosine of 45° make a quarter turn, here about x.
    AlignXZ()
        : Align("alignxz", QObject::tr("View x-z-plane"), 20, {std::sin(M_PI_4), 0, 0, std::cos(M_PI_4)})
    {
    }
};

class AlignYZ : public Align
{
public:
    // A quarter turn about y, in the negative sense because of the minus.
    AlignYZ()
        : Align("alignyz", QObject::tr("View y-z-plane"), 30, {0, -std::sin(M_PI_4), 0, std::cos(M_PI_4)})
    {
    }
};

namespace {

using Factory = zeb::scene::ModuleScene::ModuleSceneFactory;
const bool isRegistered =
    Factory::registerCommand<AlignXY>() && Factory::registerCommand<AlignXZ>() && Factory::registerCommand<AlignYZ>();

} // namespace

} // namespace zeb::commands::scene
