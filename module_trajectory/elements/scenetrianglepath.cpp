/*
 * Keeps the limits that a set of triangles has to meet against its first one, tests the triangles
 * and draws the two radii as spheres. The setters go through change(), which announces a value
 * only if it differs; setChanged(), addChild() and removeChild() mark the last test as outdated.
 * checkConstraints() then tests the triangles in one go and leaves each result in its triangle.
 * getSceneLimits() feeds both the test and the drawing. Saving writes the settings as separate
 * tags, and loading takes them back one tag per call.
 */
#include "module_trajectory/elements/scenetrianglepath.h"

#include "kernel/main/event/listen.h"
#include "module_scene/gl/shapes.h"
#include "module_scene/io/xmlvalues.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/sceneelementfactory.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/tree/userlengths.h"
#include "module_trajectory/elements/unlitscope.h"
#include "module_trajectory/gui/scenetrianglepathgui.h"
#include "module_trajectory/search/jointaxistriangle.h"

using zeb::trajectory::JointAxisConstraint;
using zeb::trajectory::JointAxisTriangle;

namespace zeb::scene::trajectory {

// Has to stand above Type: within one source file such statics are set up from top to bottom, and
// the registration reads this name.
const QString SceneTrianglePath::TypeName = "SceneTrianglePath";

namespace {

const SceneElementFactory::Register Type(SceneTrianglePath::TypeName, &SceneTrianglePath::createElement);

// Takes the transformed corners, as drawGL() does, so that the test and the spheres refer to the
// same points.
zeb::trajectory::TrianglePointer getGeometry(const SceneTriangle& triangle)
{
    return new JointAxisTriangle(triangle.getTransformedPoints());
}

} // namespace

zeb::util::ZPointer<SceneTrianglePath> SceneTrianglePath::find(const Scene& scene)
{
    return dynamic_cast<SceneTrianglePath*>(scene.getFirstSceneElementByType(TypeName).get());
}

SceneTrianglePath::SceneTrianglePath(const QString& name)
    : PathElement(name)
{
    m_HasScalingFactor = true;
    m_HasCustomGUI = true;
    zeb::main::listen(this, events::SCENE_ELEMENT_REMOVED, &SceneTrianglePath::elementRemoved);
    zeb::main::listen(this, events::SCENE_ELEMENT_FOCUSED, &SceneTrianglePath::elementFocused);
}

SceneTrianglePath::~SceneTrianglePath()
{
    announceDeletion();
    // The listeners from the constructor call members of this object, so they have to go before it
    // does.
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

SceneTrianglePath::Triangles SceneTrianglePath::getTriangles() const
{
    Triangles triangles;
    // Other children are left out and the order is kept, so front() is the triangle that the
    // others are measured against.
    for (const auto& child : getChilds())
        if (auto* const triangle = dynamic_cast<SceneTriangle*>(child.get()))
            triangles.emplace_back(triangle);
    return triangles;
}

template <class Value>
void SceneTrianglePath::change(Value Settings::*setting, const Value& value)
{
    // std::exchange stores the new value and returns the old one, so one access both sets and
    // compares. Setting a radius of 5 to 5 again gives 5 != 5, which is false, and nothing is
    // announced.
    if (m_Settings.with([&](Settings& settings) { return std::exchange(settings.*setting, value) != value; }))
        setChanged(CHANGED_PROPERTY);
}

void SceneTrianglePath::setRadiusOne(double radius)
{
    change(&Settings::radiusOne, radius);
}

void SceneTrianglePath::setRadiusTwo(double radius)
{
    change(&Settings::radiusTwo, radius);
}

void SceneTrianglePath::setApexFrom(double angle)
{
    change(&Settings::apexFrom, angle);
}

void SceneTrianglePath::setApexTo(double angle)
{
    change(&Settings::apexTo, angle);
}

void SceneTrianglePath::setRadiusVisible(bool visible)
{
    change(&Settings::isRadiusVisible, visible);
}

void SceneTrianglePath::setRadiusColor(const QColor& color)
{
    change(&Settings::radiusColor, color);
}

void SceneTrianglePath::takeSettingsFrom(const SceneTrianglePath& other)
{
    m_Settings = other.m_Settings.get();
    m_ProgramPlaces.takeFrom(other.m_ProgramPlaces);
    setChanged(CHANGED_PROPERTY);
}

std::array<double, 4> SceneTrianglePath::getSceneLimits() const
{
    const auto scene = _GlobalScene();
    // One copy, so that the four values belong together even if a setter runs meanwhile.
    const Settings settings = m_Settings.get();
    // An angle of 90 becomes 90 / 180 * M_PI, about 1.571, and 0 stays 0, which is no limit.
    return {toSceneLength(*scene, settings.radiusOne), toSceneLength(*scene, settings.radiusTwo),
            settings.apexFrom / 180 * M_PI, settings.apexTo / 180 * M_PI};
}

void SceneTrianglePath::addChild(SceneElement* child, bool setParent)
{
    SceneElement::addChild(child, setParent);
    doubtConstraints();
}

void SceneTrianglePath::removeChild(SceneElement* child)
{
    // The child may hold the last handle to the path.
    const auto self = getWeakHandle().lock();
    // Noted while the triangle is still a child; after the base class has removed it, nothing here
    // touches it again.
    if (const auto* const triangle = dynamic_cast<const SceneTriangle*>(child))
        m_ProgramPlaces.noteTriangle(*triangle);
    SceneElement::removeChild(child);
    doubtConstraints();
}

/// Also comes when the children have a new order.
void SceneTrianglePath::setChanged(CHANGECAUSE cause)
{
    // Comes before the base class, so that whoever asks a triangle in answer to the change gets a
    // new test.
    doubtConstraints();
    SceneElement::setChanged(cause);
}

void SceneTrianglePath::checkConstraints()
{
    const std::array<double, 4> limits = getSceneLimits();
    // If the radii were tested as 5 and 5 and now come out as 10 and 10, this is false, and the
    // test runs again although no one has called doubtConstraints().
    const bool hasSameLimits = m_TestedLimits.exchange(limits) == limits;
    // The flag is set before the test, so a change during the test clears it again and the next
    // call tests anew. It stands left of && to be set even when the limits differ.
    if (m_AreTrianglesTested.exchange(true) && hasSameLimits)
        return;
    const Triangles triangles = getTriangles();
    if (triangles.empty())
        return;
    // The first triangle is the measure for the others and passes untested. The return above keeps
    // front() from being called on an empty list.
    const JointAxisConstraint constraint(getGeometry(*triangles.front()), limits[0], limits[1], limits[2], limits[3]);
    for (const auto& triangle : triangles)
        triangle->m_ConstraintsFulfilled =
            triangle == triangles.front() || constraint.isSatisfiedBy(getGeometry(*triangle));
}

void SceneTrianglePath::elementRemoved(const zeb::main::Event* event)
{
    const auto* const element = static_cast<const SceneElement*>(event->getData());
    if (element->getTypeName() == SceneVCGModel::TypeName)
        for (const auto& triangle : getTriangles())
            triangle->forget(*element);
}

void SceneTrianglePath::elementFocused(const zeb::main::Event* event)
{
    auto* const triangle = dynamic_cast<SceneTriangle*>(static_cast<SceneElement*>(event->getData()));
    // The event may tell of a triangle in another path, which is not for this one to handle.
    if (triangle && triangle->isChildOf(this))
        triangle->elementFocused(event);
}

void SceneTrianglePath::saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort)
{
    PathElement::saveTo(writer, archive, abort);
    const Settings settings = m_Settings.get();
    // The attributes have to follow at once, as the writer takes them only right after an element
    // has been opened.
    writer->writeEmptyElement("scenetrianglepath");
    writer->writeAttribute("radiusone", xml::fromNumber(settings.radiusOne));
    writer->writeAttribute("radiustwo", xml::fromNumber(settings.radiusTwo));
    writer->writeAttribute("apexfrom", xml::fromNumber(settings.apexFrom));
    writer->writeAttribute("apexto", xml::fromNumber(settings.apexTo));
    writer->writeTextElement("radiusVisible", QString::number(settings.isRadiusVisible));
    writer->writeEmptyElement("radiusColor");
    xml::writeColor(*writer, settings.radiusColor);
    m_ProgramPlaces.saveTo(*writer);
}

void SceneTrianglePath::loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                                 std::atomic<bool>& abort)
{
    // Each call handles one tag, so it starts from the present settings to keep what earlier tags
    // have brought.
    Settings settings = m_Settings.get();
    const QXmlStreamAttributes attributes = reader->attributes();
    if (reader->name() == "scenetrianglepath") {
        settings.radiusOne = xml::toNumber(attributes.value("radiusone"));
        settings.radiusTwo = xml::toNumber(attributes.value("radiustwo"));
        settings.apexFrom = xml::toNumber(attributes.value("apexfrom"));
        settings.apexTo = xml::toNumber(attributes.value("apexto"));
    } else if (reader->name() == "radiusVisible") {
        settings.isRadiusVisible = reader->readElementText().toInt() != 0;
    } else if (reader->name() == "radiusColor") {
        settings.radiusColor = xml::readColor(attributes);
    } else if (reader->name() == "elementmatrices") {
        m_ProgramPlaces.loadFrom(*reader, *scene);
    } else {
        PathElement::loadFrom(reader, archive, scene, abort);
    }
    // Nothing is announced here. checkConstraints() still notices new limits, because it compares
    // them with those of its last test.
    m_Settings = settings;
}

void SceneTrianglePath::drawGL()
{
    const auto first = findFirstChildOfType(SceneTriangle::TypeName, false);
    if (!first || !isRadiusVisible())
        return;
    const SceneTriangle::Corners corners = static_cast<SceneTriangle&>(*first).getTransformedPoints();
    const std::array<double, 4> limits = getSceneLimits();
    // Has to come before setDrawingColor(), so that the colour it puts back is the one from
    // before.
    const UnlitScope unlit;
    setDrawingColor(getRadiusColor());
    // Columns 0 and 1 of the corners are the joints, and limits[0] and limits[1] are their radii,
    // so one index serves both.
    for (const unsigned joint : {0, 1}) {
        // Ends with each pass, so that the second sphere is not moved from the place of the first.
        const MatrixScope matrix;
        moveTo({corners(0, joint), corners(1, joint), corners(2, joint), 1});
        drawWireSphere(limits[joint], 36, 12);
    }
}

QWidget* SceneTrianglePath::createCustomGUI()
{
    return (new zeb::gui::trajectory::SceneTrianglePathGUI(this))->getDockWidget();
}

} // namespace zeb::scene::trajectory
