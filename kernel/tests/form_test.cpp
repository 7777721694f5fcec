/*
 * Drives parameter forms, the settings window and single parameter editors through their widgets,
 * by typed text, clicks and triggered actions, and checks what runs as a result. The commands
 * defined here do no real work: Move and Setting append a line to g_Runs, while Measures stores
 * two user settings. They are registered during static initialization, so that the tests can look
 * them up by name. The fixture empties g_Runs and records the ids of settings events for the
 * length of one test. Command objects are reached through ModuleManager and not built by the
 * tests, so a test that changes their parameters has to mind the others.
 */
#include "kernel/events/globalevents.h"
#include "kernel/gui/parameterdelegate.h"
#include "kernel/gui/zfiledialog.h"
#include "kernel/main/command/storedsettingscommand.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/form/notifier.h"
#include "kernel/main/form/parameterform.h"
#include "kernel/main/form/parameterpanel.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/module/modulefactory.h"
#include "kernel/main/parameter/parameter.h"
#include "kernel/main/usersettings.h"
#include "kernel/main/window/settingsview.h"
#include "kernel/tests/testcommand.h"
#include "tests/support/hostedmodules.h"
#include "tests/support/userinput.h"

#include <QLabel>
#include <QTemporaryDir>
#include <QTest>

#include <gmock/gmock.h>

#include <thread>

using namespace zeb::main;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;
using namespace zeb::events;

