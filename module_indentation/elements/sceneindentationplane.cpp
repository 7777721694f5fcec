/*
 * Registers createElement() with the element factory during static initialization, so that a plane
 * can be made from its type name alone; it then starts without a name.
 */
#include "module_indentation/elements/sceneindentationplane.h"

namespace zeb::scene::indentation {

const QString SceneIndentationPlane::TypeName = "SceneIndentationPlane";
const SceneElementFactory::Register SceneIndentationPlane::m_Register(SceneIndentationPlane::TypeName,
                                                                      &SceneIndentationPlane::createElement);

SceneIndentationPlane::SceneIndentationPlane(const QString& name)
    : PlaneElement(name, QColor(0, 230, 230))
{
    // Holds for planes from the factory too, since they pass through this constructor.
    m_Reparentable = false;
}

SceneElement* SceneIndentationPlane::createElement()
{
    return new SceneIndentationPlane(QString());
}

} // namespace zeb::scene::indentation
