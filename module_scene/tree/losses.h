#pragma once

#include <QSet>
#include <QStringList>

#include <functional>

namespace zeb::scene {

/// What is about to happen to the scene: elements of these types come, or go.
struct SceneChange
{
    enum Kind { Added, Removed };

    bool concerns(const QString& type) const { return types.contains(type); }

    Kind kind;
    QSet<QString> types;
};

/// How a module says what it holds that no longer fits the scene after a change, and that it then drops. So the user
/// can be asked before, by commands that know none of the modules.
///
///     zeb::scene::LossTeller m_Losses{20, [this](const SceneChange& change) { … }};
class LossTeller
{
public:
    /// Names it in a few words, as in "54 time steps"; an empty text when nothing would go. Called on any thread,
    /// with no lock held, so it may wait for work in hand.
    using Function = std::function<QString(const SceneChange& change)>;

    /// What has a lower position is named first.
    LossTeller(int position, Function tell);
    ~LossTeller();
    LossTeller(const LossTeller&) = delete;
    LossTeller& operator=(const LossTeller&) = delete;
};

/// What all modules together would drop; nothing when the user loses none of his work by it.
QStringList findLosses(const SceneChange& change);

/// "one savepoint" or "%1 savepoints" with the number; an empty text for none.
QString describeCount(std::size_t count, const QString& one, const QString& many);
/// "a, b and c".
QString joinTexts(const QStringList& texts);

} // namespace zeb::scene
