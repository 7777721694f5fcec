#pragma once

#include <QPlainTextEdit>

namespace zeb::main {

/// The lines that the program writes for its user.
class ConsoleView : public QPlainTextEdit
{
    Q_OBJECT
public:
    explicit ConsoleView(QWidget* parent = nullptr);
    ~ConsoleView() override;

    /// From any thread, also before there is a view; never waits.
    static void append(const QString& line);

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    static void showPending();
    void showLines(const QStringList& lines);
};

} // namespace zeb::main
