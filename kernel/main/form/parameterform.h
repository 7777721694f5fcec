#pragma once

#include "kernel/main/parameter/parameterset.h"

#include <QDialog>

#include <deque>

class QLayout;
class QStackedWidget;

namespace zeb::main {

class Command;
class CommandGUIDescriptor;

/// Asks for the parameters of a command and runs it. Made by Command::getGUIWindow(); show() is all
/// that is left to do, and the form deletes itself when it is closed.
class ParameterForm : public QDialog
{
    Q_OBJECT
public:
    /// Offers the sets of the entry, or all sets of the command when the entry is null or names none.
    explicit ParameterForm(Command* command, CommandGUIDescriptor* entry = nullptr, QWidget* parent = nullptr);

    /// Whether the command has something to ask for; otherwise it runs at once.
    static bool isNeeded(Command* command, CommandGUIDescriptor* entry);

    /// Runs the command with the chosen set; a text that does not convert keeps the form open.
    void accept() override;

private:
    QLayout* createSetChoice();

    Command* mp_Command;
    std::deque<ParameterSet> m_Sets;
    QStackedWidget* mp_Pages;
};

} // namespace zeb::main
