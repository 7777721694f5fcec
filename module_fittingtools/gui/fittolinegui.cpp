/*
 * Lets the user set the angle of a preview plane with a slider or a number field, and turns the
 * accepted plane into a command string. The slider writes to the field, and the field's change
 * updates both slider and preview, so degreeChanged() is the one place where an angle takes
 * effect. Ok runs the command and then closes as Abort does. The destructor removes the preview in
 * either case.
 */
#include "module_fittingtools/gui/fittolinegui.h"

#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "module_fittingtools/commands/fittoline.h"
#include "module_scene/tree/sceneevents.h"

#include <QDialogButtonBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSlider>

using namespace zeb::scene;
using zeb::scene::fittingtools::SceneFitToLinePlane;

namespace zeb::gui::fittingtools {

namespace {

// Writes the command's name, the quoted name of the reference, and nine numbers in brackets: first
// point, second point, normal, each as x, y, z.
QString buildCommandString(const SceneFitToLinePlane& plane)
{
    QStringList numbers;
    for (const auto& vector : {plane.getFirstPoint(), plane.getSecondPoint(), plane.getPlaneNormal()})
        for (unsigned axis = 0; axis < 3; ++axis)
            numbers << zeb::util::exactArgument(vector[axis]);
    return QString("%1(%2,[%3])")
        .arg(zeb::commands::fittingtools::FitToLine::CommandName,
             zeb::util::quoteArgument(plane.getReferenceElement()->getName()), numbers.join(','));
}

} // namespace

FitToLineGUI::FitToLineGUI(const zeb::util::ZPointer<SceneFitToLinePlane>& preview)
    : m_Scene(_GlobalScene())
    , m_StructureLock(m_Scene.get(), SceneLocker::LOCK_STRUCTURE)
    , m_Preview(preview.get())
    , m_Refresher([this] { closeWithoutPreview(); })
    , mp_Slider(new QSlider(Qt::Horizontal))
    , mp_Degree(new DecimalField)
{
    // The slider holds whole numbers only, so 18000 stands for 180 degrees and a page step of 1000
    // for 10.
    mp_Slider->setRange(0, 18000);
    mp_Slider->setPageStep(1000);
    mp_Slider->setMinimumWidth(180);
    mp_Degree->setRange(0, 180);
    auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Abort);
    connect(mp_Slider, &QSlider::valueChanged, this, [this](int value) { mp_Degree->setValue(value / 100.0); });
    connect(mp_Degree, qOverload<double>(&QDoubleSpinBox::valueChanged), this, &FitToLineGUI::degreeChanged);
    // Follows the text and not the value, since a half-typed entry can be unacceptable without a
    // change of value.
    connect(mp_Degree->lineEdit(), &QLineEdit::textChanged, this,
            [this, ok = buttons->button(QDialogButtonBox::Ok)] { ok->setEnabled(mp_Degree->hasAcceptableInput()); });
    connect(buttons, &QDialogButtonBox::accepted, this, &FitToLineGUI::startFitToLine);
    connect(buttons, &QDialogButtonBox::rejected, this, &FitToLineGUI::abortFitToLine);
    m_Refresher.follow({zeb::events::SCENE_ELEMENT_REMOVED});

    auto* const row = new QHBoxLayout;
    row->addWidget(mp_Slider);
    row->addWidget(mp_Degree);
    auto* const layout = new QVBoxLayout(this);
    layout->addWidget(new QLabel(tr("Degree (0-180)")));
    layout->addLayout(row);
    layout->addWidget(buttons);
}

FitToLineGUI::~FitToLineGUI()
{
    // The preview may have gone already, for instance through a command, and then there is nothing
    // to remove.
    if (const auto preview = m_Preview.lock())
        m_Scene->removeElement(preview.get());
}

void FitToLineGUI::degreeChanged(double degree)
{
    // A slider that stands right stays: set back from 29 to 28, the arrow keys would never get it any further.
    if (mp_Slider->value() != qRound(degree * 100)) {
        // Otherwise the slider's signal would write its rounded value back into the field and
        // replace what the user entered.
        const QSignalBlocker blocker(mp_Slider);
        mp_Slider->setValue(int(degree * 100));
    }
    if (const auto preview = m_Preview.lock())
        preview->setDegree(degree);
}

void FitToLineGUI::startFitToLine()
{
    // The string is built from the preview, so this must come before closing.
    if (const auto preview = m_Preview.lock())
        zeb::main::Overseer::executeNativeCommand(buildCommandString(*preview));
    abortFitToLine();
}

// Takes the parent along if there is one, as it would otherwise stay open and empty. Deletion
// waits for the event loop because this runs inside signals of the widget's own buttons.
void FitToLineGUI::abortFitToLine()
{
    (parentWidget() ? parentWidget() : this)->deleteLater();
}

void FitToLineGUI::closeWithoutPreview()
{
    // A pointer that still locks is not enough: the element can outlive its removal from the
    // scene, so the scene is asked as well.
    const auto preview = m_Preview.lock();
    if (!preview || !m_Scene->isExisting(preview.get()))
        abortFitToLine();
}

} // namespace zeb::gui::fittingtools
