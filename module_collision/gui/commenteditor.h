#pragma once

#include <QTextEdit>

namespace zeb::gui::collision {

/// A few lines of plain text, which are stored as they are typed.
class CommentEditor : public QTextEdit
{
public:
    CommentEditor(const QString& name, const std::function<void(const QString&)>& store);

    /// Stores nothing, and leaves the cursor alone when it is the text that is shown already.
    void showComment(const QString& comment);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;
};

} // namespace zeb::gui::collision
