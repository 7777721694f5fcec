/*
 * Stacks the job list above a label for notes, and lets any thread add to or clear that label by
 * posting to the application thread.
 */
#include "module_indentation/gui/gridjobspanel.h"

#include "kernel/main/threads/workerdelegate.h"
#include "module_indentation/gui/gridjobswidget.h"

#include <QVBoxLayout>

using zeb::util::postToApplicationThread;

namespace zeb::gui::indentation {

GridJobsPanel::GridJobsPanel()
    : mp_Notes(new QLabel)
{
    // The static functions reach the panel through this pointer, which becomes null when the panel
    // is deleted.
    mp_This = this;
    mp_Notes->setObjectName("notes");
    mp_Notes->setWordWrap(true);
    mp_Notes->setMargin(4);
    mp_Notes->hide();
    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(new GridJobsWidget, 1);
    layout->addWidget(mp_Notes);
}

void GridJobsPanel::addNote(const QString& text)
{
    // The text is captured by value, since the caller may have returned before this runs. The
    // panel is looked up inside for the same reason: it may be gone by then.
    postToApplicationThread([text] {
        if (!mp_This)
            return;
        QLabel& notes = *mp_This->mp_Notes;
        // "a" followed by "b" shows as two lines.
        notes.setText(notes.text().isEmpty() ? text : notes.text() + '\n' + text);
        notes.show();
    });
}

void GridJobsPanel::clearNotes()
{
    postToApplicationThread([] {
        if (!mp_This)
            return;
        mp_This->mp_Notes->clear();
        mp_This->mp_Notes->hide();
    });
}

} // namespace zeb::gui::indentation
