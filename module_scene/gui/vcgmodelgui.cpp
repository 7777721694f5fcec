/*
 * Builds a form for the looks and the mesh size of one mesh model. Edits run handlers that call
 * the element's setters, while updateGUI() goes the other way and reads the element back into the
 * same controls. The average edge length stands apart: it is measured when the number of faces to
 * test is set, stored in m_EdgeLength, and from then on only formatted.
 */
#include "module_scene/gui/vcgmodelgui.h"

#include "kernel/events/globalevents.h"
#include "kernel/gui/qcolorframe.h"
#include "kernel/gui/typedfield.h"
#include "module_scene/gui/elementpanels.h"
#include "module_scene/tree/sceneevents.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QSlider>

namespace zeb::gui {

namespace {

constexpr int FacesToTest = 100;

QSlider* addSlider(QFormLayout* layout, const QString& name, int maximum)
{
    auto* const slider = new QSlider(Qt::Horizontal);
    slider->setRange(0, maximum);
    slider->setMinimumWidth(100);
    layout->addRow(name, slider);
    return slider;
}

void addSpacing(QFormLayout* layout)
{
    layout->addItem(new QSpacerItem(0, 10, QSizePolicy::Minimum, QSizePolicy::Fixed));
}

} // namespace

VCGModelGUI::VCGModelGUI(SceneVCGModel* element)
    : PropertyPanel(element, "VCGModelGUI")
    , mp_Element(element)
{
    auto* const layout = new QFormLayout(this);
    addLooks(layout);
    addSpacing(layout);
    addMaterial(layout);
    addSpacing(layout);
    addMeshSize(layout);

    m_Refresher.follow({zeb::events::SCENE_MEASURING_CHANGED, zeb::events::SETTINGS_CHANGED});
    // The rows must exist by now, since this writes into the label that addMeshSize() creates.
    facesToTestChanged(FacesToTest);
    refresh();
}

QColorFrame* VCGModelGUI::addColor(QFormLayout* layout, const QString& name, const ColorSetter& set)
{
    auto* const frame = new QColorFrame;
    // The setter is captured by value, because the handler runs after this call has returned. A
    // member function such as setModelColor fits ColorSetter, which passes the element as the
    // object to call it on.
    edit(frame, &QColorFrame::colorSelected, [this, set](const QColor& color) { set(*mp_Element, color); });
    layout->addRow(name, frame);
    return frame;
}

void VCGModelGUI::addLooks(QFormLayout* layout)
{
    mp_Wireframe = new QCheckBox(tr("Enable wireframe"));
    edit(mp_Wireframe, &QCheckBox::toggled, [this](bool on) { mp_Element->setWireframeEnabled(on); });
    layout->addRow(mp_Wireframe);
    mp_ModelColor = addColor(layout, tr("Model color"), &SceneVCGModel::setModelColor);
    mp_Alpha = addSlider(layout, tr("Alpha value"), 100);
    // The slider counts transparency, not opacity: 0 gives opacity 1, 25 gives 0.75 and 100 gives
    // 0.
    edit(mp_Alpha, &QSlider::valueChanged,
         [this](int value) { mp_Element->setOpacity(1.0 - static_cast<float>(value) * 0.01f); });

    const auto* const mesh = mp_Element->getMeshModel();
    // When the mesh has face colors enabled, the model color and alpha are greyed out together
    // with their labels. This is decided once, while the panel is built, and has to follow both
    // rows, because labelForField() finds labels only for widgets already in this layout.
    if (mesh && mesh->m_Mesh.isEnabled(mesh->m_Mesh.FaceColor))
        for (QWidget* const widget : std::initializer_list<QWidget*>{mp_ModelColor, mp_Alpha}) {
            widget->setEnabled(false);
            layout->labelForField(widget)->setEnabled(false);
        }
}

void VCGModelGUI::addMaterial(QFormLayout* layout)
{
    mp_Advanced = new QGroupBox(tr("Advanced Coloring"));
    mp_Advanced->setCheckable(true);
    edit(mp_Advanced, &QGroupBox::toggled, [this](bool on) { mp_Element->enableAdvancedColoring(on); });
    auto* const rows = new QFormLayout(mp_Advanced);
    mp_AmbientColor = addColor(rows, tr("Ambient color"), &SceneVCGModel::setAmbientColor);
    mp_DiffuseColor = addColor(rows, tr("Diffuse color"), &SceneVCGModel::setDiffuseColor);
    mp_SpecularColor = addColor(rows, tr("Specular color"), &SceneVCGModel::setSpecularColor);
    mp_Shininess = addSlider(rows, tr("Shininess"), 128);
    edit(mp_Shininess, &QSlider::valueChanged, [this](int value) { mp_Element->setShininess(value); });
    layout->addRow(mp_Advanced);
}

void VCGModelGUI::addMeshSize(QFormLayout* layout)
{
    const auto* const mesh = mp_Element->getMeshModel();
    // Both counts are read once, while the panel is built; without a mesh they are 0.
    const int vertices = mesh ? mesh->m_Mesh.vn : 0;
    const int faces = mesh ? mesh->m_Mesh.fn : 0;
    mp_EdgeLength = new QLabel;
    auto* const facesToTest = new IntegerField;
    // The upper end is at least 1, which keeps the range valid for a mesh without faces. The range
    // precedes the value, so the spin box cuts the value to fit: with 40 faces the field starts at
    // 40.
    facesToTest->setRange(1, std::max(1, faces));
    facesToTest->setValue(FacesToTest);
    edit(facesToTest, QOverload<int>::of(&QSpinBox::valueChanged), [this](int count) { facesToTestChanged(count); });
    layout->addRow(tr("Avg. edge length:"), mp_EdgeLength);
    layout->addRow(tr("# faces to test:"), facesToTest);
    addSpacing(layout);
    layout->addRow(tr("# vertices:"), new QLabel(QString::number(vertices)));
    layout->addRow(tr("# faces:"), new QLabel(QString::number(faces)));
}

void VCGModelGUI::updateGUI()
{
    mp_Wireframe->setChecked(mp_Element->isWireframeEnabled());
    mp_ModelColor->setColor(mp_Element->getModelColor());
    // Rounded, or the slider would come back one below where the user left it.
    mp_Alpha->setValue(qRound(100 * (1 - mp_Element->getOpacity())));
    mp_Advanced->setChecked(mp_Element->isAdvancedColoringEnabled());
    mp_AmbientColor->setColor(mp_Element->getAmbientColor());
    mp_DiffuseColor->setColor(mp_Element->getDiffuseColor());
    mp_SpecularColor->setColor(mp_Element->getSpecularColor());
    mp_Shininess->setValue(static_cast<int>(mp_Element->getShininess()));
    showEdgeLength();
}

void VCGModelGUI::facesToTestChanged(int faces)
{
    m_EdgeLength = mp_Element->getAverageEdgeLength(faces);
    showEdgeLength();
}

void VCGModelGUI::showEdgeLength()
{
    mp_EdgeLength->setText(formatLength(m_EdgeLength));
}

} // namespace zeb::gui
