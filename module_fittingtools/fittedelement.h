#pragma once

#include "module_fittingtools/boundelement.h"

namespace zeb::scene::fittingtools {

/// An element that is given in the coordinates of a model, its reference, and is drawn wherever that one is.
class FittedElement : public BoundElement
{
public:
    void drawGL() final;
    void initializeGL() final {}

protected:
    FittedElement(SceneElement* reference, const QString& name);

private:
    /// Draws without light, in the coordinates of the reference. The caller puts matrix and attributes back.
    virtual void drawOnReference() = 0;
};

} // namespace zeb::scene::fittingtools