namespace {

/// What has run, with the texts of its parameters.
std::vector<std::string> g_Runs;

// Joins the command's name and the texts of the selected set's parameters with bars, in the order
// of the set. A set without parameters leaves the bare name, as in "move".
void noteRun(Command& command)
{
    // The list starts with one element, the name, so the join below needs no special case for an
    // empty parameter list.
    QStringList texts{command.getName()};
    for (AbstractParameter* parameter : command.getSelectedParameterSet()->getParameterList())
        texts.append(parameter->toString());
    g_Runs.push_back(texts.join('|').toStdString());
}

CommandGUIDescriptor* createEntry(CommandGUIDescriptor::GUIFLAG flag, const QString& command)
{
    return new CommandGUIDescriptor(flag, "Test", 0, command, command, nullptr);
}

// Offers three parameter sets whose ids 3, 7 and 8 differ from their positions 0, 1 and 2, so that
// a mix-up of id and index shows in the tests.
class Move : public Command
{
public:
    Move()
        : Command(new CommandDescriptor("", "move"), createEntry(CommandGUIDescriptor::MENU, "move"))
    {
        m_ExecutionMode = Application;
        ParameterSet byName(3, "By name");
        byName.addParameter(new Parameter<QString>("name", ""));
        byName.addParameter(new Parameter<double>("distance", ""));
        // This set has no name of its own; the form is expected to list it under "number", the
        // name of its parameter.
        ParameterSet byNumber(7, "");
        byNumber.addParameter(new Parameter<int>("number", ""));
        const ParameterSet all(8, "All");
        getParameterSets() = {byName, byNumber, all};

        // A second entry for the same command, limited to the empty set. Triggering it leaves
        // nothing to ask, whereas the menu entry offers a choice of sets.
        getCommandGUIDescriptors().push_back(createEntry(CommandGUIDescriptor::TOOLBAR, "move"));
        getCommandGUIDescriptors().back()->useOnly({all});
    }
    void execute() override { noteRun(*this); }
};

// A template because registration takes a type per command: the number makes five distinct classes
// with the names setting1 to setting5 out of one definition.
template <int Number>
class Setting : public SettingsCommand
{
public:
    Setting()
        : SettingsCommand(new CommandDescriptor("", QString("setting%1").arg(Number)),
                          createEntry(CommandGUIDescriptor::SETTINGS, QString("setting%1").arg(Number)))
    {
        // Numbers 4 and 5 go to the page "Settings" and 1 to 3 stay where the base class puts
        // them, so the tests have fields on two pages.
        if (Number > 3)
            m_SettingsPage = "Settings";
        auto* const value = new Parameter<int>(QString("value %1").arg(Number), "");
        // The default has to be set on the parameter before the set is stored below; it is the
        // value against which an entry counts as changed.
        value->setDefaultParameterForDefaultGUI("1");
        ParameterSet set(0, "");
        set.addParameter(value);
        getParameterSets().push_back(set);
    }
    void execute() override
    {
        noteRun(*this);
        // Fired just when the flag is set. This lets a window that runs several settings announce
        // them with one event, while a command run by itself still announces its own change.
        if (m_NotifySettingsChanged)
            EventManager::fireEvent(Event(SETTINGS_CHANGED, nullptr, nullptr));
    }
};

constexpr UserSetting<int> Size{"settings/testsize", 1};
constexpr UserSetting<int> Weight{"settings/testweight", 1};

/// Takes both numbers or none.
class Measures : public StoredSettingsCommand
{
public:
    Measures()
        : StoredSettingsCommand(new CommandDescriptor("", "setmeasures"), "Test", 0, "setmeasures", "")
    {
        // The condition is checked for size alone: 0 is refused with this text, 2 is accepted.
        // Weight has no condition, yet must not be stored when size is refused.
        add(Size, "size", "").refuseUnless([](int size) { return size > 0; }, "Nothing is that small");
        add(Weight, "weight", "");
    }
};

class TestModule : public Module
{
public:
    using Module::Module;
    static InformationObject* createInformation() { return new InformationObject("", "Test", QIcon()); }
};

// Registers the types from left to right and stops at the first one that reports false. The bool
// result allows the call to stand in the initializer of a constant.
template <class... C>
bool registerCommands()
{
    return (SingleModuleFactory<TestModule>::registerCommand<C>() && ...);
}

// Variables in one source file are initialized in the order of their definition, so the commands
// are registered before the module is hosted by the next constant. Swapping the two would host the
// module first.
const bool g_Registered =
    registerCommands<Move, Setting<1>, Setting<2>, Setting<3>, Setting<4>, Setting<5>, Measures>();
const auto* const g_Environment = zeb::test::hostModules<TestModule>();

/// The editor beside a label.
QWidget* findField(QWidget* window, const QString& label)
{
    // The text must match exactly, and the first match wins, so labels have to be unique over all
    // pages of a window. The buddy is the widget that Qt ties to a label for keyboard access;
    // without a matching label the result is null.
    for (const QLabel* candidate : window->findChildren<QLabel*>())
        if (candidate->text() == label)
            return candidate->buddy();
    return nullptr;
}

// The buddy may be the line edit itself or a composite editor that contains one, such as a line
// with a button. The label must exist, because the second search starts from the field found.
QLineEdit* findLine(QWidget* window, const QString& label)
{
    QWidget* const field = findField(window, label);
    auto* const line = qobject_cast<QLineEdit*>(field);
    return line ? line : field->findChild<QLineEdit*>();
}

// Selecting first makes the keys replace the old text instead of adding to it. Key events are used
// rather than setText because a line edit reports textEdited for them alone, which is how typed
// text can be told from text set by the program.
void enter(QWidget* window, const QString& label, const QString& text)
{
    QLineEdit* const line = findLine(window, label);
    line->selectAll();
    QTest::keyClicks(line, text);
}

// The click is handled before this returns, so its effects can be checked right after. Qt ignores
// click() on a disabled button.
void press(QWidget* window, QDialogButtonBox::StandardButton button)
{
    window->findChild<QDialogButtonBox*>()->button(button)->click();
}

// Google Test builds a new fixture for a test, so events starts empty, whereas g_Runs is global
// and has to be cleared by the constructor.
class Form : public testing::Test
{
protected:
    Form()
    {
        g_Runs.clear();
        for (const unsigned long id : {SETTINGS_CHANGED, RESET_SETTINGS}) {
            // The function captures this fixture, which is also passed as the owner at
            // registration. The destructor unregisters by that owner; otherwise a later event
            // would call into a destroyed object.
            const auto note = [this](const Event* event) { events.push_back(event->getID()); };
            EventManager::registerEventFunction(id, new EventManager::Function(note), this, nullptr);
        }
    }
    ~Form() override { EventManager::unregisterAllEventFunctionsOf(this); }

    /// The entry of the command's menu, tool bar or settings page.
    static CommandGUIDescriptor& getEntry(const QString& command, int flag)
    {
        // Takes the first entry with the flag. A missing one ends in an exception, which fails the
        // test at once, so callers can use the reference without a check.
        for (CommandGUIDescriptor* entry : ModuleManager::getCommand(command)->getCommandGUIDescriptors())
            if (entry->getGUIFlag() == flag)
                return *entry;
        throw std::out_of_range("No such entry");
    }

