#pragma once

#include <QString>

#include <memory>

namespace zeb::main {
class Command;
}

namespace zeb::project {

/// Asks the user whether something from another machine may take the place of the scene, which is saved before. The
/// question stands while this lives, and keeps no thread waiting. When the answer is no, or none comes in time, the
/// command that asks is stopped. So it is without a screen that could show the question.
///
/// The user may be typing or moving a model when it comes: it takes no key, and no click in its first moments.
class SceneQuestion
{
public:
    struct Wording
    {
        QString title;
        QString text;
        /// The copy of the scene is called "before …", with the time.
        QString arrival;
        /// For the log, when there is no answer.
        QString whenIgnored;
    };

    /// Not on the application thread. The patience is in milliseconds, 0 for any time.
    SceneQuestion(zeb::main::Command& asker, const Wording& wording, int patience);
    ~SceneQuestion();
    SceneQuestion(const SceneQuestion&) = delete;
    SceneQuestion& operator=(const SceneQuestion&) = delete;

    /// Where to save the scene before it goes; empty as long as it must stay.
    QString getFile() const;
    /// The user has begun to answer: he may be choosing a file, and counts on its being saved.
    bool isBeingAnswered() const;

private:
    struct State;

    const std::shared_ptr<State> mp_State;
};

} // namespace zeb::project
