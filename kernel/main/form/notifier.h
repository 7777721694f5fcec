#pragma once

#include <QObject>

namespace zeb::main {

class ParameterPanelFactory;

/// Refreshes the panels of a factory when something that they show has changed.
class Notifier : public QObject
{
    Q_OBJECT
public:
    explicit Notifier(ParameterPanelFactory* factory);

    /// Called from event functions on any thread.
    virtual void notify();
    /// Refreshes the factory's panels on the application thread.
    void update();

private:
    ParameterPanelFactory* mp_Factory;
};

} // namespace zeb::main
