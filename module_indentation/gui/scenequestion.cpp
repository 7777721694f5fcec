#include "module_indentation/gui/scenequestion.h"

#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/util/guarded.h"
#include "kernel/util/workerdelegate.h"
#include "module_project/gui/questions.h"

#include <QApplication>
#include <QMessageBox>
#include <QPointer>
#include <QTimer>

#include <atomic>

namespace zeb::gui::indentation {

namespace {

/// In milliseconds.
constexpr int Patience = 60000;

void logIgnored()
{
    constexpr zeb::log::Warner warn("gui/scenequestion");
    warn("Scene is not clean, ignoring remote job!");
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
    zeb::util::Guarded<std::optional<Answer>> answer;
    std::atomic<bool> isBeingAnswered{false};
    /// For the application thread.
    QPointer<QMessageBox> box;

    static void show(const std::shared_ptr<State>& state);
    static void take(const std::shared_ptr<State>& state, int button);
};

void SceneQuestion::State::show(const std::shared_ptr<State>& state)
{
    if (!state->asker.get())
        return;
    auto* const box = new QMessageBox(
        QMessageBox::Question, QObject::tr("Remote project"),
        QObject::tr("A remote job wants to use your ZEB, but your scene is not clean. You could save now your work and "
                    "continue or ignore this job, too. Do you want to clear your scene?"),
        QMessageBox::Yes | QMessageBox::Save | QMessageBox::Ignore);
    box->setDefaultButton(QMessageBox::Ignore);
    box->setEscapeButton(QMessageBox::Ignore);
    box->setAttribute(Qt::WA_DeleteOnClose);
    QObject::connect(box, &QDialog::finished, [state](int button) { take(state, button); });
    QTimer::singleShot(Patience, box, [box] {
        logIgnored();
        box->reject();
    });
    state->box = box;
    box->setModal(true);
    box->show();
}

void SceneQuestion::State::take(const std::shared_ptr<State>& state, int button)
{
    state->isBeingAnswered = true;
    if (button == QMessageBox::Yes) {
        state->answer = Answer();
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
            state->answer = Answer{file};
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

std::optional<SceneQuestion::Answer> SceneQuestion::getAnswer() const
{
    return mp_State->answer.get();
}

bool SceneQuestion::isBeingAnswered() const
{
    return mp_State->isBeingAnswered;
}

} // namespace zeb::gui::indentation
