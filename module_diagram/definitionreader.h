#pragma once

#include "module_diagram/diagramhandler.h"

namespace zeb::diagram {

/// Builds the diagram of the element "diagram" at whose start the reader stands, and reads up to its end. Null, with a
/// warning, when the definition is refused; the reader then stays where that happened.
DiagramHandler::DiagramPtr readDefinition(QXmlStreamReader& reader);

} // namespace zeb::diagram
