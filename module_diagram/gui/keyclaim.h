#pragma once

#include <QObject>

class QWidget;

namespace zeb::diagram {

/// Keeps a key that is typed into a report from starting a command on the scene, which is out of sight. The other
/// shortcuts of the program work there, such as those that open a window or load a project.
class KeyClaim : public QObject
{
public:
    /// For all keys typed inside the widget, which owns this.
    explicit KeyClaim(QWidget* widget);

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QWidget* const mp_Widget;
};

} // namespace zeb::diagram