    // Triggers the menu action as a user would and returns null if that brought up no visible
    // form.
    static ParameterForm* openForm()
    {
        getEntry("move", CommandGUIDescriptor::MENU).getQAction()->trigger();
        return findForm();
    }

    // Visibility decides, not existence: a closed form that is still a child of the main window is
    // passed over. Tests therefore read a null result as "closed or not opened".
    static ParameterForm* findForm()
    {
        for (ParameterForm* form : Overseer::getMainWindow()->findChildren<ParameterForm*>())
            if (form->isVisible())
                return form;
        return nullptr;
    }

    // Opens the window by the script command with the page as its argument. The view is returned
    // whether it is visible or not, so a caller who cares has to check that.
    static SettingsView* openSettings(const QString& page)
    {
        Overseer::executeNativeCommand(QString("viewsettings(%1)").arg(page));
        return Overseer::getMainWindow()->findChild<SettingsView*>();
    }

    std::vector<unsigned long> events;
};

} // namespace

TEST_F(Form, RunsTheCommandWithWhatWasEntered)
{
    ParameterSet& byName = ModuleManager::getCommand("move")->getParameterSets().front();
    // The default goes to the first parameter of the first set, the name, before the form is
    // opened, and is expected in its field.
    byName.getParameterList().front()->setDefaultParameterForDefaultGUI("Model 1");
    ParameterForm* const form = openForm();
    ASSERT_TRUE(form);
    EXPECT_EQ(findLine(form, "name")->text(), "Model 1");

    // What does not convert is explained, and nothing runs.
    enter(form, "distance", "wide");
    press(form, QDialogButtonBox::Ok);
    EXPECT_TRUE(form->isVisible());
    EXPECT_THAT(g_Runs, IsEmpty());

    // The text that arrives is the converted value: "2.50" becomes "2.5". The brackets and the
    // comma in the name must not be taken for syntax, so noteRun yields "move|[a],b|2.5".
    enter(form, "distance", "2.50");
    enter(form, "name", "[a],b");
    press(form, QDialogButtonBox::Ok);
    EXPECT_FALSE(findForm());
    EXPECT_THAT(g_Runs, ElementsAre("move|[a],b|2.5"));
}

TEST_F(Form, RunsTheChosenSet)
{
    ParameterForm* const form = openForm();
    auto* const choice = form->findChild<QComboBox*>();
    EXPECT_EQ(choice->itemText(1), "number");
    // Index 1 is the set with the id 7, which the last check expects as the selected one.
    choice->setCurrentIndex(1);
    enter(form, "number", "4");
    press(form, QDialogButtonBox::Ok);
    EXPECT_THAT(g_Runs, ElementsAre("move|4"));
    EXPECT_EQ(ModuleManager::getCommand("move")->getSelectedID(), 7);
}

TEST_F(Form, AsksBeforeAFileIsReplacedWhoseNameWasTyped)
{
    const QTemporaryDir folder;
    // The name already has a dot, but "2" is not the filter's extension, so the result must be
    // "view.2.png" and not "view.2".
    const QString path = folder.filePath("view.2");
    FileParameterPanelFactory dialogs(
        [] { return new zeb::util::ZFileDialog(QFileDialog::AcceptSave, "Save", {"PNG-File (*.png)"}); });
    AbstractParameter* const name =
        ModuleManager::getCommand("move")->getParameterSets().front().getParameterList().front();
    // The factory is needed while the form builds its editors. It is taken away right after
    // opening, because it is local to this test while the command's parameter is not.
    name->setParameterPanelFactory(&dialogs);
    ParameterForm* const form = openForm();
    name->setParameterPanelFactory(nullptr);
    enter(form, "distance", "1");
    enter(form, "name", path);

    // Opening for writing creates an empty file, and the temporary QFile closes it at the end of
    // the statement. It has the completed name, so the question can arise only if the extension is
    // added before looking for the file.
    ASSERT_TRUE(QFile(path + ".png").open(QIODevice::WriteOnly));
    const auto run = [form] { press(form, QDialogButtonBox::Ok); };
    // The click is passed as a function because the box appears while the click is being handled.
    // "No" must leave the form open and run nothing; "Yes" then runs the command with the
    // completed path.
    EXPECT_EQ(zeb::test::answerBox(QMessageBox::No, run), path + ".png already exists.\nDo you want to replace it?");
    EXPECT_TRUE(form->isVisible());
    EXPECT_THAT(g_Runs, IsEmpty());
    zeb::test::answerBox(QMessageBox::Yes, run);
    EXPECT_THAT(g_Runs, ElementsAre("move|" + path.toStdString() + ".png|1"));
}

