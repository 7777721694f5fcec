#pragma once

#include <QLabel>
#include <QPointer>

namespace zeb::gui::indentation {

/// What the dock "Gridjobs" holds: the list of jobs, and below it what there is to say of the machines that were to
/// help with the last one.
class GridJobsPanel : public QWidget
{
    Q_OBJECT
public:
    GridJobsPanel();

    /// These go to the panel of the program: from any thread, without waiting.
    static void addNote(const QString& text);
    static void clearNotes();

private:
    static inline QPointer<GridJobsPanel> mp_This;

    QLabel* const mp_Notes;
};

} // namespace zeb::gui::indentation
