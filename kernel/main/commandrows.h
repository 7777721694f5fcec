#pragma once

#include <QWidget>

namespace zeb::main {

class Command;

/// The rows of all running commands, shown in the main window.
class CommandRows : public QWidget
{
    Q_OBJECT
public:
    explicit CommandRows(QWidget* parent = nullptr);
    ~CommandRows() override;

    /// Application thread. A row goes before its command may be deleted.
    static void add(Command* command);
    static void remove(Command* command);
};

} // namespace zeb::main
