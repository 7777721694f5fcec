#include "module_fittingtools/boundelement.h"

#include "module_scene/tree/scenelocker.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

namespace zeb::scene::fittingtools {

BoundElement::BoundElement(SceneElement* reference, const QString& name)
    : SceneElement(name)
    , m_Reference(reference)
{
    m_ViewOrientationEnabled = false;
}

void BoundElement::initFunction(SceneElement* reference)
{
    // A damaged project could have such elements keep each other alive.
    if (!dynamic_cast<BoundElement*>(reference))
        m_Reference = reference;
}

void BoundElement::saveReference(QXmlStreamWriter& writer) const
{
    const auto reference = getReferenceElement();
    writer.writeEmptyElement("reference");
    writer.writeAttribute("elementName", reference ? reference->getName() : m_LoadedReferenceName.get());
}

void BoundElement::loadReference(const QXmlStreamReader& reader, Scene& scene)
{
    const QString name = reader.attributes().value("elementName").toString();
    m_LoadedReferenceName = name;

    // The element must not come between looking for it and asking to be told of it.
    const SceneLocker locker(&scene, SceneLocker::LOCK_SCENE);
    if (const auto reference = scene.getSceneElement(name))
        return initFunction(reference.get());
    const auto bindIfAlive = [weak = getWeakHandle()](SceneElement* reference, void*) {
        if (const auto self = weak.lock())
            static_cast<BoundElement&>(*self).initFunction(reference);
    };
    scene.registerInitFunctionForElementName(name, bindIfAlive, nullptr);
}

} // namespace zeb::scene::fittingtools
