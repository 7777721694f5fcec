#pragma once

#include <QObject>

#include <memory>

namespace zeb::main {
class Command;
}

namespace zeb::gui::indentation {

/// Asks the user whether a job from another machine may take the place of the scene. The question stands while this
/// lives, and keeps no thread waiting. When the answer is no, or none comes for a minute, the command that asks is
/// stopped. So it is without a screen that could show the question.
///
/// The user may be typing or moving a model when it comes: it takes no key, and no click in its first moments.
class SceneQuestion
{
public:
    /// Not on the application thread.
    explicit SceneQuestion(zeb::main::Command& asker);
    ~SceneQuestion();
    SceneQuestion(const SceneQuestion&) = delete;
    SceneQuestion& operator=(const SceneQuestion&) = delete;

    /// Where to save the scene before it goes; empty as long as the job is not let in.
    QString getFile() const;
    /// The user has begun to answer: he may be choosing a file, and counts on its being saved.
    bool isBeingAnswered() const;

private:
    struct State;

    const std::shared_ptr<State> mp_State;
};

} // namespace zeb::gui::indentation
