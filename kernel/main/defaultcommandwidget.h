#pragma once

#include <QWidget>

namespace zeb::main {

class Command;

/// The row of a running command: text, percentage, stop button. Its layout is a QGridLayout whose
/// row 0, column 3 is free for derived rows.
class DefaultCommandWidget : public QWidget
{
    Q_OBJECT
public:
    explicit DefaultCommandWidget(Command* command);
    ~DefaultCommandWidget() override;

    virtual void updateText(const QString& text);
    virtual void commandStarted();
    virtual void commandFinished();

protected:
    Command* mp_Command;

private:
    struct Private;
    Private* mp_Private;
};

} // namespace zeb::main
