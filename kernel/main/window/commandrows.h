#pragma once

#include <QScrollArea>

#include <memory>
#include <vector>

class QTimer;
class QVBoxLayout;

namespace zeb::main {

class CommandProgress;
class DefaultCommandWidget;

/// The rows of all running commands, shown in the main window. Progress comes up to thousands of
/// times a second, so the rows look for it themselves, at most 20 times a second; runs that end
/// before that never get one.
class CommandRows : public QScrollArea
{
    Q_OBJECT
public:
    explicit CommandRows(QWidget* parent = nullptr);
    ~CommandRows() override;

    QSize sizeHint() const override;

    /// A run begins. These three work from any thread and never wait.
    static void add(const std::shared_ptr<CommandProgress>& run);
    /// From now on the row of this run, if it has one, shows the progress of another command.
    static void replace(const CommandProgress* run, const std::shared_ptr<CommandProgress>& shown);
    static void remove(const CommandProgress* run);

private:
    struct Run
    {
        std::shared_ptr<CommandProgress> own;
        std::shared_ptr<CommandProgress> shown;

        bool operator==(const Run& other) const { return own == other.own && shown == other.shown; }
    };
    struct Row
    {
        Run run;
        DefaultCommandWidget* widget;
    };
    struct Runs;

    std::vector<Run> takeSnapshot();
    void refresh();
    void removeRowsBut(const std::vector<Run>& runs);
    void addRow(const Run& run);
    void fitHeight();

    QVBoxLayout* mp_Layout;
    QTimer* mp_Timer;
    std::vector<Row> m_Rows;
};

} // namespace zeb::main
