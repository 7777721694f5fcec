#include "kernel/main/window/commandinput.h"

#include "kernel/main/command/command.h"
#include "kernel/main/module/module.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/startbyhand.h"

#include <QAbstractItemView>
#include <QCompleter>
#include <QFontDatabase>
#include <QKeyEvent>
#include <QStringListModel>

namespace zeb::main {

namespace {

QStringList getCommandNames()
{
    QStringList names;
    for (const Module* module : ModuleManager::getModules())
        for (const auto& command : module->getCommands())
            names.append(command->getName());
    names.sort();
    return names;
}

} // namespace

CommandInput::CommandInput(QWidget* parent)
    : QLineEdit(parent)
    , mp_Names(new QStringListModel(this))
{
    setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    setPlaceholderText(tr("Command"));
    auto* const completer = new QCompleter(mp_Names, this);
    completer->setCaseSensitivity(Qt::CaseInsensitive);
    setCompleter(completer);
    connect(this, &QLineEdit::returnPressed, this, &CommandInput::run);
}

/// Modules may have come since the last time. The list of names itself also gives the focus back, and new names would
/// lose the one that was chosen there.
void CommandInput::focusInEvent(QFocusEvent* event)
{
    if (const QStringList names = getCommandNames(); names != mp_Names->stringList())
        mp_Names->setStringList(names);
    QLineEdit::focusInEvent(event);
}

void CommandInput::keyPressEvent(QKeyEvent* event)
{
    // Enter in the list of names takes the chosen one; the arguments are still to come.
    const QAbstractItemView* const names = completer()->popup();
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (names->isVisible() && names->currentIndex().isValid() && isEnter)
        event->ignore();
    else if (event->key() == Qt::Key_Up)
        showFormer(-1);
    else if (event->key() == Qt::Key_Down)
        showFormer(1);
    else
        QLineEdit::keyPressEvent(event);
}

void CommandInput::run()
{
    const QString command = text().trimmed();
    clear();
    if (command.isEmpty())
        return;
    m_Former.removeAll(command);
    m_Former.append(command);
    m_Shown = m_Former.size();
    Overseer::getOutputConsole()->appendText("> " + command);
    startByHand(command);
}

void CommandInput::showFormer(int step)
{
    const int next = qBound(0, m_Shown + step, m_Former.size());
    if (next == m_Shown)
        return;
    if (m_Shown == m_Former.size())
        m_New = text();
    m_Shown = next;
    setText(m_Former.value(next, m_New));
}

} // namespace zeb::main
