#include "module_indentation/gui/scenequestion.h"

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

namespace zeb::gui::indentation {

namespace {

// In milliseconds.
constexpr int Patience = 60000;
/// Whoever clicks before has not read the question.
constexpr int ReadingTime = 1500;

void logIgnored()
{
    zeb::log::warn("Scene is not clean, ignoring remote job!");
}

/// Beside the user's other projects.
QString findPlaceForCopy()
{
    const QString home = Overseer::homeDirPath();
    const QString folder = zebSettings()->value(zeb::project::DirectorySetting, home).toString();
    const QString name =
        QDateTime::currentDateTime().toString("'before remote job' yyyy-MM-dd HH.mm.ss") + zeb::project::ProjectSuffix;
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
    void stopAsker()
    {
        asker.with([](zeb::main::Command* command) {
            if (command)
                command->abort();
        });
    }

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
    const QString copy = findPlaceForCopy();
    auto* const box = new KeylessBox(
        QMessageBox::Question, QObject::tr("Remote project"),
        QObject::tr("A remote job wants to use your ZEB, but your scene is not clean. You could save now your work and "
                    "continue or ignore this job, too. Do you want to clear your scene?") +
            "\n\n" + QObject::tr("With \"Yes\" it is saved before, to %1").arg(QDir::toNativeSeparators(copy)),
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
    QTimer::singleShot(Patience, box, [box] {
        logIgnored();
        box->reject();
    });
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
        const QString file = zeb::project::askForFile();
        if (file.isEmpty())
            state->stopAsker();
        else
            state->file = file;
    });
}

SceneQuestion::SceneQuestion(zeb::main::Command& asker)
    : mp_State(std::make_shared<State>())
{
    mp_State->asker = &asker;
    if (QGuiApplication::platformName() == "offscreen") {
        logIgnored();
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

} // namespace zeb::gui::indentation
