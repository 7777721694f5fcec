#pragma once

#include "kernel/main/event/event.h"
#include "kernel/main/form/notifier.h"

namespace zeb::main {

class SceneElementParameterPanelFactory;

/// Keeps the list of a factory up to date while elements come, go and change their names. Lives no
/// longer than the factory.
class SceneElementParameterPanelNotifier : public Notifier
{
    Q_OBJECT
public:
    explicit SceneElementParameterPanelNotifier(SceneElementParameterPanelFactory* factory);
    ~SceneElementParameterPanelNotifier() override;

    void notify() override;

private:
    void elementsChanged(const Event* event);

    SceneElementParameterPanelFactory* mp_SceneFactory;
};

} // namespace zeb::main
