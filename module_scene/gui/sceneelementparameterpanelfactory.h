#pragma once

#include "kernel/main/form/parameterpanelfactory.h"

#include <QStringList>

namespace zeb::main {

/// Offers the names of the scene's elements, sorted. Application thread.
class SceneElementParameterPanelFactory : public ParameterPanelFactory
{
public:
    /// Without types all elements are offered.
    explicit SceneElementParameterPanelFactory(const QStringList& types);
    explicit SceneElementParameterPanelFactory(const QString& type);

    /// Takes the names from the scene.
    void updateList();
    ParameterPanel* createPanel(AbstractParameter* parameter) override;

private:
    std::list<QString> m_Items;
    QStringList m_Types;
};

} // namespace zeb::main
