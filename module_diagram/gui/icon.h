#pragma once

#include <QIcon>

namespace zeb::diagram {

/// The module's icon of this name, such as "edit".
inline QIcon getIcon(const QString& name)
{
    return QIcon(":/module_diagram/image/" + name + ".png");
}

} // namespace zeb::diagram
