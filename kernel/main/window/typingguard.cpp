#include "kernel/main/window/typingguard.h"

#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTextEdit>

QT_BEGIN_NAMESPACE
/// Qt's own library for tests declares it likewise; nothing else reaches the shortcuts.
Q_GUI_EXPORT bool qt_sendShortcutOverrideEvent(QObject* receiver, ulong timestamp, int key,
                                               Qt::KeyboardModifiers modifiers, const QString& text = QString(),
                                               bool isRepeated = false, ushort count = 1);
QT_END_NAMESPACE

namespace zeb::main {

namespace {

constexpr char ShortcutsProperty[] = "keepsShortcuts";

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

/// One that leaves its letters to no shortcut.
bool isPlainList(const QObject& object)
{
    return isAnyOf<QAbstractItemView>(object) && !object.property(ShortcutsProperty).toBool();
}

/// Also a text that cannot be changed now: a user who types into it by mistake wants no command to run.
bool takesLetters(const QObject& object)
{
    return isAnyOf<QLineEdit, QTextEdit, QPlainTextEdit, QAbstractSpinBox, QComboBox>(object) || isPlainList(object);
}

/// Fields that can be changed see to it themselves.
bool isCopied(const QObject& object, const QKeyEvent& key)
{
    const auto* const label = qobject_cast<const QLabel*>(&object);
    return (key.matches(QKeySequence::Copy) || key.matches(QKeySequence::SelectAll)) &&
           (isAnyOf<QTextEdit, QPlainTextEdit>(object) || isPlainList(object) || (label && label->hasSelectedText()));
}

/// A list looks for the letters in the column of its current cell, which may hold marks or colours only. An empty cell
/// that can be edited is about to get its text.
void goToText(QAbstractItemView& view)
{
    const QModelIndex cell = view.currentIndex();
    const auto hasText = [](const QModelIndex& index) { return !index.data().toString().isEmpty(); };
    if (!cell.isValid() || hasText(cell) || cell.flags() & Qt::ItemIsEditable)
        return;
    for (int column = 0; column < view.model()->columnCount(cell.parent()); ++column)
        if (const QModelIndex other = cell.sibling(cell.row(), column); hasText(other))
            return view.selectionModel()->setCurrentIndex(other, QItemSelectionModel::NoUpdate);
}

} // namespace

TypingGuard::TypingGuard(QObject* parent)
    : QObject(parent)
{
    connect(qApp, &QApplication::focusChanged, this, &TypingGuard::dropHalfShortcut);
}

void TypingGuard::keepShortcuts(QAbstractItemView& view)
{
    view.setProperty(ShortcutsProperty, true);
}

bool TypingGuard::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() != QEvent::ShortcutOverride)
        return false;
    const auto& key = *static_cast<QKeyEvent*>(event);
    const bool isLetter = isTyped(key) && takesLetters(*object);
    if (!isLetter && !isCopied(*object, key))
        return false;
    if (auto* const view = qobject_cast<QAbstractItemView*>(object); view && isLetter)
        goToText(*view);
    event->accept();
    return true;
}

/// The first half of a shortcut of two strokes takes the next key wherever that is typed: a digit would be missing from
/// a number, and "paste" would open a window. No shortcut has this key.
void TypingGuard::dropHalfShortcut()
{
    qt_sendShortcutOverrideEvent(this, 0, Qt::Key_F35, Qt::NoModifier);
}

} // namespace zeb::main
