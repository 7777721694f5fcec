/*
 * Shows a running command as a row of text, progress bar and stop button. Changes come in through
 * updateText and updateProcessed; a click on the button goes out through the progress object that
 * the row shares with the command.
 */
#include "kernel/main/window/defaultcommandwidget.h"

#include "kernel/main/command/command.h"
#include "kernel/main/command/commandprogress.h"

#include <QGridLayout>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>

namespace zeb::main {

DefaultCommandWidget::DefaultCommandWidget(Command* command)
    : mp_Command(command)
    , mp_Progress(command->getProgress())
    , m_Description(command->getDescription())
    , mp_Text(new QLabel(m_Description))
    , mp_Bar(new QProgressBar)
    , mp_Stop(new QPushButton(tr("Stop")))
{
    // Long texts must not widen the window.
    mp_Text->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    mp_Bar->setRange(0, 0);
    mp_Bar->setFixedWidth(140);
    connect(mp_Stop, &QPushButton::clicked, this, &DefaultCommandWidget::stop);

    auto* layout = new QGridLayout(this);
    layout->setContentsMargins(6, 2, 6, 2);
    layout->setColumnStretch(0, 1);
    layout->addWidget(mp_Text, 0, 0);
    layout->addWidget(mp_Bar, 0, 1);
    layout->addWidget(mp_Stop, 0, 2);
    mp_Stop->setVisible(command->isAbortable());
}

DefaultCommandWidget::~DefaultCommandWidget() = default;

void DefaultCommandWidget::updateText(const QString& text)
{
    // An empty text brings back the description read in the constructor.
    mp_Text->setText(text.isEmpty() ? m_Description : text);
    mp_Text->setToolTip(mp_Text->text());
}

void DefaultCommandWidget::commandStarted() {}

void DefaultCommandWidget::commandFinished() {}

void DefaultCommandWidget::updateProcessed(int percent)
{
    // Limits of 0 and 0 make Qt show a busy bar: -1 gives that, while 40 gives 0 to 100 with the
    // value 40.
    mp_Bar->setRange(0, percent < 0 ? 0 : 100);
    mp_Bar->setValue(percent);
}

void DefaultCommandWidget::stop()
{
    mp_Stop->setEnabled(false);
    mp_Stop->setText(tr("Stopping …"));
    // Goes through the shared progress, as the command may have ended before its row.
    mp_Progress->abort();
}

} // namespace zeb::main
