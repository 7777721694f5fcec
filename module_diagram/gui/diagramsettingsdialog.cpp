/*
 * Lets the user put together a diagram from models, a measure, a kind, decorations, steps and
 * parameters. For each kind that was visited it keeps a draft, a diagram on a stub model that
 * carries the settings and feeds the parameter panels. Changes in the form run through checkAll(),
 * which brings ticks, kinds, tabs and the OK button into line. accept() writes the panels into the
 * draft, has a recipe create the real diagram and copies the parameters over; takeDiagram() then
 * hands it out. Panels must be closed before their draft is replaced.
 */
#include "module_diagram/gui/diagramsettingsdialog.h"

#include "kernel/log/warn.h"
#include "module_collision/handler.h"
#include "module_diagram/diagrams/decorators/xyaxis.h"
#include "module_diagram/diagrams/diagramtypes.h"
#include "module_diagram/diagrams/painting.h"
#include "module_diagram/diagrams/stereoplotdiagram.h"
#include "module_diagram/models/groupsource.h"
#include "module_diagram/models/zebdiagrammodel.h"
#include "module_scene/tree/scene.h"

#include <QtWidgets>

using namespace zeb::diagram;
using diagrams::getDiagramKinds;
using model::ZebDiagramModel;
using zeb::log::warn;

