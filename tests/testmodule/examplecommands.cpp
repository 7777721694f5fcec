/*
 * Provides sample commands that fill menus, tool bars, settings, panels and workspace windows, one
 * that works for a while and one that throws. When the code is loaded, registerAll hands a creator
 * function for each command to the factory. A creator builds the command, whose constructor sets
 * up its entries, parameters or panels; execute does the rest later, in several cases just a line
 * on the console. Panel factories are passed to parameters by address, so they live as members of
 * the command or as a static.
 */
#include "kernel/exception.h"
#include "kernel/gui/zfiledialog.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/settingscommand.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/module/modulefactory.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameter.h"

#include <QFormLayout>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QTableWidget>
#include <QTreeWidget>

using namespace zeb::main;

namespace zeb::test {

namespace {

constexpr auto Menu = CommandGUIDescriptor::MENU;
constexpr auto ToolBar = CommandGUIDescriptor::TOOLBAR;
constexpr auto ContextMenu = CommandGUIDescriptor::CONTEXTMENU;

// One row of the table below, which makeEntry turns into a descriptor.
struct Entry
{
    CommandGUIDescriptor::GUIFLAG flag;
    const char* group;
    int position;
    const char* text;
    const char* icon;
    // In the notation of QKeySequence: a comma separates strokes that follow one another, so
    // "Ctrl+D, N" is Ctrl+D and then N.
    const char* shortcut;
};

/// As many entries as the whole program has, in the same groups.
const Entry Entries[] = {
    {Menu, "File", 0, "Load model", "fileopen", "Ctrl+L"},
    {Menu, "File", 10, "Save model", "executescript", "Ctrl+S"},
    {Menu, "Project", 0, "New project", "about", "Ctrl+Shift+N"},
    {Menu, "Project", 10, "Load project", "fileopen", "Ctrl+Shift+L"},
    {Menu, "Project", 20, "Save project", "executescript", "Ctrl+Shift+S"},
    {Menu, "Scene", 10, "Add light source", "about", ""},
    {Menu, "Scene", 20, "Open scene window", "windowtabs", "V"},
    {Menu, "Scene", 40, "Show selected", "windowtile", "F"},
    {Menu, "Scene", 100, "Measure", "settings", "M"},
    {Menu, "Diagram", 10, "Create diagram", "windowtile", "Ctrl+D, N"},
    {Menu, "Trajectory", 0, "Import points", "fileopen", ""},
    {Menu, "Indentation", 0, "Add indentation plane", "windowcascade", "Ctrl+I, P"},
    {Menu, "Grab", 10, "Grab an image", "startmacro", ""},
    {ToolBar, "GENERAL", 0, "Savepoints", "undo", ""},
    {ToolBar, "Grab", 0, "Grab an image", "startmacro", ""},
    {ToolBar, "Element", 10, "Bounding box", "windowtile", "B"},
    {ToolBar, "Element", 20, "Hide element", "stop", "H"},
    {ToolBar, "Element", 25, "Hide contact regions", "about", "Ctrl+C, H"},
    {ToolBar, "Element", 30, "Remove element", "exit", "Shift+Delete"},
    {ToolBar, "Element", 40, "Align models", "redo", ""},
    {ToolBar, "Scene", 0, "Open scene window", "windowtabs", ""},
    {ToolBar, "Scene", 10, "View x-y-plane", "windowtile", ""},
    {ToolBar, "Scene", 20, "View x-z-plane", "windowcascade", ""},
    {ToolBar, "Scene", 30, "View y-z-plane", "windowtabs", ""},
    {ToolBar, "Scene", 40, "Measure", "settings", ""},
    {ToolBar, "Collision", 90, "Collision groups", "about", "Ctrl+C, V"},
    {ToolBar, "Collision", 100, "Delete time steps", "exit", ""},
    {ToolBar, "Collision", 110, "Activate collision", "startmacro", "Ctrl+C, A"},
    {ToolBar, "Selection Mode", 0, "Select nothing", "stop", "Ctrl+1"},
    {ToolBar, "Selection Mode", 1, "Select elements", "windowtile", "Ctrl+2"},
    {ToolBar, "Selection Mode", 2, "Select faces", "windowcascade", "Ctrl+3"},
    {ToolBar, "Selection Mode", 3, "Select points", "about", "Ctrl+4"},
    {ToolBar, "Selection Mode", 10, "Clear selection", "exit", "Ctrl+0"},
    {ToolBar, "Drawing", 10, "Line through the selected points", "redo", ""},
    {ToolBar, "Trajectory", 10, "Add path point", "startmacro", "Ctrl+P, A"},
    {ToolBar, "Trajectory", 40, "Simple mode", "", ""},
    {ToolBar, "Trajectory", 50, "Play trajectory path", "executescript", "Ctrl+P, P"},
    {ToolBar, "Trajectory", 60, "Advanced mode", "", ""},
    {ToolBar, "Indentation", 0, "Grid jobs", "windowtile", ""},
    {ToolBar, "Fitting Tools", 0, "Fit to plane", "windowcascade", ""},
    {ToolBar, "Fitting Tools", 10, "Fit to line", "redo", ""},
    {ContextMenu, "scenetree", 0, "Hide element", "stop", ""},
    {ContextMenu, "scenetree", 30, "Remove element", "exit", ""},
    {ContextMenu, "scenetree", 140, "Colour of time steps", "settings", ""},
};

// The command is passed by name, and callers give the name that their own CommandDescriptor bears.
// That lets many entries lead to one command.
CommandGUIDescriptor* makeEntry(const Entry& entry, const QString& command)
{
    // An empty string starts with its terminating zero, so "Simple mode" gets a null icon, while
    // "stop" becomes :/image/stop.png.
    QIcon* icon = *entry.icon ? new QIcon(QString(":/image/%1.png").arg(entry.icon)) : nullptr;
    auto* descriptor = new CommandGUIDescriptor(entry.flag, entry.group, entry.position, command, entry.text, icon);
    // An empty text makes an empty key sequence, which means no shortcut.
    descriptor->setShortcut(QKeySequence(entry.shortcut));
    return descriptor;
}

/// Fills menus and tool bars, and says on the console that it runs.
class ExampleEntries : public Command
{
public:
    ExampleEntries()
        : Command(new CommandDescriptor("Says which entry was chosen", "exampleentries"))
    {
        m_ExecutionMode = Application;
        // All rows lead to this one command, and execute prints the same line whichever of them
        // was chosen.
        for (const Entry& entry : Entries)
            getCommandGUIDescriptors().push_back(makeEntry(entry, "exampleentries"));
    }
    void execute() override { qConsole("An example entry was chosen."); }
};

/// A form with every kind of editor.
class ExampleForm : public Command
{
public:
    // The form offers two sets, numbered 0 and 1, and execute prints the number of the selected
    // one.
    ExampleForm()
        : Command(new CommandDescriptor("Asks for every kind of parameter", "exampleform"),
                  makeEntry({Menu, "Tools", 10, "Every kind of parameter", "settings", "Ctrl+Shift+F"}, "exampleform"))
    {
        m_ExecutionMode = Application;
        ParameterSet element(0, "By element");
        element.setShortHelp("Moves an element of the scene, and colours it.");
        // Defaults are given as text whatever the type of the parameter: "1.5" for a double, "1"
        // for a bool. The first four parameters set no panel factory.
        element.addParameter(withDefault(new Parameter<QString>("Name", "Name of the element"), "Model 1"));
        element.addParameter(withDefault(new Parameter<double>("Distance", "Distance in millimetres"), "1.5"));
        element.addParameter(withDefault(new Parameter<int>("Steps", "Number of steps"), "10"));
        element.addParameter(withDefault(new Parameter<bool>("Absolute", "Move to an absolute position"), "1"));
        // Members are constructed before this body runs, so the addresses of the factories
        // declared below can be used here.
        element.addParameter(
            withFactory(new Parameter<QColor>("Colour", "Colour of the element"), "#2a7fbf", &m_Colour));
        // The parameter is an int, but its default is a label. It must be spelled like a key of
        // the map in m_Choice, not like the value 0.
        element.addParameter(withFactory(new Parameter<int>("Mode", "How to move it"), "Along the path", &m_Choice));
        // The default has to lie in the range from 0 to 1 that m_Slider is built with.
        element.addParameter(withFactory(new Parameter<double>("Opacity", "From 0 to 1"), "0.5", &m_Slider));
        ParameterSet file(1, "By file");
        file.addParameter(withFactory(new Parameter<QString>("File", "File with positions"), "", &m_File));
        // The braces copy both sets, so they must be complete by now; a parameter added to the
        // local sets afterwards would be missing from the form.
        getParameterSets() = {element, file};
    }
    void execute() override { qConsole("The form was accepted, set %d.", getSelectedID()); }

private:
    // Returns its argument, so that a new parameter can be set up within the call of addParameter.
    static AbstractParameter* withDefault(AbstractParameter* parameter, const QString& text)
    {
        parameter->setDefaultParameterForDefaultGUI(text);
        return parameter;
    }
    static AbstractParameter* withFactory(AbstractParameter* parameter, const QString& text,
                                          ParameterPanelFactory* factory)
    {
        parameter->setParameterPanelFactory(factory);
        return withDefault(parameter, text);
    }

