/*
 * Declares a plane element whose private static member enters its creation function in the element
 * factory, so that registration happens along with static initialization.
 */
#pragma once

#include "module_scene/elements/planeelement.h"
#include "module_scene/tree/sceneelementfactory.h"

namespace zeb::scene::indentation {

/// Gives grids of placements their plane.
class SceneIndentationPlane : public PlaneElement
{
public:
    static const QString TypeName;

    explicit SceneIndentationPlane(const QString& name);
    static SceneElement* createElement();

    QString getTypeName() const override { return TypeName; }

private:
    static const SceneElementFactory::Register m_Register;
};

} // namespace zeb::scene::indentation
