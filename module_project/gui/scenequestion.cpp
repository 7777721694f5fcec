#include "module_project/gui/scenequestion.h"

#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/overseer.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/util/guarded.h"
#include "module_project/gui/questions.h"
#include "module_project/projectfile.h"

#include <QAbstractButton>
#include <QApplication>
#include <QDateTime>
#include <QDir>
#include <QMessageBox>
#include <QPointer>
#include <QPushButton>
#include <QTimer>

#include <atomic>

using zeb::main::Overseer;

namespace zeb::project {

namespace {

/// In milliseconds. Whoever clicks before has not read the question.
constexpr int ReadingTime = 1500;

/// Beside the user's other projects.
QString findPlaceForCopy(const QString& arrival)
{
    const QString home = Overseer::homeDirPath();
    const QString folder = zebSettings()->value(DirectorySetting, home).toString();
    const QString time = QDateTime::currentDateTime().toString("yyyy-MM-dd HH.mm.ss");
    const QString name = "before " + arrival + ' ' + time + ProjectSuffix;
    return QDir(QFileInfo(folder).isWritable() ? folder : home).absoluteFilePath(name);
}

/// Answered with the mouse only: a message box takes letters, Return and Escape for answers.
class KeylessBox : public QMessageBox
{
public:
    using QMessageBox::QMessageBox;

    void takeKeysFrom(QPushButton& button)
    {
        // Else Alt and a letter press it, from the main window too.
        button.setText(button.text().remove('&'));
        button.setFocusPolicy(Qt::NoFocus);
        // Something has to be drawn as the default, and it is "Save" otherwise.
        button.setDefault(&button == this->button(Ignore));
    }

protected:
    void keyPressEvent(QKeyEvent*) override {}
};

/// When it is shown, since it finds its size then. In the upper corner of the view: away from its middle, and from the
/// fields in the docks.
void putAside(QWidget& window)
{
    constexpr int Distance = 48;
    const QWidget& view = *Overseer::getMainWindow()->centralWidget();
    window.move(view.mapToGlobal(view.rect().topRight()) + QPoint(-Distance - window.width(), Distance));
}

} // namespace

/// Lives on until the application thread has done with it.
struct SceneQuestion::State
{
    State(zeb::main::Command& command, const Wording& words, int milliseconds)
        : wording(words)
        , patience(milliseconds)
        , asker(&command)
    {
    }

    void stopAsker()
    {
        asker.with([](zeb::main::Command* command) {
            if (command)
                command->abort();
        });
    }

    const Wording wording;
    const int patience;
    /// Null when it no longer asks.
    zeb::util::Guarded<zeb::main::Command*> asker;
    zeb::util::Guarded<QString> file;
    std::atomic<bool> isBeingAnswered{false};
    /// For the application thread.
    QPointer<QMessageBox> box;

    static void show(const std::shared_ptr<State>& state);
    static void take(const std::shared_ptr<State>& state, int button, const QString& copy);
};

void SceneQuestion::State::show(const std::shared_ptr<State>& state)
{
    if (!state->asker.get())
        return;
    const QString copy = findPlaceForCopy(state->wording.arrival);
    auto* const box =
        new KeylessBox(QMessageBox::Question, state->wording.title,
                       state->wording.text + "\n\n" +
                           QObject::tr("With \"Yes\" it is saved before, to %1").arg(QDir::toNativeSeparators(copy)),
                       QMessageBox::Yes | QMessageBox::Save | QMessageBox::Ignore, Overseer::getMainWindow(),
                       Qt::Dialog | Qt::WindowDoesNotAcceptFocus);
    box->setTextFormat(Qt::PlainText);
    box->setEscapeButton(QMessageBox::Ignore);
    box->setAttribute(Qt::WA_DeleteOnClose);
    box->setAttribute(Qt::WA_ShowWithoutActivating);
    box->setModal(false);
    for (QPushButton* const button : box->findChildren<QPushButton*>()) {
        box->takeKeysFrom(*button);
        button->setEnabled(false);
        QTimer::singleShot(ReadingTime, button, [button] { button->setEnabled(true); });
    }
    QObject::connect(box, &QDialog::finished, [state, copy](int button) { take(state, button, copy); });
    if (state->patience > 0) {
        QTimer::singleShot(state->patience, box, [box, state] {
            zeb::log::warn(state->wording.whenIgnored);
            box->reject();
        });
    }
    state->box = box;
    box->show();
    putAside(*box);
}

void SceneQuestion::State::take(const std::shared_ptr<State>& state, int button, const QString& copy)
{
    state->isBeingAnswered = true;
    if (button == QMessageBox::Yes) {
        state->file = copy;
        return;
    }
    if (button != QMessageBox::Save)
        return state->stopAsker();
    // When the question has gone.
    QTimer::singleShot(0, qApp, [state] {
        const QString file = askForFile();
        if (file.isEmpty())
            state->stopAsker();
        else
            state->file = file;
    });
}

SceneQuestion::SceneQuestion(zeb::main::Command& asker, const Wording& wording, int patience)
    : mp_State(std::make_shared<State>(asker, wording, patience))
{
    if (QGuiApplication::platformName() == "offscreen") {
        zeb::log::warn(wording.whenIgnored);
        asker.abort();
    } else {
        zeb::util::postToApplicationThread([state = mp_State] { State::show(state); });
    }
}

SceneQuestion::~SceneQuestion()
{
    mp_State->asker = nullptr;
    zeb::util::postToApplicationThread([state = mp_State] {
        if (state->box)
            state->box->reject();
    });
}

QString SceneQuestion::getFile() const
{
    return mp_State->file.get();
}

bool SceneQuestion::isBeingAnswered() const
{
    return mp_State->isBeingAnswered;
}

} // namespace zeb::project
