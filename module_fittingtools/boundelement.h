#pragma once

#include "module_scene/tree/sceneelement.h"

namespace zeb::scene::fittingtools {

/// An element that belongs to another one, its reference, which projects store by name.
class BoundElement : public SceneElement
{
public:
    /// Null until it is bound; nothing is drawn meanwhile.
    zeb::util::ZPointer<SceneElement> getReferenceElement() const { return m_Reference.get(); }
    /// Binds it, in place of an earlier reference.
    virtual void initFunction(SceneElement* reference);

protected:
    BoundElement(SceneElement* reference, const QString& name);

    /// An element that is not bound writes the name that it has read.
    void saveReference(QXmlStreamWriter& writer) const;
    /// Binds it now, or when the scene gets an element of that name.
    void loadReference(const QXmlStreamReader& reader, Scene& scene);

private:
    zeb::util::Guarded<zeb::util::ZPointer<SceneElement>> m_Reference;
    zeb::util::Guarded<QString> m_LoadedReferenceName;
};

} // namespace zeb::scene::fittingtools
