/*
 * Shows the first parameter set of each command with a settings entry in a dialog of two tabbed
 * pages, and on OK runs the commands whose texts have changed. Opening the hidden dialog builds
 * the sections anew; each keeps the texts last shown as the baseline by which accept() recognises
 * the user's changes. Changes from elsewhere arrive through events or when the window becomes
 * active, and follow() then moves the baselines. Events also count locks, and while the count is
 * above zero everything but Cancel is disabled.
 */
#include "kernel/main/window/settingsview.h"

#include "kernel/events/globalevents.h"
#include "kernel/gui/confirm.h"
#include "kernel/gui/look.h"
#include "kernel/gui/scrollarea.h"
#include "kernel/main/command/settingscommand.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/form/parametersetpanel.h"
#include "kernel/main/form/setrun.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/main/window/menuandtoolbarmanager.h"

#include <QDialogButtonBox>
#include <QLabel>
#include <QListWidget>
#include <QPointer>
#include <QPushButton>
#include <QStackedWidget>
#include <QTabWidget>
#include <QVBoxLayout>

#include <algorithm>

namespace zeb::main {

namespace {

// The untranslated names are the keys that findPage() compares; addPage() translates them for the
// tab only.
const QString GlobalPage = "Global";
const QString ProjectPage = "Settings";
constexpr int GapAfterSection = 12;

/// The one who runs several settings commands announces the change.
class SilentRun
{
public:
    explicit SilentRun(Command* command)
        : mp_Command(dynamic_cast<SettingsCommand*>(command))
    {
        if (mp_Command)
            mp_Command->setNotifySettingsChanged(false);
    }
    // Turns the notification on whatever it was before, so two guards for one command must not
    // overlap. For a command that is no SettingsCommand the pointer is null and the guard does
    // nothing.
    ~SilentRun()
    {
        if (mp_Command)
            mp_Command->setNotifySettingsChanged(true);
    }
    // The end of a copy would turn the notification on while the first guard still needs it off.
    SilentRun(const SilentRun&) = delete;
    SilentRun& operator=(const SilentRun&) = delete;

private:
    SettingsCommand* mp_Command;
};

QWidget* createTitled(const QString& title, QWidget* content)
{
    auto* const label = new QLabel(title);
    QFont font = label->font();
    font.setBold(true);
    label->setFont(font);

    auto* const widget = new QWidget;
    auto* const layout = new QVBoxLayout(widget);
    layout->setContentsMargins(0, 0, 0, GapAfterSection);
    layout->setSpacing(8);
    layout->addWidget(label);
    layout->addWidget(content);
    widget->setFocusProxy(content);
    return widget;
}

/// The editors of all sections begin on one line.
void alignEditors(const QWidget& group)
{
    QList<QLabel*> names = group.findChildren<QLabel*>();
    // A label with a buddy names an editor; titles and other labels have none and must not widen
    // the column. With names 80 and 120 wide, both get at least 120.
    names.erase(std::remove_if(names.begin(), names.end(), [](const QLabel* label) { return !label->buddy(); }),
                names.end());
    int width = 0;
    for (const QLabel* name : names)
        width = std::max(width, name->sizeHint().width());
    for (QLabel* name : names)
        name->setMinimumWidth(width);
}

QWidget* createEmptyNotice()
{
    auto* const notice = new QLabel(SettingsView::tr("None of the installed modules has such settings."));
    notice->setAlignment(Qt::AlignCenter);
    notice->setEnabled(false);
    return notice;
}

// This view is registered for the same event, so announcing also requests an update of its own
// sections.
void announceChange()
{
    fire(zeb::events::SETTINGS_CHANGED);
}

} // namespace

SettingsView::SettingsView(QWidget* parent)
    : QDialog(parent)
    , mp_Tabs(new QTabWidget)
    , mp_LockNotice(new QLabel(tr("The settings cannot be changed while a calculation is running.")))
{
    setWindowTitle(tr("Settings"));
    mp_LockNotice->hide();

    auto* const buttons =
        new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel | QDialogButtonBox::Reset);
    mp_Ok = buttons->button(QDialogButtonBox::Ok);
    mp_Reset = buttons->button(QDialogButtonBox::Reset);
    connect(buttons, &QDialogButtonBox::accepted, this, &SettingsView::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &SettingsView::reject);
    connect(mp_Reset, &QPushButton::clicked, this, &SettingsView::reset);
    connect(mp_Tabs, &QTabWidget::currentChanged, this,
            [this](int page) { mp_Reset->setVisible(page == findPage(ProjectPage)); });