namespace zeb::gui::diagram {

namespace {

constexpr int ColorColumn = 1;

// Compares the model itself and not its name, so a renamed one is still found. The handle of a
// deleted model gives null and matches no living model.
auto findSource(const std::vector<DiagramRecipe::Source>& sources, const zeb::scene::SceneElement* model)
{
    return std::find_if(sources.begin(), sources.end(),
                        [&](const auto& source) { return source.model.lock().get() == model; });
}

// Stops at the first step that has a group, and locks one step at a time. A model without
// collision groups has no contacts.
bool hasContacts(const DiagramRecipe::Source& source)
{
    const auto groups = zeb::collision::Handler::getInstance()->findCollisionGroups(source.model.lock().get());
    for (unsigned long step = 0; groups && step < groups->getCollisionTimes(); ++step)
        if (model::LockedStep(groups, step).getCount() > 0)
            return true;
    return false;
}

} // namespace

DiagramSettingsDialog::DiagramSettingsDialog(QWidget* parent)
    : QDialog(parent)
    , m_Form(this)
{
    updateSources();
    connectForm();
    updateStepLimits();
    chooseStepInView();
    checkAll();
    // enableKinds() may have left the kind as it was, and then no signal has set up the form for
    // it.
    diagramTypeChanged();
}

DiagramSettingsDialog::~DiagramSettingsDialog() = default;

/// Models may have come, gone or got other names since the last run. Those that stay keep their colours.
void DiagramSettingsDialog::updateSources()
{
    // Filling the list would report changed items, and checkAll() would run while list and
    // m_Sources do not yet match. Row i of the list must be entry i of m_Sources.
    const QSignalBlocker blocker(m_Form.listWidget);
    const std::vector<DiagramRecipe::Source> before = std::exchange(m_Sources, {});
    m_Form.listWidget->clear();
    // The rows are numbered anew, so the old row could mean another model.
    m_LastClickedRow = -1;
    for (const auto& model : zeb::scene::_GlobalScene()->getSceneElementsOfType(zeb::scene::SceneVCGModel::TypeName)) {
        const auto known = findSource(before, model.get());
        // Only a model that was not known takes a new colour, and the counter never goes back: if
        // one of the first two models goes and another comes, that one gets colour 2 and not a
        // colour already given out.
        m_Sources.push_back(
            known != before.end()
                ? *known
                : DiagramRecipe::Source{model->getWeakHandle(), diagrams::getSeriesColor(m_ProposedColors++)});
        (new QListWidgetItem(model->getName(), m_Form.listWidget))->setCheckState(Qt::Checked);
    }
}

void DiagramSettingsDialog::connectForm()
{
    using Self = DiagramSettingsDialog;
    const auto indexChanged = qOverload<int>(&QComboBox::currentIndexChanged);
    connect(m_Form.buttonBox, &QDialogButtonBox::accepted, this, &Self::accept);
    connect(m_Form.buttonBox, &QDialogButtonBox::rejected, this, &Self::reject);
    connect(m_Form.diagramSelection, indexChanged, this, &Self::selectionModeChanged);
    connect(m_Form.diagramType, indexChanged, this, &Self::diagramTypeChanged);
    connect(m_Form.colorTable, &QTableWidget::itemDoubleClicked, this, &Self::itemDoubleClicked);
    // Comes for ticks set by code too, which is why such places block the list's signals. The row
    // is noted first, because keepOneSource() reads it within checkAll().
    connect(m_Form.listWidget, &QListWidget::itemChanged, this, [this](QListWidgetItem* item) {
        m_LastClickedRow = m_Form.listWidget->row(item);
        checkAll();
    });
    // The clicked signal stays silent when diagramTypeChanged() sets the boxes, so showing a draft
    // does not replace it.
    for (QCheckBox* box : *m_Form.decorations)
        connect(box, &QCheckBox::clicked, this, &Self::decorationChanged);
    // The text is watched and not the value, so that OK also reacts to input that is not yet
    // acceptable.
    connect(m_Form.scalling->lineEdit(), &QLineEdit::textChanged, this, &Self::checkAll);
    for (QSlider* slider : {m_Form.sliderFrom, m_Form.sliderTo})
        connect(slider, &QSlider::valueChanged, this, [this, slider] { rangeChanged(slider); });
}

/// Steps may have come and gone since the last run. A range that reached the end still does.
void DiagramSettingsDialog::updateStepLimits()
{
    // The last index: 9 for 10 steps, and 0 when there are none.
    const int last = std::max(int(zeb::collision::Handler::getInstance()->getNumberOfTimeSteps()) - 1, 0);
    // Must be read before the maximum changes. A slider at 9 of 9 moves to 11 when there are 12
    // steps, while one at 7 stays there.
    const bool reachesEnd = m_Form.sliderTo->value() == m_Form.sliderTo->maximum();
    for (QSlider* slider : {m_Form.sliderFrom, m_Form.sliderTo, m_Form.sliderSet})
        slider->setMaximum(last);
    if (reachesEnd)
        m_Form.sliderTo->setValue(last);
}

void DiagramSettingsDialog::chooseStepInView()
{
    const unsigned long shown = zeb::collision::Handler::getInstance()->getCurrentCollisionTimeT();
    // Limited before the conversion, so that a large step number cannot overflow the int.
    m_Form.sliderSet->setValue(int(std::min<unsigned long>(shown, m_Form.sliderSet->maximum())));
}

void DiagramSettingsDialog::showEvent(QShowEvent* event)
{
    updateStepLimits();
    QDialog::showEvent(event);
}

// The measure comes first, as it decides which kinds are offered, then the sources, the kind and
// its draft. The steps come last, because whether there is a range depends on the draft. A diagram
// without a recipe leaves the form as it is.
void DiagramSettingsDialog::setDiagram(Diagram* diagram)
{
    mp_Diagram = diagram;
    const std::optional<DiagramRecipe> recipe = DiagramRecipe::of(*diagram);
    if (!recipe)
        return;
    updateSources();
    updateStepLimits();
    chooseStepInView();
    // A measure that is not in the list falls back to the first entry.
    m_Form.diagramSelection->setCurrentIndex(std::max(m_Form.diagramSelection->findData(recipe->measure), 0));
    for (int row = 0; row < int(m_Sources.size()); ++row) {
        // A hierarchy would keep another model while the ticks are not yet complete.
        const QSignalBlocker blocker(m_Form.listWidget);
        const auto source = findSource(recipe->sources, m_Sources[row].model.lock().get());
        const bool isShown = source != recipe->sources.end();
        if (isShown && source->color.isValid())
            m_Sources[row].color = source->color;
        m_Form.listWidget->item(row)->setCheckState(isShown ? Qt::Checked : Qt::Unchecked);
    }
    for (int index = 0; index < m_Form.diagramType->count(); ++index)
        if (const auto& kind = getDiagramKinds()[index]; *kind.type == *recipe->kind && (kind.measures & getMeasure()))
            m_Form.diagramType->setCurrentIndex(index);
    // Replaces the draft of this kind by one with the diagram's parameters. The form is then set
    // up by hand, since the signal of the kind came before this draft, or not at all if the index
    // stayed.
    setDraft(recipe->decorations, diagram);
    diagramTypeChanged();

    m_Form.scalling->setValue(recipe->factor);
    if (isSingleStep()) {
        // Fitting planes have no step that could have been chosen.
        if (!diagrams::showsFittingPlanes(*diagram))
            m_Form.sliderSet->setValue(recipe->firstStep);
        return;
    }
    // From 0 the range cannot be reversed on the way. Going from 5..8 to 1..3, setting the end
    // first would give 5..3 and mark the slider red.
    m_Form.sliderFrom->setValue(0);
    m_Form.sliderTo->setValue(recipe->lastStep);
    m_Form.sliderFrom->setValue(recipe->firstStep);
}

std::unique_ptr<DiagramSettingsDialog::Diagram> DiagramSettingsDialog::takeDiagram()
{
    // The caller becomes the owner. Until the next successful accept(), another call gives null.
    return std::move(mp_Accepted);
}

QString DiagramSettingsDialog::getDiagramTypeText() const
{
    return m_Form.diagramType->currentText();
}

// Works on the draft until everything has succeeded. A return before that leaves the dialog open
// and the diagram accepted earlier in place.
void DiagramSettingsDialog::accept()
{
    Diagram& draft = *getDraft().diagram;
    if (!confirmParameters(draft)) {
        // The panel says what is wrong.
        m_Form.tabWidget->setCurrentIndex(DiagramSettingsForm::SettingsTab);
        return warn("parameters could not be applied");
    }
    // Fitting planes have no steps, so the recipe gets step 0 and not one left over from another
    // kind.
    if (diagrams::showsFittingPlanes(draft))
        m_Form.sliderSet->setValue(0);
    std::unique_ptr<Diagram> diagram = getRecipe().createDiagram();
    if (!diagram)
        return warn(tr("You have to select at least one data source."));
    // The new diagram has the real data but not yet what was typed. The base values for painting
    // are calculated after the parameters have been taken over.
    copyParameters(draft, *diagram);
    diagram->updateParameters();
    diagram->calculatePaintBaseValues();
    // Stored before QDialog::accept(), so that whoever is told of the acceptance can already take
    // the diagram.
    mp_Accepted = std::move(diagram);
    mp_Diagram = mp_Accepted.get();
    QDialog::accept();
}

int DiagramSettingsDialog::getMeasure() const
{
    return m_Form.diagramSelection->currentData().toInt();
}

const diagrams::DiagramKind& DiagramSettingsDialog::getKind() const
{
    // Relies on the combo box listing the kinds in the order of getDiagramKinds().
    return getDiagramKinds()[m_Form.diagramType->currentIndex()];
}

// Not const, as asking for the draft may create it.
bool DiagramSettingsDialog::isSingleStep()
{
    return getDraft().diagram->isSingleStep();
}

// In ascending order; the numbers index both the list and m_Sources.
std::vector<int> DiagramSettingsDialog::getCheckedRows() const
{
    std::vector<int> rows;
    for (int row = 0; row < m_Form.listWidget->count(); ++row)
        if (m_Form.listWidget->item(row)->checkState() == Qt::Checked)
            rows.push_back(row);
    return rows;
}

DiagramRecipe DiagramSettingsDialog::getRecipe()
{
    DiagramRecipe recipe;
    for (const int row : getCheckedRows())
        recipe.sources.push_back(m_Sources[row]);
    recipe.measure = getMeasure();
    recipe.kind = getKind().type;
    recipe.decorations = m_Form.decorations->getChecked();
    recipe.factor = m_Form.scalling->value();
    if (isSingleStep()) {
        // A single step is a range whose two ends are the same.
        recipe.firstStep = recipe.lastStep = m_Form.sliderSet->value();
        return recipe;
    }
    recipe.firstStep = m_Form.sliderFrom->value();
    // A path may have gone on since the slider got its maximum.
    const int lastStep = m_Form.sliderTo->value();
    recipe.lastStep = lastStep == m_Form.sliderTo->maximum() ? DiagramRecipe::OpenEnd : lastStep;
    return recipe;
}

void DiagramSettingsDialog::selectionModeChanged()
{
    // What was typed reaches its draft before the units change, and the panels built afterwards
    // show the new units.
    closeParameterPanels();
    for (auto& [index, draft] : m_Drafts)
        setAxisUnits(*draft.diagram, getMeasure());
    buildParameterPanels();
    checkAll();
}

void DiagramSettingsDialog::checkAll()
{
    if (getMeasure() == ZebDiagramModel::HIERARCHY)
        keepOneSource();
    // May switch to another kind, so it comes before getKind() is asked about colours. Likewise
    // keepOneSource() comes before the ticks are counted.
    enableKinds();
    const bool hasSource = !getCheckedRows().empty();
    enableOk();
    m_Form.tabWidget->setTabEnabled(DiagramSettingsForm::DiagramTab, hasSource);
    m_Form.tabWidget->setTabEnabled(DiagramSettingsForm::ColorTab, hasSource && getKind().hasColorPerModel);
    m_Form.tabWidget->setTabEnabled(DiagramSettingsForm::SettingsTab, hasSource);
    setUpColorTable();
}

void DiagramSettingsDialog::enableOk()
{
    // The range sliders are hidden for a single step, so their order does not matter then.
    const bool hasRange = isSingleStep() || !isRangeReversed();
    m_Form.buttonBox->button(QDialogButtonBox::Ok)
        ->setEnabled(hasRange && !getCheckedRows().empty() && m_Form.scalling->hasAcceptableInput());
}

bool DiagramSettingsDialog::isRangeReversed() const
{
    // Equal ends are allowed: 4 to 4 is a range of one step.
    return m_Form.sliderFrom->value() > m_Form.sliderTo->value();
}

/// The one that was clicked last, or else the last in the list that has contacts.
void DiagramSettingsDialog::keepOneSource()
{
    const std::vector<int> rows = getCheckedRows();
    if (rows.size() < 2)
        return;
    int kept = m_LastClickedRow;
    // The last click may have removed a tick, or there was none and the row is -1. With rows 0, 2
    // and 3 ticked and contacts in 0 and 2, row 2 is kept; without contacts it would be 3.
    if (std::count(rows.begin(), rows.end(), kept) == 0) {
        const auto last =
            std::find_if(rows.rbegin(), rows.rend(), [this](int row) { return hasContacts(m_Sources[row]); });
        kept = last != rows.rend() ? *last : rows.back();
    }
    // Otherwise each tick removed here would count as a click and start checkAll() again.
    const QSignalBlocker blocker(m_Form.listWidget);
    for (const int row : rows)
        if (row != kept)
            m_Form.listWidget->item(row)->setCheckState(Qt::Unchecked);
}

void DiagramSettingsDialog::enableKinds()
{
    const auto* const items = static_cast<QStandardItemModel*>(m_Form.diagramType->model());
    for (int index = 0; index < items->rowCount(); ++index) {
        const bool isOffered = getDiagramKinds()[index].measures & getMeasure();
        items->item(index)->setEnabled(isOffered);
        // Moves to the first kind that fits the measure. The signal leads through
        // diagramTypeChanged() and checkAll() back here, which ends because the present kind then
        // fits.
        if (isOffered && !(getKind().measures & getMeasure()))
            m_Form.diagramType->setCurrentIndex(index);
    }
}

void DiagramSettingsDialog::diagramTypeChanged()
{
    m_Form.multiStep->setVisible(!isSingleStep());
    m_Form.singleStep->setVisible(isSingleStep());
    // Boxes and panels are filled from the draft, so a kind that was visited before comes back
    // with its own decorations and parameters.
    m_Form.decorations->setOffered(getKind().decorations);
    m_Form.decorations->setChecked(getDraft().decorations);
    buildParameterPanels();
    checkAll();
}

void DiagramSettingsDialog::decorationChanged()
{
    // The decorations are fixed when a diagram is created, so a new draft is made that takes over
    // the parameters of the old one.
    setDraft(m_Form.decorations->getChecked(), getDraft().diagram.get());
    buildParameterPanels();
}

void DiagramSettingsDialog::rangeChanged(QSlider* moved)
{
    // Only the moved slider turns red, but both are cleared: if the start goes to 9 in 5..8,
    // moving the end to 10 must clear the start.
    if (isRangeReversed())
        moved->setStyleSheet("background-color:rgb(255,0,0);");
    else
        for (QSlider* slider : {m_Form.sliderFrom, m_Form.sliderTo})
            slider->setStyleSheet({});
    enableOk();
}

void DiagramSettingsDialog::setUpColorTable()
{
    const std::vector<int> rows = getCheckedRows();
    m_Form.colorTable->setRowCount(int(rows.size()));
    for (int i = 0; i < int(rows.size()); ++i) {
        auto* const color = new QTableWidgetItem(" ");
        // Table rows count the ticked models only. With list rows 0 and 2 ticked, table row 1
        // stands for list row 2, which a double click needs to find the source.
        color->setData(Qt::UserRole, rows[i]);
        color->setBackground(m_Sources[rows[i]].color);
        color->setToolTip(tr("Double-click to change the color"));
        m_Form.colorTable->setItem(i, 0, new QTableWidgetItem(m_Form.listWidget->item(rows[i])->text()));
        m_Form.colorTable->setItem(i, ColorColumn, color);
    }
}

void DiagramSettingsDialog::itemDoubleClicked(QTableWidgetItem* item)
{
    if (item->column() != ColorColumn)
        return;
    const int row = item->data(Qt::UserRole).toInt();
    // The colour dialog runs its own event loop, in which this dialog may be deleted, so no member
    // may be touched before the check. Cancelling gives an invalid colour.
    const QPointer<QDialog> self(this);
    const QColor color = QColorDialog::getColor(m_Sources[row].color);
    if (!self || !color.isValid())
        return;
    m_Sources[row].color = color;
    item->setBackground(color);
}

DiagramSettingsDialog::Draft& DiagramSettingsDialog::getDraft()
{
    // A draft is made when its kind is first needed, with the decorations that the kind offers.
    if (m_Drafts.count(m_Form.diagramType->currentIndex()) == 0)
        setDraft(getKind().decorations, nullptr);
    return m_Drafts.at(m_Form.diagramType->currentIndex());
}

void DiagramSettingsDialog::setDraft(int decorations, Diagram* withParametersOf)
{
    // If the panels show the draft that is copied below, this first writes what was typed into it.
    closeParameterPanels();
    const DiagramHandler::ModelPtr stub(new model::ZebTemplateStub(getMeasure(), false));
    std::unique_ptr<Diagram> diagram = DiagramHandler::getInstance()->createDiagram(getKind().type, decorations, stub);
    // Set before the parameters are copied, so that the copied units prevail over these defaults.
    setAxisUnits(*diagram, getMeasure());
    if (withParametersOf)
        copyParameters(*withParametersOf, *diagram);
    // As the axis shows it: the system of measures may have changed since it was typed.
    if (auto* const unit = diagram->findParameter(diagrams::XYAxis::getYAxisUnitParameterName()))
        unit->castString(diagrams::XYAxis::getPresentUnit(unit->toString(), getMeasure()));
    // Comes last, because withParametersOf may belong to the very draft that is replaced and
    // deleted here.
    m_Drafts[m_Form.diagramType->currentIndex()] = {decorations, std::move(diagram)};
}

void DiagramSettingsDialog::buildParameterPanels()
{
    closeParameterPanels();
    // Remembers whose parameters the panels show, which may no longer be the chosen kind's draft
    // when they are closed.
    mp_DraftInPanels = getDraft().diagram.get();
    mp_Panels.reset(createParameterPanels(*mp_DraftInPanels));
    m_Form.settings->layout()->addWidget(mp_Panels.get());
}

/// What was typed stays with its draft, as far as it converts.
void DiagramSettingsDialog::closeParameterPanels()
{
    // Writes while the widgets still exist. The pointer is cleared at once, so that a further call
    // writes nothing.
    if (mp_DraftInPanels)
        confirmParameters(*std::exchange(mp_DraftInPanels, nullptr));
    mp_Panels.reset();
}

} // namespace zeb::gui::diagram
