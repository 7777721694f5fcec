#include "kernel/gui/zprogressdialog.h"

#include "kernel/main/overseer.h"
#include "kernel/main/running/gueststay.h"
#include "kernel/main/threads/workerdelegate.h"

#include <QDialog>
#include <QDialogButtonBox>
#include <QLabel>
#include <QPointer>
#include <QProgressBar>
#include <QPushButton>
#include <QTimer>
#include <QVBoxLayout>

#include <mutex>

namespace zeb::util {

namespace {

/// Work that ends sooner shows no window.
constexpr int DelayMs = 300;

class Window : public QDialog
{
public:
    Window(bool cancelable, const std::function<void()>& onCancel)
        : QDialog(zeb::main::Overseer::getMainWindow(), Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint)
        , mp_Label(new QLabel)
        , mp_Bar(new QProgressBar)
    {
        setWindowModality(Qt::WindowModal);
        // It comes while somebody types, and none of his keys may cancel the work.
        setAttribute(Qt::WA_ShowWithoutActivating);
        setFocusPolicy(Qt::StrongFocus);
        setFocus();
        setMinimumWidth(380);
        auto* layout = new QVBoxLayout(this);
        layout->addWidget(mp_Label);
        layout->addWidget(mp_Bar);
        if (!cancelable)
            return;
        auto* buttons = new QDialogButtonBox(QDialogButtonBox::Cancel);
        layout->addWidget(buttons);
        QPushButton* cancel = buttons->button(QDialogButtonBox::Cancel);
        cancel->setAutoDefault(false);
        connect(cancel, &QPushButton::clicked, this, [cancel, onCancel] {
            cancel->setEnabled(false);
            onCancel();
        });
    }

    void showProgress(const QString& text, int percent)
    {
        setWindowTitle(text);
        mp_Label->setText(text);
        mp_Bar->setRange(0, percent < 0 ? 0 : 100);
        mp_Bar->setValue(percent);
    }

    /// Escape and the window manager must not hide the window of work that goes on.
    void reject() override {}

private:
    QLabel* mp_Label;
    QProgressBar* mp_Bar;
};

} // namespace

/// Shared by the dialog object and the window, either of which may go first.
struct ZProgressDialog::State : std::enable_shared_from_this<ZProgressDialog::State>
{
    std::recursive_mutex mutex; // a listener of canceled() may change the label
    ZProgressDialog* owner = nullptr;
    QString label;
    int percent = 0;
    bool cancelable = false;
    bool posted = false;

    QPointer<Window> window;

    template <class F>
    void change(F assign)
    {
        {
            const std::lock_guard<std::recursive_mutex> lock(mutex);
            assign();
            if (std::exchange(posted, true))
                return;
        }
        postToApplicationThread([self = shared_from_this()] { self->show(); });
    }

    void show()
    {
        std::unique_lock<std::recursive_mutex> lock(mutex);
        posted = false;
        const bool finished = !owner;
        const QString text = label;
        const int value = percent;
        lock.unlock();

        if (finished) {
            delete window;
            return;
        }
        if (!window)
            open();
        window->showProgress(text, value);
    }

    void open()
    {
        window = new Window(cancelable, [self = shared_from_this()] { self->cancel(); });
        QTimer::singleShot(DelayMs, window, &QWidget::show);
    }

    /// The owner cannot die while it tells its listeners.
    void cancel()
    {
        const std::lock_guard<std::recursive_mutex> lock(mutex);
        if (owner)
            emit owner->canceled();
    }
};

ZProgressDialog::ZProgressDialog(const QString& label, bool cancelable)
    : mp_State(std::make_shared<State>())
{
    mp_State->cancelable = cancelable;
    // Work for other machines opens no window: its row tells enough.
    if (zeb::main::Overseer::isBatchMode() || zeb::main::GuestStay::isInside())
        return;
    mp_State->change([&] {
        mp_State->owner = this;
        mp_State->label = label;
    });
}

ZProgressDialog::~ZProgressDialog()
{
    if (!zeb::main::Overseer::isBatchMode())
        mp_State->change([this] { mp_State->owner = nullptr; });
}

void ZProgressDialog::setValue(int percent)
{
    if (!zeb::main::Overseer::isBatchMode())
        mp_State->change([&] { mp_State->percent = percent; });
}

void ZProgressDialog::setLabelText(const QString& text)
{
    if (!zeb::main::Overseer::isBatchMode())
        mp_State->change([&] { mp_State->label = text; });
}

} // namespace zeb::util