TEST_F(Form, IsNotShownWhenThereIsNothingToAsk)
{
    // The tool bar entry is limited to the set without parameters, so the command runs at once and
    // notes nothing but its name.
    getEntry("move", CommandGUIDescriptor::TOOLBAR).getQAction()->trigger();
    EXPECT_FALSE(findForm());
    EXPECT_THAT(g_Runs, ElementsAre("move"));
}

TEST_F(Form, SettingsChangeTogether)
{
    SettingsView* const view = openSettings("Settings");
    ASSERT_TRUE(view && view->isVisible());
    EXPECT_EQ(view->findChild<QTabWidget*>()->currentIndex(), 1);
    // The fields lie on two pages. findChildren also yields widgets on a tab that is not in front,
    // so no page has to be switched.
    for (const char* value : {"1", "2", "3", "4", "5"})
        enter(view, QString("value %1").arg(value), "7");
    // One text that is not a number must hold back the four valid changes too, not just its own.
    enter(view, "value 5", "many");
    press(view, QDialogButtonBox::Ok);
    EXPECT_TRUE(view->isVisible());
    EXPECT_THAT(g_Runs, IsEmpty());

    enter(view, "value 5", "8");
    press(view, QDialogButtonBox::Ok);
    EXPECT_FALSE(view->isVisible());
    // The order in which the commands run is left open, but five changes must yield a single
    // event.
    EXPECT_THAT(g_Runs, UnorderedElementsAre("setting1|7", "setting2|7", "setting3|7", "setting4|7", "setting5|8"));
    EXPECT_THAT(events, ElementsAre(SETTINGS_CHANGED));

    // Unchanged ones don't run; from elsewhere each command announces its own change.
    press(openSettings("Global"), QDialogButtonBox::Ok);
    EXPECT_EQ(events.size(), 1u);
    Overseer::executeNativeCommand("setting1(2)");
    EXPECT_EQ(events.size(), 2u);
}

TEST_F(Form, ASettingThatWouldBeRefusedKeepsTheWindowOpen)
{
    SettingsView* const view = openSettings("Global");
    enter(view, "value 1", "6");
    enter(view, "weight", "5");
    enter(view, "size", "0");
    // Qt limits the height to the window's minimum, so this gives the lowest window possible. The
    // reason for the refusal then has to be brought into view.
    view->resize(view->width(), 0);
    press(view, QDialogButtonBox::Ok);
    EXPECT_TRUE(view->isVisible());
    EXPECT_THAT(g_Runs, IsEmpty());
    // Neither the valid value 1 nor the weight may have been applied. The refusal shows up as a
    // label with the text given to refuseUnless.
    const auto labels = view->findChildren<QLabel*>();
    const auto reason = std::find_if(labels.begin(), labels.end(),
                                     [](const QLabel* label) { return label->text() == "Nothing is that small"; });
    ASSERT_NE(reason, labels.end());
    // The window is too low for all settings.
    EXPECT_SOON((*reason)->visibleRegion().isEmpty(), false);

    enter(view, "size", "2");
    press(view, QDialogButtonBox::Ok);
    EXPECT_FALSE(view->isVisible());
    // Measures does not write to g_Runs, so its effect is read from the stored settings, and
    // setting1 is the one run noted.
    EXPECT_EQ(Size.read(), 2);
    EXPECT_EQ(Weight.read(), 5);
    EXPECT_THAT(g_Runs, ElementsAre("setting1|6"));
}

