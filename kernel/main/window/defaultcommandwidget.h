#pragma once

#include <QWidget>

#include <memory>

class QLabel;
class QProgressBar;
class QPushButton;

namespace zeb::main {

class Command;
class CommandProgress;

/// The row of a running command: text, percentage, stop button. Its layout is a QGridLayout whose
/// row 0, column 3 is free for derived rows.
class DefaultCommandWidget : public QWidget
{
    Q_OBJECT
public:
    explicit DefaultCommandWidget(Command* command);
    ~DefaultCommandWidget() override;

    /// Runs on the application thread, like the next two.
    virtual void updateText(const QString& text);
    virtual void commandStarted();
    virtual void commandFinished();

    /// -1 means busy.
    void updateProcessed(int percent);

protected:
    /// Valid in derived rows, whose commands are registered; others may end before their row does.
    Command* mp_Command;

private:
    void stop();

    std::shared_ptr<CommandProgress> mp_Progress;
    QString m_Description;
    QLabel* mp_Text;
    QProgressBar* mp_Bar;
    QPushButton* mp_Stop;
};

} // namespace zeb::main
