#pragma once

#include "kernel/main/parameter/parameterset.h"

#include <QAction>
#include <QIcon>
#include <QKeySequence>

#include <boost/function.hpp>

#include <list>
#include <memory>

namespace zeb::main {

class Command;

/// One entry in a menu, tool bar or settings page. It makes its QAction at once, so it is built
/// on the application thread only. Functions that change it work from any thread and never wait.
class CommandGUIDescriptor
{
public:
    enum GUIFLAG { MENU = 1, TOOLBAR = 2, CONTEXTMENU = 4, SETTINGS = 8, WELCOME = 16 };
    typedef boost::function<void(QAction*, CommandGUIDescriptor*)> GUIOpenFunction;

    /// Takes the icon, which may be null.
    CommandGUIDescriptor(GUIFLAG flag, const QString& group, int position, const QString& commandName,
                         const QString& text, QIcon* icon);
    ~CommandGUIDescriptor();
    CommandGUIDescriptor(const CommandGUIDescriptor&) = delete;
    CommandGUIDescriptor& operator=(const CommandGUIDescriptor&) = delete;

    QAction* getQAction() const;
    int getGUIFlag() const;
    QString getGroup() const;
    int getPosition() const;
    QString getCommandName() const;
    /// The text of the entry.
    QString getNameOnGUI() const;

    /// The keys may be two strokes, one after the other.
    void setShortcut(const QKeySequence& keys);
    /// This entry only; disabling the whole command overrides it.
    void enableQAction(bool enable);
    /// Runs nothing.
    void setChecked(bool checked);
    bool isChecked() const;
    void setText(const QString& text);

    /// Offers only these sets of the command.
    void useOnly(const std::list<ParameterSet>& sets);
    const std::list<ParameterSet>& getOfferedSets() const;

    /// Runs instead of the command when the entry is triggered.
    void setGUIOpenFunction(const GUIOpenFunction& function);
    const GUIOpenFunction& getGUIOpenFunction() const;

private:
    friend class Command;
    /// Greyed with the whole command.
    void setCommandDisabled(bool disabled);

    struct State;
    std::shared_ptr<State> mp_State;
};

} // namespace zeb::main
