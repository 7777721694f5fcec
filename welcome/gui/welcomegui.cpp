/*
 * Builds a modal window with a picture on the left and, on the right, an intro, a button for each
 * available task and a footer. The task buttons borrow their actions from the main menu, looked up
 * by command name, so those entries must exist before the window is built. A task button closes
 * the window and the footer's button deletes it; both ways end in the destructor, which stores the
 * check box.
 */
#include "welcome/gui/welcomegui.h"

#include "kernel/gui/scrollarea.h"
#include "kernel/main/command/command.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"
#include "welcome/gui/welcomebutton.h"
#include "welcome/welcomesettings.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCheckBox>
#include <QLabel>
#include <QPainter>
#include <QScreen>
#include <QShortcut>

using namespace zeb::main;

namespace zeb::gui::welcome {

namespace {

// Buttons appear in this order; a name that yields no menu action is left out.
constexpr const char* Tasks[] = {"loadproject", "loadmodel", "executescript", "viewscene", "exit"};
constexpr QSize InitialSize(591, 371);
constexpr QSize PictureSize(101, 361);
constexpr int SmallestWidth = 497;
constexpr int AboveCenter = 50;
constexpr int Indent = 18;

QString translate(const char* text)
{
    return QCoreApplication::translate("welcomeBase", text);
}

template <class T>
T* named(T* object, const char* name)
{
    object->setObjectName(name);
    return object;
}

/// Null when the command has no entry in the main menu.
QAction* findMenuAction(const char* name)
{
    Command* const command = ModuleManager::getCommand(name);
    if (!command) {
        qWarning("Command '%s' not found", name);
        return nullptr;
    }
    // The flag is tested as a bit, so an entry may carry others too. The first match decides, and
    // if its action is null the caller skips the task.
    for (const CommandGUIDescriptor* const entry : command->getCommandGUIDescriptors())
        if (entry->getGUIFlag() & CommandGUIDescriptor::MENU)
            return entry->getQAction();
    return nullptr;
}

QLabel* createIntro()
{
    auto* const intro = named(new QLabel, "lblIntro");
    intro->setTextFormat(Qt::RichText);
    intro->setText(translate("<b>Welcome to the Tamsor.</b><br>"
                             "You can start your work by executing one of the following tasks."));
    intro->setWordWrap(true);
    intro->setMinimumHeight(60);
    return intro;
}

} // namespace

// Both widgets start without a parent; the window comes to own them once the layouts that hold
// them are attached to it.
WelcomeGUI::WelcomeGUI(QWidget* parent)
    : QWidget(parent)
    , mp_Picture(named(new QLabel, "label"))
    , mp_DoNotShow(named(new QCheckBox(translate("&Don't show at startup")), "chkDonotStart"))
{
    setObjectName("welcomeBase");
    setWindowTitle(translate("Welcome to ZEB"));
    // Else it could vanish behind the main window, and block that unseen.
    setWindowFlag(Qt::Dialog);
    setWindowModality(Qt::ApplicationModal);
    setAttribute(Qt::WA_DeleteOnClose);
    // Tool tips would take the background too, and their text is light.
    setStyleSheet("* { background-color: rgb(234, 239, 255); } QToolTip { color: #2e3440; }");
    setMinimumWidth(SmallestWidth);
    setFixedHeight(InitialSize.height());
    resize(InitialSize);

    mp_Picture->setFixedSize(PictureSize);
    mp_Picture->setPixmap(Overseer::getProgrammDescription()->getPixmap());

    auto* const row = named(new QHBoxLayout(this), "horizontalLayout_2");
    auto* const column = named(new QVBoxLayout, "verticalLayout");
    row->setContentsMargins(0, 0, 0, 0);
    row->addWidget(mp_Picture);
    row->addLayout(column);
    column->setContentsMargins(-1, 0, 4, 4);
    column->addWidget(createTasks());
    column->addLayout(createFooter());

    // Centers on the virtual desktop, which spans all joined screens, then moves up by 50. On a
    // single 1920 x 1080 screen the corner lands at (664, 304).
    const QSize desktop = screen()->virtualSize();
    move((desktop.width() - width()) / 2, (desktop.height() - height()) / 2 - AboveCenter);
}

WelcomeGUI::~WelcomeGUI()
{
    // Written even if the box was never touched. It starts unchecked, which agrees with the
    // setting, as ShowWelcomeGUI opens the window only while IsHidden reads false.
    zeb::welcome::IsHidden.write(mp_DoNotShow->isChecked());
}

WelcomeGUI* WelcomeGUI::findWindow()
{
    // The class declares no Q_OBJECT, so qobject_cast could not single it out. A window that still
    // awaits its deferred deletion is found as well.
    for (QWidget* const widget : QApplication::topLevelWidgets())
        if (auto* const window = dynamic_cast<WelcomeGUI*>(widget))
            return window;
    return nullptr;
}

QWidget* WelcomeGUI::createTasks()
{
    auto* const area = named(new QScrollArea, "commands");
    QVBoxLayout* const layout = zeb::gui::layOutContents(*area);
    area->widget()->setObjectName("contents");
    layout->setContentsMargins(Indent, 12, Indent, 0);
    layout->setSpacing(8);
    layout->addWidget(createIntro());
    for (const char* const task : Tasks) {
        if (QAction* const action = findMenuAction(task)) {
            auto* const button = new WelcomeButton(action);
            // WelcomeButton has already connected the click to the action, and Qt calls slots in
            // order of connection, so the action is triggered before the window closes.
            connect(button, &QPushButton::clicked, this, &QWidget::close);
            layout->addWidget(button);
        }
    }
    layout->addStretch();
    return area;
}

QLayout* WelcomeGUI::createFooter()
{
    mp_DoNotShow->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    mp_DoNotShow->setToolTip(translate("If checked this windows will not be shown on next program startup."));

    auto* const button = named(new QPushButton(translate("&Close")), "btnClose");
    button->setToolTip(translate("Close this window"));
    // Deletion is deferred because the sender is a child of this window and must outlive its own
    // click.
    connect(button, &QPushButton::clicked, this, &QObject::deleteLater);
    // A plain QWidget, unlike QDialog, doesn't react to Escape by itself. Going through click()
    // keeps one way out for key and button.
    connect(new QShortcut(Qt::Key_Escape, this), &QShortcut::activated, button, &QPushButton::click);

    auto* const footer = named(new QHBoxLayout, "horizontalLayout");
    footer->setContentsMargins(Indent, 0, Indent, 10);
    footer->addWidget(mp_DoNotShow);
    footer->addWidget(button);
    return footer;
}

/// The picture is a little lower than the window; a stretched copy behind it carries it to the edges.
void WelcomeGUI::paintEvent(QPaintEvent*)
{
    // Stretches the picture from 361 to 371 pixels in height; the label, being a child, is painted
    // afterwards and lies on top.
    QPainter(this).drawPixmap(mp_Picture->x(), 0, mp_Picture->width(), height(), mp_Picture->pixmap(Qt::ReturnByValue));
}

} // namespace zeb::gui::welcome
