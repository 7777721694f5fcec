#include "module_fittingtools/fittedelement.h"

#include "module_scene/gl/glscopes.h"
#include "module_scene/tree/scenelocker.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

namespace zeb::scene::fittingtools {

FittedElement::FittedElement(SceneElement* reference, const QString& name)
    : SceneElement(name)
    , m_Reference(reference)
{
    m_Transformable = false;
    m_ViewOrientationEnabled = false;
}

void FittedElement::initFunction(SceneElement* reference)
{
    // A damaged project could have such elements keep each other alive.
    if (!dynamic_cast<FittedElement*>(reference))
        m_Reference = reference;
}

void FittedElement::drawGL()
{
    const auto reference = getReferenceElement();
    if (!isVisible() || !reference)
        return;
    const AttributeScope attributes;
    const MatrixScope matrix;
    glDisable(GL_LIGHTING);
    glEnable(GL_COLOR_MATERIAL);
    glMultMatrixd(reference->getCompleteTransformMatrix().data());
    drawOnReference();
}

void FittedElement::saveReference(QXmlStreamWriter& writer) const
{
    const auto reference = getReferenceElement();
    writer.writeEmptyElement("reference");
    writer.writeAttribute("elementName", reference ? reference->getName() : m_LoadedReferenceName.get());
}

void FittedElement::loadReference(const QXmlStreamReader& reader, Scene& scene)
{
    const QString name = reader.attributes().value("elementName").toString();
    m_LoadedReferenceName = name;

    // The element must not come between looking for it and asking to be told of it.
    const SceneLocker locker(&scene, SceneLocker::LOCK_SCENE);
    if (const auto reference = scene.getSceneElement(name))
        return initFunction(reference.get());
    const auto bindIfAlive = [weak = getWeakHandle()](SceneElement* reference, void*) {
        if (const auto self = weak.lock())
            static_cast<FittedElement&>(*self).initFunction(reference);
    };
    scene.registerInitFunctionForElementName(name, bindIfAlive, nullptr);
}

} // namespace zeb::scene::fittingtools
