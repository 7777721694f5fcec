#pragma once

#include <QObject>

#include <memory>

namespace zeb::util {

/// A progress window that is made, updated and destroyed on any thread, and never waits.
class ZProgressDialog : public QObject
{
    Q_OBJECT
public:
    ZProgressDialog(const QString& label, bool cancelable);
    ~ZProgressDialog() override;

    void setValue(int percent);
    void setLabelText(const QString& text);

signals:
    /// Emitted on the application thread: connect it directly, to a slot that only sets a flag.
    void canceled();

private:
    struct State;
    std::shared_ptr<State> mp_State;
};

} // namespace zeb::util