TEST_F(Form, SettingsFollowAnotherProjectButForWhatWasTyped)
{
    SettingsView* const view = openSettings("Settings");
    enter(view, "value 1", "6");
    enter(view, "value 5", "9");
    // New defaults stand in for the values of another project. The event then makes the open
    // window look at them: the untouched value 4 becomes 3, the typed 9 in value 5 stays.
    for (const char* const command : {"setting4", "setting5"})
        ModuleManager::getCommand(command)
            ->getParameterSets()
            .front()
            .getParameterList()
            .front()
            ->setDefaultParameterForDefaultGUI("3");
    EventManager::fireEvent(Event(SETTINGS_CHANGED, nullptr, nullptr));
    EXPECT_SOON(findLine(view, "value 4")->text(), "3");
    EXPECT_EQ(findLine(view, "value 5")->text(), "9");

    // No answer to a question is given in this test, so such questions are switched off before
    // Reset is pressed.
    Overseer::executeNativeCommand("setminorsecurityquestions(0)");
    // Reset acts on the page in front: value 5 drops the typed 9 for 3, while the 6 on the other
    // page remains. Values 4 and 5 then equal their defaults, so OK runs setting1 alone.
    press(view, QDialogButtonBox::Reset);
    EXPECT_EQ(findLine(view, "value 5")->text(), "3");
    EXPECT_EQ(findLine(view, "value 1")->text(), "6") << "on the other page";
    press(view, QDialogButtonBox::Ok);
    EXPECT_THAT(g_Runs, ElementsAre("setting1|6"));
}

TEST_F(Form, SettingsAreLockedWhileACalculationRuns)
{
    SettingsView* const view = openSettings("Settings");
    QPushButton* const ok = view->findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok);
    const auto fire = [](unsigned long id) { EventManager::fireEvent(Event(id, nullptr, nullptr)); };
    // Locks are counted, and a surplus unlock must not go below zero. Counted properly, the four
    // events give 0, 1, 2, 1 and the button stays disabled. If the first one counted as -1, they
    // would end at 0 and enable it too early.
    fire(SETTINGS_UNLOCKED);
    fire(SETTINGS_LOCKED);
    fire(SETTINGS_LOCKED);
    fire(SETTINGS_UNLOCKED);
    // Lets queued reactions to the events run before the button is checked.
    QCoreApplication::processEvents();
    EXPECT_FALSE(ok->isEnabled());
    fire(SETTINGS_UNLOCKED);
    QCoreApplication::processEvents();
    EXPECT_TRUE(ok->isEnabled());

    Overseer::executeNativeCommand("setminorsecurityquestions(0)");
    // Drops what was recorded so far, so that the check below sees just the events of Reset, and
    // in their order.
    events.clear();
    press(view, QDialogButtonBox::Reset);
    EXPECT_THAT(events, ElementsAre(RESET_SETTINGS, SETTINGS_CHANGED));
    view->close();
}

TEST_F(Form, HostSettingsAreKept)
{
    Overseer::executeNativeCommand("setdecimaldelimiter(\",\")");
    EXPECT_EQ(Overseer::getQSettings()->value("settings/setdecimaldelimiter"), ",");
    // The semicolon is not accepted as a delimiter, and the refused call must leave the stored
    // comma as it was.
    Overseer::executeNativeCommand("setdecimaldelimiter(;)");
    EXPECT_EQ(Overseer::getQSettings()->value("settings/setdecimaldelimiter"), ",");
    // The key lacks the "set" of the command, unlike the one above. Values already stored are
    // found under these exact keys.
    Overseer::executeNativeCommand("setminorsecurityquestions(1)");
    EXPECT_TRUE(Overseer::getQSettings()->value("settings/minorsecurityquestions").toBool());
}

