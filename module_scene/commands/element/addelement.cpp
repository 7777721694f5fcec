/*
 * Holds the commands that put a clipping plane, a light source, a bounding box, a selection sphere
 * or a selection plane into the scene. A common base sets the execution mode and builds menu
 * entries. Planes and lights share a second base that deals with their limited number and with
 * what is lost by adding one: the user is asked before the start, and the run refuses when no
 * number is free. Sphere and selection plane are fitted to the first model, if there is one.
 */
#include "kernel/main/command/command.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/running/startbyhand.h"
#include "module_scene/elements/clippingplane.h"
#include "module_scene/elements/lightsource.h"
#include "module_scene/elements/sceneboundingbox.h"
#include "module_scene/elements/sceneselectionplane.h"
#include "module_scene/elements/scenesphere.h"
#include "module_scene/gui/lossquestion.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/losses.h"
#include "module_scene/tree/scene.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::util::ZPointer;

namespace zeb::commands::scene {

/// Puts one more element of some kind into the scene.
class AddElement : public Command
{
protected:
    AddElement(const char* name, const QString& description)
        : Command(new CommandDescriptor(description, name))
    {
        m_ExecutionMode = Application;
    }

    // To be called from the constructor of a derived class; a command that doesn't call it gets no
    // menu entry here. The icon is named without its folder and suffix.
    void addEntry(int position, const QString& text, const char* icon, const char* shortcut)
    {
        auto* const entry =
            new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Scene"), position, getName(), text,
                                     new QIcon(QString(":/module_scene/image/%1.png").arg(icon)));
        // A text such as "Ctrl+N, Ctrl+P" means two strokes, one after the other.
        entry->setShortcut(QKeySequence(shortcut));
        getCommandGUIDescriptors().push_back(entry);
    }
};

/// A light or a clipping plane. OpenGL offers only a few, and savepoints that were made without the new one don't fit
/// it.
class AddNumberedElement : public AddElement, public StartQuestion
{
public:
    // A full scene is let through without a question, since nothing will be added and execute()
    // gives the refusal. The question takes its title from the first menu entry, so a derived
    // class must have added one.
    bool mayStart(const QString&) override
    {
        return findNumber() == -1 || zeb::gui::confirmLosses(getCommandGUIDescriptors().front()->getNameOnGUI(),
                                                             findLosses({SceneChange::Added, {m_Type}}));
    }

    void execute() override
    {
        // Checked again here, since mayStart() lets a full scene pass and the last number may have
        // been taken in the meantime.
        if (findNumber() == -1)
            return refuse(m_Refusal);
        // Announced before the element is added, while the scene is still as it was.
        zeb::gui::announceLosses(findLosses({SceneChange::Added, {m_Type}}));
        _GlobalScene()->addElement(create());
    }

protected:
    AddNumberedElement(const char* name, const QString& description, const QString& type, const QString& refusal)
        : AddElement(name, description)
        , m_Type(type)
        , m_Refusal(refusal)
    {
    }

private:
    // Gives -1 when the scene has no room. Otherwise the number only tells that there is some; it
    // is not handed on to create().
    virtual int findNumber() const = 0;
    virtual SceneElement* create() const = 0;

    const QString m_Type;
    const QString m_Refusal;
};

class AddClippingPlane : public AddNumberedElement
{
public:
    AddClippingPlane()
        : AddNumberedElement("addclippingplane", QObject::tr("Adds a clipping plane"), ClippingPlane::TypeName,
                             QObject::tr("The scene cannot take another clipping plane"))
    {
        addEntry(10, QObject::tr("Add clipping plane"), "clippingplane", "C");
    }

private:
    int findNumber() const override { return _GlobalScene()->findFreeClippingPlaneNumber(); }
    SceneElement* create() const override { return new ClippingPlane; }
};

class AddLightSource : public AddNumberedElement
{
public:
    AddLightSource()
        : AddNumberedElement("addlightsource", QObject::tr("Adds a light source to the scene"), LightSource::TypeName,
                             QObject::tr("The scene cannot take another light source"))
    {
        addEntry(10, QObject::tr("Add light source"), "lightsource", "L");
    }

private:
    int findNumber() const override { return _GlobalScene()->findFreeLightSourceNumber(); }
    SceneElement* create() const override { return new LightSource; }
};

// Has no menu entry, so it is started by its name.
class AddBoundingBox : public AddElement
{
public:
    AddBoundingBox()
        : AddElement("addboundingbox", "Add a BoundingBox")
    {
    }

    void execute() override { _GlobalScene()->addElement(new SceneBoundingBox); }
};

/// The sphere encloses the first model.
class AddSphere : public AddElement
{
public:
    AddSphere()
        : AddElement("addsphere", "Add a Sphere")
    {
        addEntry(17, QObject::tr("Add selection sphere"), "spherebox", "S");
    }

    void execute() override
    {
        // The pointer keeps hold of the sphere, which is still needed after it went into the
        // scene.
        const ZPointer<SceneElement> sphere(new SceneSphere);
        _GlobalScene()->addElement(sphere.get());
        const auto model = _GlobalScene()->getFirstSceneElementByType(SceneVCGModel::TypeName);
        // Half the diagonal of the box reaches its corners, and a little is added: a flat box of 3
        // by 4 has a diagonal of 5 and gives 2.51. Without a model the radius is 50.
        const double radius = model ? model->getBoundingBox(true).getSize().length() / 2 + 0.01 : 50.0;
        // The first child sits at this distance from the centre and so sets the size of the
        // sphere.
        sphere->getChilds().front()->setTransformMatrix(SceneElement::Matrix::createTranslation(radius, 0, 0));
        // Only the sphere itself is moved to the model; its child keeps its distance, which is
        // relative to it.
        if (model)
            sphere->translate(model->getCenter());
    }
};

/// The plane goes through the first model.
class AddSelectionPlane : public AddElement
{
public:
    AddSelectionPlane()
        : AddElement("addselectionplane", "Add a Selection-Plane")
    {
        addEntry(18, QObject::tr("Add selection plane"), "plane", "Ctrl+N, Ctrl+P");
    }

    void execute() override
    {
        const ZPointer<SceneSelectionPlane> plane(new SceneSelectionPlane("SelectionPlane"));
        _GlobalScene()->addElement(plane.get());
        // Without a model the plane keeps the base it was built with.
        if (const auto model = _GlobalScene()->getFirstSceneElementByType(SceneVCGModel::TypeName))
            plane->setPlaneBase(model->getCenter());
    }
};

namespace {

using Factory = ModuleScene::ModuleSceneFactory;
// The commands are registered while the static objects of the program are built, before anybody
// can call them by name.
const bool isRegistered[] = {Factory::registerCommand<AddClippingPlane>(), Factory::registerCommand<AddLightSource>(),
                             Factory::registerCommand<AddBoundingBox>(), Factory::registerCommand<AddSphere>(),
                             Factory::registerCommand<AddSelectionPlane>()};

} // namespace

} // namespace zeb::commands::scene
