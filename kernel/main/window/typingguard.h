#pragma once

#include <QObject>

class QAbstractItemView;

namespace zeb::main {

/// Gives what the user types to the text, list or choice that has the keyboard, in whatever window. Some of these leave
/// letters alone until there is an editor, or copying to texts that can be changed, and then the shortcuts of the main
/// window would take the keys.
class TypingGuard : public QObject
{
public:
    explicit TypingGuard(QObject* parent);

    /// For a list of what the shortcuts of the main window work on: there letters look for no row.
    static void keepShortcuts(QAbstractItemView& view);

    /// For events of the whole application.
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    void dropHalfShortcut();
};

} // namespace zeb::main
