#include "kernel/main/window/typingguard.h"

#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QComboBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTextEdit>

namespace zeb::main {

namespace {

bool isTyped(const QKeyEvent& key)
{
    return !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier)) && !key.text().isEmpty() &&
           key.text().front().isPrint();
}

template <class... Types>
bool isAnyOf(const QObject& object)
{
    return (qobject_cast<const Types*>(&object) || ...);
}

/// Also a text that cannot be changed now: a user who types into it by mistake wants no command to run.
bool takesLetters(const QObject& object)
{
    if (const auto* const view = qobject_cast<const QAbstractItemView*>(&object))
        return view->editTriggers() & QAbstractItemView::AnyKeyPressed &&
               view->currentIndex().flags() & Qt::ItemIsEditable;
    return isAnyOf<QLineEdit, QTextEdit, QPlainTextEdit, QAbstractSpinBox, QComboBox>(object);
}

} // namespace

bool TypingGuard::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() != QEvent::ShortcutOverride || !isTyped(*static_cast<QKeyEvent*>(event)) ||
        !takesLetters(*object))
        return false;
    event->accept();
    return true;
}

} // namespace zeb::main
