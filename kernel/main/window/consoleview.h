#pragma once

#include <QPlainTextEdit>

#include <deque>
#include <functional>

namespace zeb::main {

/// The lines that the program writes for its user.
class ConsoleView : public QPlainTextEdit
{
    Q_OBJECT
public:
    enum Kind { Message, Warning, Error };

    explicit ConsoleView(QWidget* parent = nullptr);
    ~ConsoleView() override;

    /// From any thread, also before there is a view; never waits. Not for texts of strangers.
    static void append(const QString& line, Kind kind = Message);

signals:
    /// The last of the warnings and errors that have just come.
    void problemShown(const QString& line);

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    struct Line
    {
        QString text;
        Kind kind;
    };
    struct Pending;

    /// Keeps the newest line in sight, unless the user has scrolled away from it.
    void followEndDuring(const std::function<void()>& change);
    static void showPending();
    void showLines(const std::deque<Line>& lines);
};

} // namespace zeb::main