    // The factories are members, not locals of the constructor, because the parameters are given
    // their addresses and outlive that call.
    QColorParameterPanelFactory m_Colour;
    ComboBoxParameterPanelFactory m_Choice{std::map<QString, int>{{"Along the path", 0}, {"Straight", 1}}};
    SliderParameterPanelFactory m_Slider{0, 1, 0.05};
    // The dialog is made when the factory calls the function, not together with the form. The
    // written return type turns the ZFileDialog pointer into one to QFileDialog.
    FileParameterPanelFactory m_File{
        []() -> QFileDialog* { return new zeb::util::ZFileDialog(QFileDialog::AcceptOpen, "Positions", {}); }};
};

/// Works for some seconds, with progress and a stop button.
class ExampleWork : public Command
{
public:
    ExampleWork()
        : Command(new CommandDescriptor("Works for some seconds", "examplework"),
                  makeEntry({Menu, "Tools", 20, "Work for some seconds", "startmacro", ""}, "examplework"))
    {
        m_ExecutionMode = Own;
        // Goes with the test of isAborted in execute, which is what ends the work early.
        m_Abortable = true;
        ParameterSet seconds(0, "Duration");
        auto* parameter = new Parameter<int>("Seconds", "How long it takes");
        parameter->setDefaultParameterForDefaultGUI("8");
        seconds.addParameter(parameter);
        getParameterSets().push_back(seconds);
    }
    void execute() override
    {
        // Receives the solved value. Its name and description are mere fillers, as nothing here
        // reads them.
        Parameter<int> seconds("noName", "noDesc");
        // The constructor adds exactly one parameter to the set, so front() is "Seconds". Any
        // further parameter has to come after it. When solving fails, the exception keeps the
        // value from being read below.
        if (!TypeSolver::solve(&seconds, mp_SelectedParameterSet->getParameterList().front()))
            throw zeb::Exception("Parameter failure");
        updateText("Computing contact regions");
        // 50 steps of 20 ms make a second, so the default of 8 gives 400 steps. Zero or a negative
        // number gives no steps, and the loop with its division is never entered.
        const int steps = *seconds.getValue<int>() * 50;
        for (int i = 0; i < steps && !isAborted(); ++i) {
            // Multiplies first, since i / steps is 0 in integers. Of 400 steps, step 200 reports
            // 50 and the last one, 399, reports 99.
            updateProcessed(100 * i / steps);
            // Short naps let the loop notice an abort after about 20 ms, where one long sleep
            // would delay it to the end.
            QThread::msleep(20);
        }
    }
};

class ExampleFailure : public Command
{
public:
    // Sets no execution mode, so the one from the base class holds.
    ExampleFailure()
        : Command(new CommandDescriptor("Ends by an error", "examplefailure"),
                  makeEntry({Menu, "Tools", 30, "End by an error", "stop", ""}, "examplefailure"))
    {
    }
    // Nothing here catches it: the exception reaches whoever runs the command.
    void execute() override { throw zeb::Exception("The example has failed as it should."); }
};

// One class serves several settings. Registration takes functions without arguments, so
// createRadiusSetting and createColourSetting supply what differs.
class ExampleSetting : public SettingsCommand
{
public:
    // Mind the order of the strings: CommandDescriptor takes the text before the name,
    // CommandGUIDescriptor the name before the text.
    ExampleSetting(const QString& name, const QString& text, const QString& group, const QString& page,
                   AbstractParameter* parameter)
        : SettingsCommand(new CommandDescriptor(text, name),
                          new CommandGUIDescriptor(CommandGUIDescriptor::SETTINGS, group, 10, name, text, nullptr))
    {
        m_SettingsPage = page;
        ParameterSet set(0, text);
        set.addParameter(parameter);
        getParameterSets().push_back(set);
    }
    // The temporary byte array lives until the end of the whole statement, so the pointer stays
    // valid during the call.
    void execute() override { qConsole("The setting %s was changed.", getName().toLocal8Bit().constData()); }
};

class View : public QWidget
{
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        // Spans the present height, so it is built anew with each painting and follows a resized
        // window.
        QLinearGradient ground(0, 0, 0, height());
        ground.setColorAt(0, QColor("#5b6880"));
        ground.setColorAt(1, QColor("#c6cedb"));
        // Comes before the text, which it would otherwise cover.
        painter.fillRect(rect(), ground);
        painter.setPen(Qt::white);
        painter.drawText(rect(), Qt::AlignCenter, "Here stands a view of the scene");
    }
};

// Builds a new tree per call, because a widget can have just one parent and ShowExamples needs a
// tree in two panels.
QWidget* makeTree()
{
    auto* tree = new QTreeWidget;
    tree->setHeaderLabels({"Element", "Type", "Faces"});
    // A parent passed to the constructor inserts the item and owns it, so the pointers to the
    // leaves need not be kept.
    auto* models = new QTreeWidgetItem(tree, {"Models"});
    new QTreeWidgetItem(models, {"Upper jaw", "Mesh", "1 204 331"});
    new QTreeWidgetItem(models, {"Lower jaw", "Mesh", "1 187 020"});
    new QTreeWidgetItem(tree, {"Light source", "Light", ""});
    // Reaches the items that exist by now, hence after the last of them.
    tree->expandAll();
    return tree;
}

QWidget* makeTable()
{
    auto* table = new QTableWidget(4, 3);
    table->setHorizontalHeaderLabels({"x", "y", "z"});
    // Counts through 4 rows of 3 cells: 7 lands in row 2, column 1, and shows 8.75. The table owns
    // its items.
    for (int i = 0; i < 12; ++i)
        table->setItem(i / 3, i % 3, new QTableWidgetItem(QString::number(i * 1.25)));
    return table;
}

QWidget* makeButtons()
{
    auto* panel = new QWidget;
    auto* layout = new QVBoxLayout(panel);
    // The layout belongs to the panel, so adding a button also makes the panel its parent. The
    // buttons are connected to nothing.
    for (const char* text : {"Move left", "Move right", "Move up", "Move down"})
        layout->addWidget(new QPushButton(text));
    // Takes up the spare height, which keeps the buttons together at the top.
    layout->addStretch();
    return panel;
}

/// Opens panels in all areas, and two workspace windows.
class ShowExamples : public Command
{
public:
    ShowExamples()
        : Command(new CommandDescriptor("Opens panels and windows", "showexamples"))
    {
        m_ExecutionMode = Application;
        // The panels are registered as soon as the command is created, not when it runs, so the
        // Overseer must be able to take them by then. Three of the five start hidden.
        addPanel("Scene Tree", Qt::BottomDockWidgetArea, makeTree());
        addPanel("Setup Points", Qt::BottomDockWidgetArea, makeTable())->hide();
        addPanel("Simple Controls", Qt::RightDockWidgetArea, makeButtons());
        addPanel("Savepoints", Qt::RightDockWidgetArea, makeTree())->hide();
        addPanel("Element Properties", Qt::LeftDockWidgetArea, makeTable())->hide();
    }
    void execute() override
    {
        // Both windows get newly made widgets whenever the command runs.
        Overseer::getWorkspaceWindow("Scene Window", new View)->show();
        Overseer::getWorkspaceWindow("Collision groups", makeTable())->show();
        Overseer::setProjectName("Example");
    }

private:
    // Returns the dock widget, not its content, so that hide() in the constructor acts on the
    // whole panel.
    static QDockWidget* addPanel(const QString& title, Qt::DockWidgetArea area, QWidget* content)
    {
        QDockWidget* panel = Overseer::registerDockWidget(title, area);
        panel->setWidget(content);
        return panel;
    }
};

// Registration needs a plain function pointer, and a constructor has no address to give. T must be
// constructible without arguments.
template <class T>
Command* create()
{
    return new T;
}

Command* createRadiusSetting()
{
    auto* parameter = new Parameter<double>("Radius", "Radius of selected points");
    parameter->setDefaultParameterForDefaultGUI("0.5");
    return new ExampleSetting("exampleradius", "Radius of selected points", "Scene", "Settings", parameter);
}

Command* createColourSetting()
{
    // Static, because the parameter keeps to its address after this function returns, and
    // ExampleSetting has no member to hold a factory.
    static QColorParameterPanelFactory factory;
    auto* parameter = new Parameter<QColor>("Colour", "Background colour", QString(), true, &factory);
    // Not linked to View, which paints the same colour from a literal of its own.
    parameter->setDefaultParameterForDefaultGUI("#5b6880");
    return new ExampleSetting("examplecolour", "Background colour", "Scene", "Global", parameter);
}

bool registerAll()
{
    // A new command has to be listed here, with a function that makes it, or it is not registered.
    for (Command* (*function)() :
         {&create<ExampleEntries>, &create<ExampleForm>, &create<ExampleWork>, &create<ExampleFailure>,
          &create<ShowExamples>, &createRadiusSetting, &createColourSetting})
        getFactory()->registerPrimaryCommand(function);
    return true;
}

// Exists for its initializer, which runs the registration without a call from elsewhere. The
// result true merely gives it a value.
const bool isRegistered = registerAll();

} // namespace

} // namespace zeb::test
