#include "kernel/main/form/notifier.h"

#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/threads/workerdelegate.h"

#include <QPointer>

namespace zeb::main {

Notifier::Notifier(ParameterPanelFactory* factory)
    : mp_Factory(factory)
{
}

void Notifier::notify()
{
    update();
}

/// Never waits, since the caller may hold locks; the notifier may be gone when the panels' turn comes.
void Notifier::update()
{
    zeb::util::postToApplicationThread([notifier = QPointer<Notifier>(this)] {
        if (notifier)
            notifier->mp_Factory->updatePanels();
    });
}

} // namespace zeb::main