TEST_F(Form, EveryEditorGivesTheTextOfItsParameter)
{
    // A default may be given as the shown text or as the value behind it: "Straight" yields 1, and
    // "0" selects "Along the path".
    ComboBoxParameterPanelFactory numbers(std::map<QString, int>{{"Straight", 1}, {"Along the path", 0}});
    ComboBoxParameterPanelFactory texts(std::list<QString>{"x", "y"});
    // 0.15 is the third step of 0.05. In binary floating point 3 * 0.05 is slightly more than
    // 0.15, and that remainder must not appear in the text.
    SliderParameterPanelFactory slider(0, 1, 0.05);
    // The slider comes with its own range and position. With an empty default the 12 set here has
    // to survive.
    SliderParameterPanelFactory ownSlider([] {
        auto* const made = new QSlider;
        made->setRange(10, 20);
        made->setValue(12);
        return made;
    });
    QColorParameterPanelFactory color;

    // One case: the default put into the editor and the text that the parameter must give
    // afterwards. Without a factory the editor depends on the parameter's type.
    struct Editor
    {
        AbstractParameter* parameter;
        ParameterPanelFactory* factory;
        const char* defaultText;
        const char* text;
    };
    const Editor editors[] = {
        {new Parameter<QString>("", ""), nullptr, " a ", " a "},
        {new Parameter<bool>("", ""), nullptr, "true", "1"},
        {new Parameter<double>("", ""), nullptr, "0.10", "0.1"},
        {new Parameter<std::vector<double>>("", ""), nullptr, "[1, 2]", "[1,2]"},
        {new Parameter<int>("", ""), &numbers, "Straight", "1"},
        {new Parameter<int>("", ""), &numbers, "0", "0"},
        {new Parameter<QString>("", ""), &texts, "y", "y"},
        {new Parameter<double>("", ""), &slider, "0.15", "0.15"},
        {new Parameter<int>("", ""), &ownSlider, "", "12"},
        {new Parameter<QColor>("", ""), &color, "red", "#ff0000"},
    };
    // The texts may differ from the defaults where a value has one normal form: "0.10" becomes
    // "0.1" and "red" becomes "#ff0000". A string keeps its outer blanks.
    for (const Editor& editor : editors) {
        // Takes over the parameter allocated in the table. It is declared before the panels, so
        // they are destroyed first and do not outlive what they edit.
        const std::unique_ptr<AbstractParameter> parameter(editor.parameter);
        parameter->setParameterPanelFactory(editor.factory);
        parameter->setDefaultParameterForDefaultGUI(editor.defaultText);
        const std::unique_ptr<ParameterPanel> panel(ParameterPanel::create(parameter.get()));
        EXPECT_TRUE(panel->confirmParameter()) << editor.text;
        panel->setParameter();
        EXPECT_EQ(parameter->toString(), editor.text);

        // The value comes back into a new panel.
        const std::unique_ptr<ParameterPanel> second(ParameterPanel::create(parameter.get()));
        second->updateWidget();
        second->setParameter();
        EXPECT_EQ(parameter->toString(), editor.text);
        parameter->deleteValue();
    }
}

TEST_F(Form, CheckBoxesCarryNoHintsForScripts)
{
    ParameterSet set(0, "");
    // Removing the notes on 0 and 1 leaves nothing of the first and last text. The second keeps
    // its sentence without the bracket, and ": slow" loses its colon and gets a capital.
    for (const char* description : {"0=false, 1=true", "If enabled (1=true, 0=false) it waits", "0=false, 1=true: slow",
                                    "1(activate)\n0(deactivate)"})
        set.addParameter(new Parameter<bool>("name", description));
    // For a number the same kind of note is real information, so it must stay.
    set.addParameter(new Parameter<double>("level", "0=none, 1=all"));
    std::vector<std::string> texts;
    // Labels with a buddy carry the names of parameters; those without one hold the descriptions
    // that are checked here.
    for (const QLabel* label : set.getParameterSetPanel()->findChildren<QLabel*>())
        if (!label->buddy() && !label->text().isEmpty())
            texts.push_back(label->text().toStdString());
    EXPECT_THAT(texts, ElementsAre("If enabled it waits", "Slow", "0=none, 1=all"));
}

TEST_F(Form, MayGoWhileAColourIsTyped)
{
    ParameterSet set(0, "");
    set.addParameter(new Parameter<QColor>("line", ""));
    set.addParameter(new Parameter<QColor>("area", ""));
    QWidget window;
    QWidget* const panel = set.getParameterSetPanel();
    (new QVBoxLayout(&window))->addWidget(panel);
    window.show();
    // A widget has the focus only while its window is the active one.
    QApplication::setActiveWindow(&window);
    auto* const field = panel->findChildren<QLineEdit*>().last();
    field->setFocus();
    ASSERT_TRUE(field->hasFocus());
    // The panel's children are destroyed after its own part is gone, and the focused field loses
    // the focus then. Whatever reacts to that must not use the panel any more. Deletion also
    // removes the panel from the window, which therefore does not delete it again.
    delete panel;
    set.recycle();
}

