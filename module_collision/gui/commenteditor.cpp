/*
 * Hands the whole text to a callback on each change by the user, and asks for little height so
 * that it fits into tight layouts.
 */
#include "module_collision/gui/commenteditor.h"

namespace zeb::gui::collision {

CommentEditor::CommentEditor(const QString& name, const std::function<void(const QString&)>& store)
{
    setObjectName(name);
    setAcceptRichText(false);
    setTabChangesFocus(true);
    connect(this, &QTextEdit::textChanged, this, [this, store] { store(toPlainText()); });
}

void CommentEditor::showComment(const QString& comment)
{
    // Without the blocker, setPlainText would emit textChanged and store the shown comment as if
    // it had been typed.
    const QSignalBlocker blocker(this);
    if (comment != toPlainText())
        setPlainText(comment);
}

QSize CommentEditor::sizeHint() const
{
    return minimumSizeHint() + QSize(0, fontMetrics().lineSpacing());
}

QSize CommentEditor::minimumSizeHint() const
{
    const int margins = 2 * (frameWidth() + int(document()->documentMargin()));
    return {20 * fontMetrics().averageCharWidth(), fontMetrics().lineSpacing() + margins + 3};
}

} // namespace zeb::gui::collision
