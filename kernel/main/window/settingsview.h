#pragma once

#include "kernel/gui/deferredupdate.h"
#include "kernel/main/parameter/parameterset.h"

#include <QDialog>

#include <atomic>
#include <deque>
#include <vector>

class QLabel;
class QListWidget;
class QPushButton;
class QStackedWidget;
class QTabWidget;

namespace zeb::main {

class Command;
class CommandGUIDescriptor;
class ParameterSetPanel;

/// All settings of the program: the first parameter set of every command with an entry in the
/// settings view, on the page of the command.
class SettingsView : public QDialog
{
    Q_OBJECT
public:
    explicit SettingsView(QWidget* parent = nullptr);

    ~SettingsView() override;

    /// Shows the present settings; "Global" for an empty or unknown page.
    void open(const QString& page);

    /// Runs the commands whose values the user changed, then announces the change once.
    void accept() override;

protected:
    void changeEvent(QEvent* event) override;

private:
    struct Page
    {
        QString name;
        QListWidget* groups;
        QStackedWidget* contents;
    };

    /// One command, at its place.
    struct Section
    {
        Command* command;
        ParameterSet set;
        /// Null when the set has an editor of its own.
        ParameterSetPanel* panel;
        QStringList shownTexts;
        int page;
        int group;
    };

    void addPage(const QString& name, const QString& purpose);
    int findPage(const QString& name) const;
    void fill();
    void addSection(const QString& group, CommandGUIDescriptor* entry);
    /// Makes it when it is not there yet.
    int findGroup(const Page& page, const QString& title);
    void show(const Section& section);
    /// Shows what was changed elsewhere, but for what the user has typed.
    void follow();
    /// Nothing can be changed while a calculation relies on the settings. Locks are counted; any thread.
    void countLock(int difference);
    void showLock();
    void reset();

    std::vector<Page> m_Pages;
    std::deque<Section> m_Sections;
    QTabWidget* mp_Tabs;
    QLabel* mp_LockNotice;
    QPushButton* mp_Ok;
    QPushButton* mp_Reset;
    std::atomic<int> m_Locks{0};
    zeb::gui::DeferredUpdate m_Update{[this] { follow(); }};
};

} // namespace zeb::main
