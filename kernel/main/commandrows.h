#pragma once

#include <QWidget>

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
class CommandRows : public QWidget
{
    Q_OBJECT
public:
    explicit CommandRows(QWidget* parent = nullptr);
    ~CommandRows() override;

    /// A run begins. These three work from any thread and never wait.
    static void add(const std::shared_ptr<CommandProgress>& run);
    /// From now on the row of this run, if it has one, shows the progress of another command.
    static void replace(const CommandProgress* run, const std::shared_ptr<CommandProgress>& shown);
    static void remove(const CommandProgress* run);

private:
    struct Row
    {
        std::shared_ptr<CommandProgress> progress;
        DefaultCommandWidget* widget;
    };

    void refresh();

    QVBoxLayout* mp_Layout;
    QTimer* mp_Timer;
    std::vector<Row> m_Rows;
};

} // namespace zeb::main