    auto* const layout = new QVBoxLayout(this);
    layout->addWidget(mp_Tabs, 1);
    layout->addWidget(mp_LockNotice);
    layout->addWidget(buttons);
    addPage(GlobalPage, tr("These settings belong to you and hold for every project."));
    addPage(ProjectPage, tr("These settings belong to the project and are saved with it."));
    // Adding the first tab emits currentChanged while m_Pages holds just the global page.
    // findPage() then answers 0 for the project page too, and the handler above shows the button
    // on the wrong page.
    mp_Reset->hide();
    // Nobody could reach an editor to the right of the window.
    resize(zeb::gui::getWindowSize(760, 560));

    EventManager::registerEventFunction(zeb::events::SETTINGS_LOCKED,
                                        new EventManager::Function([this](const Event*) { countLock(1); }), this,
                                        nullptr);
    EventManager::registerEventFunction(zeb::events::SETTINGS_UNLOCKED,
                                        new EventManager::Function([this](const Event*) { countLock(-1); }), this,
                                        nullptr);
    EventManager::registerEventFunction(zeb::events::SETTINGS_CHANGED,
                                        new EventManager::Function([this](const Event*) { m_Update.request(); }), this,
                                        nullptr);
}

SettingsView::~SettingsView()
{
    // The registered functions hold a plain pointer to this view and must not outlive it.
    EventManager::unregisterAllEventFunctionsOf(this);
}

void SettingsView::addPage(const QString& name, const QString& purpose)
{
    auto* const groups = new QListWidget;
    groups->setFixedWidth(170);
    auto* const contents = new QStackedWidget;
    // The row of a group is also the index of its content, so list and stack have to grow in step,
    // as findGroup() sees to.
    connect(groups, &QListWidget::currentRowChanged, contents, &QStackedWidget::setCurrentIndex);

    auto* const page = new QWidget;
    auto* const layout = new QGridLayout(page);
    layout->setContentsMargins(12, 12, 12, 12);
    layout->setSpacing(12);
    layout->addWidget(new QLabel(purpose), 0, 0, 1, 2);
    layout->addWidget(groups, 1, 0);
    layout->addWidget(contents, 1, 1);
    layout->setColumnStretch(1, 1);
    // Must come before addTab(), whose signal already searches m_Pages. The same order of calls
    // keeps the index here equal to that of the tab.
    m_Pages.push_back({name, groups, contents});
    mp_Tabs->addTab(page, tr(name.toUtf8().constData()));
}

// An unknown name gives 0, the global page, because that is added first: "Settings" gives 1, an
// empty name 0.
int SettingsView::findPage(const QString& name) const
{
    const auto page = std::find_if(m_Pages.begin(), m_Pages.end(), [&](const Page& p) { return p.name == name; });
    return page == m_Pages.end() ? 0 : static_cast<int>(page - m_Pages.begin());
}

void SettingsView::open(const QString& page)
{
    // A visible dialog is not filled again, as that would discard what the user has typed. After
    // Cancel it is hidden, so the next opening starts from the present settings.
    if (!isVisible())
        fill();
    mp_Tabs->setCurrentIndex(findPage(page));
    // Named in full because show(const Section&) hides the inherited function.
    QDialog::show();
    raise();
    activateWindow();
}

void SettingsView::fill()
{
    // The sections go first, so that none is left with a pointer to a panel deleted below.
    m_Sections.clear();
    for (const Page& page : m_Pages) {
        page.groups->clear();
        // Deleting a widget takes it out of the stack, so the next one moves to index 0 until
        // there is none. This also removes the notice of an earlier filling.
        while (QWidget* const content = page.contents->widget(0))
            delete content;
    }
    for (const auto& group : MenuAndToolbarManager::getGroups(CommandGUIDescriptor::SETTINGS)) {
        for (CommandGUIDescriptor* entry : group.entries)
            addSection(group.title, entry);
    }
    for (const Page& page : m_Pages) {
        for (int group = 0; group < page.contents->count(); ++group)
            alignEditors(*page.contents->widget(group));
        page.groups->setCurrentRow(0);
        page.groups->setVisible(page.groups->count() > 0);
        // The notice has no row in the list. It may come only after all sections are placed, since
        // it would otherwise take index 0 from the first group.
        if (page.groups->count() == 0)
            page.contents->addWidget(createEmptyNotice());
    }
}

void SettingsView::addSection(const QString& group, CommandGUIDescriptor* entry)
{
    // Checked before findGroup(), so that a group whose entries are all skipped does not appear.
    Command* const command = ModuleManager::getCommand(entry->getCommandName());
    if (!command || command->getParameterSets().empty())
        return;

    const auto* const settings = dynamic_cast<SettingsCommand*>(command);
    const int page = settings ? findPage(settings->getSettingsPage()) : 0;
    const int row = findGroup(m_Pages[page], group);
    // The panel is requested from the set stored here, not from a temporary one. A deque leaves
    // its elements in place when it grows at the end, so references to them stay valid.
    m_Sections.push_back({command, command->getParameterSets().front(), nullptr, {}, page, row});

    Section& section = m_Sections.back();
    QWidget* const content = createTitled(entry->getNameOnGUI(), section.set.getParameterSetPanel());
    section.panel = content->findChild<ParameterSetPanel*>();
    // The cast holds because findGroup() puts nothing but scroll areas into the stack, and the
    // notice comes later.
    static_cast<zeb::gui::ScrollArea*>(m_Pages[page].contents->widget(row))->append(content);
    section.shownTexts = section.set.getEnteredTexts();
}

