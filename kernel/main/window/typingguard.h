#pragma once

#include <QObject>

namespace zeb::main {

/// Gives the letters that the user types to the text, list or choice that has the keyboard, in whatever window. Some of
/// these leave letters alone until there is an editor, and then the shortcuts of the main window would take them.
class TypingGuard : public QObject
{
public:
    using QObject::QObject;

    /// For events of the whole application.
    bool eventFilter(QObject* object, QEvent* event) override;
};

} // namespace zeb::main