TEST_F(Form, ScrollingLeavesTheValues)
{
    Parameter<int> number("number", "");
    number.setDefaultParameterForDefaultGUI("5");
    const std::unique_ptr<ParameterPanel> panel(ParameterPanel::create(&number));
    panel->show();
    // Sends one upward notch of a usual wheel, 120 units, straight to the editor and returns the
    // text it then shows.
    const auto scroll = [&] {
        QWheelEvent event({5, 5}, panel->mapToGlobal(QPoint(5, 5)), {}, {0, 120}, Qt::NoButton, Qt::NoModifier,
                          Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(panel->getEditorWidget(), &event);
        return panel->getEnteredText();
    };
    EXPECT_EQ(scroll(), "5");
    panel->activateWindow();
    panel->getEditorWidget()->setFocus();
    // Focus takes effect once the window is active. Without this wait the second scroll could be
    // ignored just like the first, where 5 stays 5, instead of giving 6.
    ASSERT_TRUE(QTest::qWaitForWindowActive(panel.get()));
    EXPECT_EQ(scroll(), "6");
}

TEST_F(Form, ChoicesFollowTheirList)
{
    struct NamesFactory : ParameterPanelFactory
    {
        ParameterPanel* createPanel(AbstractParameter* parameter) override
        {
            auto* const panel = new ComboBoxParameterPanel(parameter, names);
            // Registering the new panel with the factory ties it to the notifier, which is built
            // on the same factory.
            registerPanel(panel);
            return panel;
        }
        std::list<QString> names{"a", "b"};
    };
    NamesFactory factory;
    Notifier notifier(&factory);
    Parameter<QString> name("name", "", "", true, &factory);
    const std::unique_ptr<ParameterPanel> panel(ParameterPanel::create(&name));
    auto* const box = panel->findChild<QComboBox*>();
    // There is no default and nothing has been chosen, so the panel has no value to confirm yet.
    EXPECT_FALSE(panel->confirmParameter());
    box->setCurrentIndex(1);

    factory.names = {"0", "a", "b"};
    // Notification may come from a thread that must not touch widgets, so the box changes when
    // this thread processes its events. Joining first makes sure that the notification has been
    // made by then.
    std::thread([&] { notifier.notify(); }).join();
    QCoreApplication::processEvents();
    EXPECT_EQ(box->count(), 3);
    // The choice is kept by its text: "b" moves from index 1 to 2, and keeping the index would
    // select "a".
    EXPECT_EQ(box->currentText(), "b");
}

TEST_F(Form, TablesEditParametersInTheirCells)
{
    Parameter<int> number("number", "");
    number.castString("5");
    QTableWidget table(1, 1);
    auto* const item = new QTableWidgetItem("5");
    // The cell carries a pointer to the parameter, which has to live as long as it can be edited.
    item->setData(zeb::gui::ParameterDelegate::AbstractParameterRole, QVariant::fromValue<AbstractParameter*>(&number));
    table.setItem(0, 0, item);
    table.setItemDelegate(new zeb::gui::ParameterDelegate(&table));
    table.show();

    // Edits the cell like a user and ends with Return to accept or Escape to give up.
    const auto edit = [&](const char* text, Qt::Key end = Qt::Key_Return) {
        table.editItem(item);
        auto* const line = table.viewport()->findChild<QLineEdit*>();
        line->selectAll();
        QTest::keyClicks(line, text);
        QTest::keyClick(line, end);
        QCoreApplication::processEvents();
        // A closed editor is deleted later, and processEvents does not deliver that deletion here.
        // Sending it explicitly keeps the next call from finding the old line.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    };
    // "x" is no integer: with Return it is reported and the 5 stays, with Escape it goes without a
    // message. A valid 7 is dropped by Escape as well.
    EXPECT_THAT(zeb::test::logOf([&] { edit("x"); }), testing::HasSubstr("\"x\" was not taken over."));
    EXPECT_EQ(item->text(), "5");
    EXPECT_EQ(zeb::test::logOf([&] { edit("x", Qt::Key_Escape); }), "");
    edit("7", Qt::Key_Escape);
    EXPECT_EQ(item->text(), "5");
    edit("12");
    EXPECT_EQ(item->text(), "12");
    // An accepted entry must reach the parameter as well as the text of the cell.
    EXPECT_EQ(number.toString(), "12");
    number.deleteValue();
}
