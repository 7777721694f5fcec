/*
 * Builds a dialog that lets the user fill in one of several parameter sets and runs the command
 * with it. The sets come from the GUI entry if it offers some, otherwise from the command. Each
 * set gets a page at its own index, which the choice box and accept() use to find it. The form
 * closes as accepted only after a successful run; until then it comes back for another try.
 */
#include "kernel/main/form/parameterform.h"

#include "kernel/gui/scrollarea.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/commandguidescriptor.h"
#include "kernel/main/form/parameterpanel.h"
#include "kernel/main/form/setrun.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/startbyhand.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QStackedWidget>
#include <QVBoxLayout>

#include <algorithm>
#include <functional>

namespace zeb::main {

namespace {

constexpr int FormWidth = 420;

/// Sets without a name are told apart by what they ask for.
QString getTitle(const ParameterSet& set)
{
    if (!set.getParameterSetName().isEmpty())
        return set.getParameterSetName();
    QStringList names;
    // Parameters called Length and Width give the title "Length, Width".
    for (const AbstractParameter* parameter : set.getParameterList())
        names.append(parameter->getParameterName());
    return names.isEmpty() ? ParameterForm::tr("Without parameters") : names.join(", ");
}

std::deque<ParameterSet> getOfferedSets(Command* command, CommandGUIDescriptor* entry)
{
    if (!entry || entry->getOfferedSets().empty())
        return command->getParameterSets();
    return {entry->getOfferedSets().begin(), entry->getOfferedSets().end()};
}

} // namespace

ParameterForm::ParameterForm(Command* command, CommandGUIDescriptor* entry, QWidget* parent)
    : QDialog(parent ? parent : Overseer::getMainWindow())
    , mp_Command(command)
    , m_Sets(getOfferedSets(command, entry))
    , mp_Pages(new QStackedWidget)
{
    // Qt deletes the dialog when it closes, so it has to be created with new.
    setAttribute(Qt::WA_DeleteOnClose);
    // An ampersand marks the shortcut key in a menu text and would be visible in a window title:
    // "&Open" becomes "Open".
    setWindowTitle(entry ? entry->getNameOnGUI().remove('&') : command->getName());

    auto* const layout = new QVBoxLayout(this);
    if (!command->getDescription().isEmpty()) {
        auto* const description = new QLabel(command->getDescription());
        description->setWordWrap(true);
        layout->addWidget(description);
    }
    if (m_Sets.size() > 1)
        layout->addLayout(createSetChoice());
    // Keep the order of m_Sets, since page 2 has to show the set with index 2.
    for (ParameterSet& set : m_Sets) {
        auto* const page = new zeb::gui::ScrollArea;
        page->append(set.getParameterSetPanel());
        mp_Pages->addWidget(page);
    }
    layout->addWidget(mp_Pages, 1);

    auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    connect(buttons, &QDialogButtonBox::accepted, this, &ParameterForm::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &ParameterForm::reject);
    layout->addWidget(buttons);
    setMinimumWidth(FormWidth);
    // Relies on at least one set; without any there is no current page, and isNeeded() returns
    // false.
    mp_Pages->currentWidget()->setFocus();
}

QLayout* ParameterForm::createSetChoice()
{
    auto* const choice = new QComboBox;
    for (const ParameterSet& set : m_Sets)
        choice->addItem(getTitle(set));
    connect(choice, QOverload<int>::of(&QComboBox::currentIndexChanged), mp_Pages, &QStackedWidget::setCurrentIndex);

    auto* const label = new QLabel(tr("&Enter"));
    label->setBuddy(choice);
    auto* const row = new QHBoxLayout;
    row->addWidget(label);
    row->addWidget(choice, 1);
    return row;
}

// A single set without parameters leaves nothing to ask, but two such sets still need the form,
// because the user has to choose.
bool ParameterForm::isNeeded(Command* command, CommandGUIDescriptor* entry)
{
    const std::deque<ParameterSet> sets = getOfferedSets(command, entry);
    return sets.size() > 1 || (sets.size() == 1 && !sets.front().getParameterList().empty());
}

void ParameterForm::accept()
{
    ParameterSet& set = m_Sets[static_cast<std::size_t>(mp_Pages->currentIndex())];
    const auto panels = mp_Pages->currentWidget()->findChildren<ParameterPanel*>();
    // A page without any ParameterPanel passes the second test, as all_of is true for an empty
    // range.
    if (!set.checkPanel() || !std::all_of(panels.begin(), panels.end(), std::mem_fn(&ParameterPanel::mayRun)))
        return;
    // The run may take a while, or open windows of its own.
    hide();
    // Hiding does not delete the form as closing would, so it is still there to be shown again
    // when the start is refused or the run fails.
    if (mayStartByHand(mp_Command->getName()) && runWithSet(mp_Command, set, mp_Command->getExecutionMode()))
        QDialog::accept();
    else
        show();
}

} // namespace zeb::main
