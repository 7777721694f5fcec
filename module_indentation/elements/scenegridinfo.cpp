/*
 * Shows two markers while a job is set up: one at the centre of a chosen element, one at a point
 * given separately. The setters exchange guarded values and announce a change only if there was
 * one; drawGL() reads them anew for each picture.
 */
#include "module_indentation/elements/scenegridinfo.h"

#include "module_indentation/elements/markerdrawing.h"
#include "module_scene/tree/sceneelementfactory.h"

namespace zeb::scene::indentation {

const QString SceneGridInfo::TypeName = "SceneGridInfo";

namespace {

const SceneElementFactory::Register Type(SceneGridInfo::TypeName, &SceneGridInfo::createElement);

constexpr MarkerDrawing::Color ElementColor = {179, 179, 0};
constexpr MarkerDrawing::Color CenterColor = {179, 0, 179};

} // namespace

SceneGridInfo::SceneGridInfo(const QString& name)
    : SceneElement(name)
{
    m_Focusable = false;
    m_Internal = true;
    m_ViewOrientationEnabled = false;
    m_Transformable = false;
    m_Reparentable = false;
}

SceneElement* SceneGridInfo::createElement()
{
    return new SceneGridInfo(QString());
}

void SceneGridInfo::setElement(const SceneElement* element)
{
    // Compares with what the old handle still leads to. If that element has been destroyed, it
    // counts as null, so setting null then announces nothing.
    if (m_Element.exchange(element ? element->getWeakHandle() : WeakHandle()).lock().get() != element)
        setChanged(CHANGED_PROPERTY);
}

void SceneGridInfo::setCenter(const Vector& center)
{
    if (m_Center.exchange(center) != center)
        setChanged(CHANGED_PROPERTY);
}

void SceneGridInfo::drawGL()
{
    // Holds the element while it is drawn; once it is gone, the other marker is left out too.
    const auto element = m_Element.get().lock();
    if (!element)
        return;
    // Twice the radius that the grid's own markers have, so that these two stand out among them.
    MarkerDrawing markers(2);
    markers.add(element->getCenter(), ElementColor);
    markers.add(m_Center.get(), CenterColor);
}

void SceneGridInfo::initializeGL()
{
    MarkerDrawing::createTexture();
}

} // namespace zeb::scene::indentation
