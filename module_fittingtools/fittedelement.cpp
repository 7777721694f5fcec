/*
 * Draws an element in the place of its reference by applying the reference's complete transform
 * first. It therefore has no transform of its own to edit, and is not drawn once the reference is
 * gone.
 */
#include "module_fittingtools/fittedelement.h"

#include "module_scene/gl/glscopes.h"

namespace zeb::scene::fittingtools {

FittedElement::FittedElement(SceneElement* reference, const QString& name)
    : BoundElement(reference, name)
{
    m_Transformable = false;
}

void FittedElement::drawGL()
{
    const auto reference = getReferenceElement();
    if (!isVisible() || !reference)
        return;
    // Both scopes last until the return, so that they enclose the subclass's drawing too.
    const AttributeScope attributes;
    const MatrixScope matrix;
    usePlainColors();
    multiplyModelView(reference->getCompleteTransformMatrix());
    drawOnReference();
}

} // namespace zeb::scene::fittingtools
