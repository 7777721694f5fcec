#pragma once

#include <QObject>

#include <atomic>

namespace zeb::diagram {

/// Notes whether the user presses anything while it lives. Make it on any thread but under no lock, and end it with
/// deleteLater().
class UserWatch : public QObject
{
public:
    UserWatch();
    bool wasBusy() const { return m_WasBusy; }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    std::atomic<bool> m_WasBusy{false};
};

} // namespace zeb::diagram