// Entries with the same title on one page share a group: "A", "A", "B" give rows 0, 0, 1.
int SettingsView::findGroup(const Page& page, const QString& title)
{
    const QList<QListWidgetItem*> found = page.groups->findItems(title, Qt::MatchFixedString | Qt::MatchCaseSensitive);
    if (!found.isEmpty())
        return page.groups->row(found.first());
    auto* const item = new QListWidgetItem(title, page.groups);
    item->setSizeHint({0, page.groups->fontMetrics().height() + 12});
    return page.contents->addWidget(new zeb::gui::ScrollArea);
}

void SettingsView::show(const Section& section)
{
    mp_Tabs->setCurrentIndex(section.page);
    m_Pages[section.page].groups->setCurrentRow(section.group);
}

// The returned texts become the new baseline for accept(). Sections without a standard panel are
// left as they are.
void SettingsView::follow()
{
    for (Section& section : m_Sections)
        if (section.panel)
            section.shownTexts = section.panel->followDefaults(section.shownTexts);
}

/// A new project has other settings, and no event tells of them.
void SettingsView::changeEvent(QEvent* event)
{
    QDialog::changeEvent(event);
    // The event also comes when the window loses activation; then there is nothing to do.
    if (event->type() == QEvent::ActivationChange && isActiveWindow())
        follow();
}

void SettingsView::countLock(int difference)
{
    // An unlocking without its locking must not let the next one pass.
    int locks = m_Locks;
    // A failed exchange loads the present count into locks, so the next attempt starts from what
    // another thread has stored. With a count of 0, a difference of -1 stores 0 and the next lock
    // gives 1.
    while (!m_Locks.compare_exchange_weak(locks, std::max(locks + difference, 0))) {
    }
    // The event may come from any thread, but widgets belong to the application thread. The view
    // may be gone by the time the call runs.
    zeb::util::postToApplicationThread([view = QPointer<SettingsView>(this)] {
        if (view)
            view->showLock();
    });
}

void SettingsView::showLock()
{
    // Reads the count anew instead of getting it from the event, so calls that run late still show
    // the latest state.
    const bool locked = m_Locks > 0;
    mp_Tabs->setEnabled(!locked);
    mp_Ok->setEnabled(!locked);
    mp_Reset->setEnabled(!locked);
    mp_LockNotice->setVisible(locked);
}

void SettingsView::accept()
{
    // Brings the baselines up to date before they are compared with the entered texts.
    follow();
    std::vector<Section*> changed;
    for (Section& section : m_Sections) {
        if (section.set.getEnteredTexts() != section.shownTexts)
            changed.push_back(&section);
    }
    // Every changed section is checked before the first command runs, so a wrong entry leaves all
    // settings as they were. The dialog stays open at that section.
    for (Section* section : changed) {
        if (!section->set.checkPanel()) {
            show(*section);
            return;
        }
    }
    bool haveAllRun = true;
    // A command that fails keeps its old baseline and does not stop the others. If the second of
    // three fails, the first and third get new baselines, and the next OK runs the second again
    // while its texts still differ.
    for (Section* section : changed) {
        const SilentRun silent(section->command);
        if (runWithSet(section->command, section->set, Command::Application))
            section->shownTexts = section->set.getEnteredTexts();
        else
            haveAllRun = false;
    }
    // Announced also after a failure, because other commands may have run.
    if (!changed.empty())
        announceChange();
    if (haveAllRun)
        QDialog::accept();
}

// Takes effect at once, so Cancel does not undo it. The project page passes its present texts as
// the baseline, so that what was typed there does not count as typed and gives way to the
// defaults.
void SettingsView::reset()
{
    const QString question = tr("Set all settings of this project back to their defaults?");
    if (!zeb::gui::confirm(this, windowTitle(), question, QMessageBox::NoButton))
        return;

    QString page = ProjectPage;
    fire(zeb::events::RESET_SETTINGS, &page);
    announceChange();
    // What was typed on the other page stays.
    for (Section& section : m_Sections)
        if (section.panel && section.page == findPage(ProjectPage))
            section.shownTexts = section.panel->followDefaults(section.panel->getEnteredTexts());
}

} // namespace zeb::main
