#pragma once

#include <QString>

#include <memory>
#include <optional>

namespace zeb::main {
class Command;
}

namespace zeb::gui::indentation {

/// Asks the user whether a job from another machine may take the place of his scene. The question stands while this
/// lives, and nobody waits for it. When he does not want to, or says nothing for a minute, the command that asks is
/// stopped. So it is where nobody can see the question.
class SceneQuestion
{
public:
    struct Answer
    {
        /// Where to save the scene before; empty when it may go as it is.
        QString file;
    };

    /// Not on the application thread.
    explicit SceneQuestion(zeb::main::Command& asker);
    ~SceneQuestion();
    SceneQuestion(const SceneQuestion&) = delete;
    SceneQuestion& operator=(const SceneQuestion&) = delete;

    /// None as long as there is none that lets the job in.
    std::optional<Answer> getAnswer() const;
    /// The user has begun to answer: he may be choosing a file, and counts on its being saved.
    bool isBeingAnswered() const;

private:
    struct State;

    const std::shared_ptr<State> mp_State;
};

} // namespace zeb::gui::indentation
