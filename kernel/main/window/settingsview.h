#pragma once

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
};

} // namespace zeb::main
