/*
 * Builds the widget tree of the settings dialog: a tab widget with four tabs above a button box.
 * The constructor makes the outer widgets first, then lets one function per tab create the rest
 * and store the pointers as it goes, so the members are set once it returns. Widgets start without
 * a parent and come under the dialog when a layout or the tab widget takes them in. The signals
 * connected here just keep a slider and its spin box alike; what the choices mean is left to the
 * dialog.
 */
#include "module_diagram/gui/diagramsettingsform.h"

#include "module_diagram/diagrams/diagramtypes.h"
#include "module_diagram/gui/icon.h"

#include <QtWidgets>

namespace zeb::gui::diagram {

namespace {

// Gives the widget an object name, by which findChild() and style sheets can reach it. Unless a
// parent is among the arguments, the result must be put into a layout or a tab, or nothing deletes
// it.
template <class Widget, class... Arguments>
Widget* create(const QString& name, const Arguments&... arguments)
{
    auto* const widget = new Widget(arguments...);
    widget->setObjectName(name);
    return widget;
}

// Slider and spin box set each other. This ends by itself, since Qt emits valueChanged only for a
// new value: typing 7 moves the slider to 7, which sets the spin box to the 7 it already has. The
// range goes one way, so change it at the slider.
QSlider* addStepRow(QGridLayout* grid, int row, const QString& name, const QString& toolTip, const QString& label = {})
{
    auto* const slider = create<QSlider>("slider" + name, Qt::Horizontal);
    auto* const spin = create<IntegerField>("spin" + name);
    QObject::connect(slider, &QSlider::rangeChanged, spin, &QSpinBox::setRange);
    QObject::connect(slider, &QSlider::valueChanged, spin, &QSpinBox::setValue);
    QObject::connect(spin, qOverload<int>(&QSpinBox::valueChanged), slider, &QSlider::setValue);
    // Must follow the connections: the slider's change to the range 0 to 0 is what brings the spin
    // box to the same range.
    slider->setMaximum(0);
    slider->setToolTip(toolTip);
    spin->setToolTip(toolTip);
    if (!label.isEmpty())
        grid->addWidget(new QLabel(label), row, 0);
    grid->addWidget(slider, row, 1);
    grid->addWidget(spin, row, 2);
    return slider;
}

} // namespace

DiagramSettingsForm::DiagramSettingsForm(QDialog* dialog)
    : tabWidget(create<QTabWidget>("tabWidget"))
    , settings(create<QWidget>("settings"))
    , buttonBox(create<QDialogButtonBox>("buttonBox", QDialogButtonBox::Ok | QDialogButtonBox::Cancel))
{
    dialog->setWindowTitle(tr("Diagram Settings"));
    dialog->resize(683, 574);
    auto* const layout = new QVBoxLayout(dialog);
    layout->addWidget(tabWidget);
    layout->addWidget(buttonBox);

    // The page stays empty here; its layout is ready for widgets that come later.
    new QVBoxLayout(settings);
    // The order of the addTab() calls must match the enum Tab, whose values are the tab indices:
    // DataTab is 0, SettingsTab is 3.
    tabWidget->addTab(createDataTab(), tr("Data Selection"));
    tabWidget->addTab(createDiagramTab(), tr("Diagram && Time"));
    tabWidget->addTab(createColorTab(), tr("Color"));
    tabWidget->addTab(settings, tr("Diagram Settings"));
}

QWidget* DiagramSettingsForm::createDataTab()
{
    diagramSelection = create<QComboBox>("diagramSelection");
    for (const MeasureChoice& measure : getMeasureChoices()) {
        diagramSelection->addItem(measure.text, measure.option);
        // addItem() takes no tool tip, so it is set on the row just added: with three items, that
        // is row 2.
        diagramSelection->setItemData(diagramSelection->count() - 1, measure.toolTip, Qt::ToolTipRole);
    }
    listWidget = create<QListWidget>("listWidget");
    listWidget->setToolTip(tr("The models whose contact regions are shown"));

    auto* const tab = create<QWidget>("data");
    auto* const grid = new QGridLayout(tab);
    grid->addWidget(new QLabel(tr("Type:")), 0, 0);
    grid->addWidget(diagramSelection, 0, 1);
    grid->addWidget(listWidget, 1, 0, 1, 2);
    grid->addWidget(new QLabel(tr("You have to select at least one data source.")), 2, 0, 1, 2);
    grid->setColumnStretch(1, 1);
    return tab;
}

QWidget* DiagramSettingsForm::createDiagramTab()
{
    diagramType = create<QComboBox>("diagramType");
    // Unlike the measures, the kinds get no item data, so the row is the one link from an entry to
    // its kind.
    for (const auto& kind : zeb::diagram::diagrams::getDiagramKinds()) {
        diagramType->addItem(zeb::diagram::getIcon(kind.icon), kind.text);
        diagramType->setItemData(diagramType->count() - 1, kind.toolTip, Qt::ToolTipRole);
    }
    auto* const type = create<QGroupBox>("groupBox", tr("Diagram type"));
    (new QHBoxLayout(type))->addWidget(diagramType);

    auto* const options = create<QGroupBox>("options", tr("Options"));
    // The boxes need a layout to go into, so the optional stays empty until this point.
    decorations.emplace(new QVBoxLayout(options));

    multiStep = create<QGroupBox>("multiStep", tr("Time step range"));
    auto* const range = new QGridLayout(multiStep);
    sliderFrom = addStepRow(range, 0, "From", tr("The first step that is shown"), tr("From:"));
    sliderTo =
        addStepRow(range, 1, "To", tr("The last step that is shown; at the right end, new steps are added"), tr("To:"));
    singleStep = create<QGroupBox>("singleStep", tr("Time step"));
    sliderSet = addStepRow(new QGridLayout(singleStep), 0, "Set", tr("The step that is shown"));

    auto* const tab = create<QWidget>("diagram");
    auto* const layout = new QVBoxLayout(tab);
    // Both time step boxes go into the layout, and neither is hidden here.
    for (QGroupBox* box : {type, options, createScalingBox(), multiStep, singleStep})
        layout->addWidget(box);
    // Takes up the spare height, so that the boxes stay together at the top.
    layout->addStretch();
    return tab;
}

QGroupBox* DiagramSettingsForm::createScalingBox()
{
    scalling = create<DecimalField>("scalling");
    // Keeps zero and negative factors out, which would flatten or flip the y-axis.
    scalling->setRange(0.1, 20);
    scalling->setSingleStep(0.1);
    scalling->setValue(1);
    scalling->setToolTip(tr("Scale factor for the y-axis"));
    auto* const box = create<QGroupBox>("yScalling", tr("Y-Scaling"));
    (new QFormLayout(box))->addRow(tr("Factor:"), scalling);
    return box;
}

QWidget* DiagramSettingsForm::createColorTab()
{
    colorTable = create<QTableWidget>("colorTable", 0, 2);
    colorTable->setHorizontalHeaderLabels({tr("Name"), tr("Color")});
    colorTable->horizontalHeader()->setStretchLastSection(true);
    colorTable->verticalHeader()->hide();
    // A double click opens no editor in the cell, so it is free for another use.
    colorTable->setEditTriggers(QAbstractItemView::NoEditTriggers);
    // A selection would cover the colour.
    colorTable->setSelectionMode(QAbstractItemView::NoSelection);
    auto* const tab = create<QWidget>("color");
    (new QVBoxLayout(tab))->addWidget(colorTable);
    return tab;
}

} // namespace zeb::gui::diagram
