/*
 * Leads through source, type, options and settings, and gathers one diagram per round for a report
 * template in XML. The diagram is built on entering the last page, from the choices of the pages
 * before it, and the panels there change its parameters. Finish or the button for another diagram
 * moves it to the collected ones; the button then starts the next round. Going back from the last
 * page drops it.
 */
#include "module_diagram/gui/reportwizard.h"

#include "kernel/log/warn.h"
#include "kernel/main/overseer.h"
#include "kernel/main/programmdescription.h"
#include "module_diagram/diagramrecipe.h"
#include "module_diagram/diagrams/diagramtypes.h"
#include "module_diagram/diagrams/stackedbardiagram.h"
#include "module_diagram/gui/icon.h"
#include "module_diagram/models/zebdiagrammodel.h"

#include <QtWidgets>

using namespace zeb::diagram;
using namespace zeb::diagram::diagrams;
using zeb::log::warn;

namespace zeb::gui::diagram {

ReportWizard::ReportWizard()
    : mp_Sources(new QListWidget)
    , mp_Kinds(new QListWidget)
{
    setWindowTitle(tr("Report Wizard"));
    setPixmap(WatermarkPixmap, zeb::main::Overseer::getProgrammDescription()->getPixmap());
    resize(760, 560);
    // QWizard numbers pages in the order they are added, so this order has to agree with the page
    // constants used below.
    addSetupPage(tr("Choose the information source to display in the diagram."))->addWidget(mp_Sources);
    addSetupPage(tr("Choose the diagram type."))->addWidget(mp_Kinds);
    m_Decorations.emplace(addSetupPage(tr("Choose the options for your diagram.")));
    addSetupPage(tr("Set your individual settings."));
    // The rows keep the order of the choices, because getMeasure uses the row as an index into
    // them.
    for (const MeasureChoice& measure : getMeasureChoices())
        (new QListWidgetItem(measure.text, mp_Sources))->setToolTip(measure.toolTip);

    setButtonText(CustomButton1, tr("Add another Diagram"));
    connect(this, &QWizard::customButtonClicked, this, &ReportWizard::addDiagram);
}

ReportWizard::~ReportWizard() = default;

QLayout* ReportWizard::addSetupPage(const QString& subtitle)
{
    auto* const page = new QWizardPage;
    page->setTitle(tr("Diagram setup"));
    page->setSubTitle(subtitle);
    QLayout* const layout = new QVBoxLayout(page);
    addPage(page);
    return layout;
}

QString ReportWizard::getTemplate() const
{
    QString text;
    QXmlStreamWriter writer(&text);
    writer.setAutoFormatting(true);
    writer.writeStartElement("reporttemplate");
    for (const auto& diagram : m_Collected)
        DiagramHandler::getInstance()->saveDiagram(diagram.get(), &writer);
    writer.writeEndElement();
    return text;
}

void ReportWizard::initializePage(int id)
{
    setOption(HaveCustomButton1, id == SettingsPage);
    if (id == SelectionPage) {
        // getMeasure needs a current row, as without one the index would be -1.
        mp_Sources->setCurrentRow(0);
    } else if (id == TypePage) {
        offerKinds();
    } else if (id == SettingsPage) {
        createDiagramFromChoices();
    } else {
        offerAxis(getKind().decorations & DiagramHandler::XYAxis);
    }
}

/// A tick comes back with the offer.
void ReportWizard::offerAxis(bool isOffered)
{
    QCheckBox* const box = m_Decorations->get(DiagramHandler::XYAxis);
    // Without this return, a second call that withholds the axis would read the box that the first
    // one cleared, and forget the user's tick.
    if (isOffered == box->isEnabled())
        return;
    box->setEnabled(isOffered);
    if (!isOffered)
        m_WasAxisChecked = box->isChecked();
    // Ticked, then withheld: true is remembered and the box cleared. When the axis is offered
    // again, the remembered true ticks it.
    box->setChecked(isOffered && m_WasAxisChecked);
}

void ReportWizard::cleanupPage(int id)
{
    if (id != SettingsPage)
        return;
    // The panels were made from the diagram, so they go first. When restart leads here after a
    // diagram was collected, both are already empty.
    mp_Panels.reset();
    mp_Diagram.reset();
    setOption(HaveCustomButton1, false);
}

/// Enter in a field ends that field: on the last page it would press Finish, and drop the diagrams that were to follow.
void ReportWizard::keyPressEvent(QKeyEvent* event)
{
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (!isEnter || currentId() != SettingsPage)
        QWizard::keyPressEvent(event);
}

/// Finish goes on with the values that the parameters have.
bool ReportWizard::validateCurrentPage()
{
    if (currentId() == SettingsPage) {
        confirmDiagram();
        collectDiagram();
    }
    return true;
}

int ReportWizard::getMeasure() const
{
    return getMeasureChoices()[mp_Sources->currentRow()].option;
}

const DiagramKind& ReportWizard::getKind() const
{
    // The list leaves out kinds, so the row is no index; the item carries its own.
    return getDiagramKinds()[mp_Kinds->currentItem()->data(Qt::UserRole).toInt()];
}

void ReportWizard::offerKinds()
{
    mp_Kinds->clear();
    for (int index = 0; index < int(getDiagramKinds().size()); ++index) {
        const DiagramKind& kind = getDiagramKinds()[index];
        // The measures of a kind are bits: it is listed if the bit of the chosen source is among
        // them.
        if (!(kind.measures & getMeasure()) || *kind.type == typeid(StackedBarDiagram))
            continue;
        auto* const item = new QListWidgetItem(getIcon(kind.icon), kind.text, mp_Kinds);
        item->setToolTip(kind.toolTip);
        item->setData(Qt::UserRole, index);
    }
    mp_Kinds->setCurrentRow(0);
}

void ReportWizard::createDiagramFromChoices()
{
    // The model is aligned to the type before the diagram is built on it. The panels come last, as
    // they are made from the finished diagram.
    const DiagramHandler::ModelPtr stub(new model::ZebTemplateStub(getMeasure(), getKind().hasColorPerModel));
    DiagramHandler::getInstance()->alignModelToDiagram(getKind().type, stub);
    mp_Diagram = DiagramHandler::getInstance()->createDiagram(getKind().type, m_Decorations->getChecked(), stub);
    setAxisUnits(*mp_Diagram, getMeasure());
    mp_Panels.reset(createParameterPanels(*mp_Diagram));
    page(SettingsPage)->layout()->addWidget(mp_Panels.get());
}

bool ReportWizard::confirmDiagram()
{
    const bool isConfirmed = confirmParameters(*mp_Diagram);
    if (!isConfirmed)
        warn("parameters could not be applied");
    return isConfirmed;
}

void ReportWizard::collectDiagram()
{
    // The panels must not outlast the step in which the diagram is theirs to change. The move then
    // leaves mp_Diagram empty for the next round.
    mp_Panels.reset();
    m_Collected.push_back(std::move(mp_Diagram));
}

void ReportWizard::addDiagram()
{
    // Unlike Finish, this stays on the page when the values cannot be applied, so that they can be
    // corrected.
    if (!confirmDiagram())
        return;
    // Before restart, which cleans up the visited pages: cleanupPage would delete a diagram that
    // was not yet collected.
    collectDiagram();
    restart();
}

} // namespace zeb::gui::diagram
