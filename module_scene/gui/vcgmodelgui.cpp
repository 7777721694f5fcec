#include "module_scene/gui/vcgmodelgui.h"

#include "kernel/events/globalevents.h"
#include "kernel/gui/qcolorframe.h"
#include "kernel/main/listen.h"
#include "kernel/util/workerdelegate.h"
#include "kernel/util/zobserver.h"
#include "module_scene/gui/elementdock.h"
#include "module_scene/measuresystem.h"
#include "module_scene/scene.h"
#include "module_scene/sceneevents.h"

#include <QCheckBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QSlider>
#include <QSpinBox>

using zeb::scene::SceneVCGModel;

namespace zeb::gui {

/// Hears of changes that come from elsewhere.
class VCGModelGUI::PropertyObserver : public zeb::util::ZObserver
{
public:
    PropertyObserver(SceneVCGModel* element, DeferredUpdate& refresh)
        : mp_Element(element)
        , m_Refresh(refresh)
    {
        mp_Element->attachObserver(this);
    }
    ~PropertyObserver() override { mp_Element->detachObserver(this); }

    void update(void* cause, void*) override
    {
        if (reinterpret_cast<std::intptr_t>(cause) == SceneVCGModel::CHANGED_PROPERTY)
            m_Refresh.request();
    }

private:
    SceneVCGModel* const mp_Element;
    DeferredUpdate& m_Refresh;
};

VCGModelGUI::VCGModelGUI(SceneVCGModel* element)
    : mp_Element(element)
    , m_Refresh([this] { updateGUI(); })
{
    auto* const layout = new QFormLayout(this);
    addLooks(layout);
    addMaterial(layout);
    addMeshSize(layout);
    mp_Dock = createElementDock("VCGModelGUI", this);
    updateGUI();

    zeb::main::listen(this, zeb::events::SCENE_MEASURING_CHANGED, &VCGModelGUI::measuringChanged);
    zeb::main::listen(this, zeb::events::SETTINGS_CHANGED, &VCGModelGUI::measuringChanged);
    zeb::main::listen(this, zeb::events::SCENE_ELEMENT_BEFORE_DELETED, &VCGModelGUI::elementDies, element);
    mp_Observer = std::make_unique<PropertyObserver>(element, m_Refresh);
}

VCGModelGUI::~VCGModelGUI()
{
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

QColorFrame* VCGModelGUI::addColor(QFormLayout* layout, const QString& name, void (SceneVCGModel::*set)(const QColor&))
{
    auto* const frame = new QColorFrame;
    connect(frame, &QColorFrame::colorSelected, this, [this, set](const QColor& color) {
        if (mp_Element)
            (mp_Element->*set)(color);
    });
    layout->addRow(name, frame);
    return frame;
}

QSlider* VCGModelGUI::addSlider(QFormLayout* layout, const QString& name, int maximum)
{
    auto* const slider = new QSlider(Qt::Horizontal);
    slider->setRange(0, maximum);
    slider->setMinimumWidth(100);
    layout->addRow(name, slider);
    return slider;
}

void VCGModelGUI::addLooks(QFormLayout* layout)
{
    mp_Wireframe = new QCheckBox(tr("Enable wireframe"));
    connect(mp_Wireframe, &QCheckBox::toggled, this, [this](bool on) {
        if (mp_Element)
            mp_Element->setWireframeEnabled(on);
    });
    layout->addRow(mp_Wireframe);
    mp_ModelColor = addColor(layout, tr("Model color"), &SceneVCGModel::setModelColor);
    mp_Alpha = addSlider(layout, tr("Alpha value"), 100);
    connect(mp_Alpha, &QSlider::valueChanged, this, [this](int value) {
        if (mp_Element)
            mp_Element->setOpacity(1.0 - static_cast<float>(value) * 0.01f);
    });

    const auto* const mesh = mp_Element->getMeshModel();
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
    connect(mp_Advanced, &QGroupBox::toggled, this, [this](bool on) {
        if (mp_Element)
            mp_Element->enableAdvancedColoring(on);
    });
    auto* const rows = new QFormLayout(mp_Advanced);
    mp_AmbientColor = addColor(rows, tr("Ambient color"), &SceneVCGModel::setAmbientColor);
    mp_DiffuseColor = addColor(rows, tr("Diffuse color"), &SceneVCGModel::setDiffuseColor);
    mp_SpecularColor = addColor(rows, tr("Specular color"), &SceneVCGModel::setSpecularColor);
    mp_Shininess = addSlider(rows, tr("Shininess"), 128);
    connect(mp_Shininess, &QSlider::valueChanged, this, [this](int value) {
        if (mp_Element)
            mp_Element->setShininess(value);
    });
    layout->addRow(mp_Advanced);
}

void VCGModelGUI::addMeshSize(QFormLayout* layout)
{
    const auto* const mesh = mp_Element->getMeshModel();
    const int vertices = mesh ? mesh->m_Mesh.vn : 0;
    const int faces = mesh ? mesh->m_Mesh.fn : 0;
    mp_EdgeLength = new QLabel;
    mp_FacesToTest = new QSpinBox;
    mp_FacesToTest->setRange(1, std::max(1, faces));
    mp_FacesToTest->setValue(100);
    connect(mp_FacesToTest, QOverload<int>::of(&QSpinBox::valueChanged), this, &VCGModelGUI::showEdgeLength);
    layout->addRow(tr("Avg. edge length:"), mp_EdgeLength);
    layout->addRow(tr("# faces to test:"), mp_FacesToTest);
    layout->addRow(tr("# vertices:"), new QLabel(QString::number(vertices)));
    layout->addRow(tr("# faces:"), new QLabel(QString::number(faces)));
}

void VCGModelGUI::measuringChanged(const zeb::main::Event*)
{
    m_Refresh.request();
}

void VCGModelGUI::elementDies(const zeb::main::Event*)
{
    // The user may be working with the panel at this very moment.
    zeb::util::runOnApplicationThread([this] {
        mp_Observer.reset();
        mp_Element = nullptr;
    });
}

void VCGModelGUI::updateGUI()
{
    if (!mp_Element)
        return;
    // The sliders are coarser than the values and must not write them back.
    const QSignalBlocker blockers[] = {QSignalBlocker(mp_Wireframe), QSignalBlocker(mp_Alpha),
                                       QSignalBlocker(mp_Advanced), QSignalBlocker(mp_Shininess)};
    mp_Wireframe->setChecked(mp_Element->isWireframeEnabled());
    mp_ModelColor->setColor(mp_Element->getModelColor());
    mp_Alpha->setValue(qRound(100 * (1 - mp_Element->getOpacity())));
    mp_Advanced->setChecked(mp_Element->isAdvancedColoringEnabled());
    mp_AmbientColor->setColor(mp_Element->getAmbientColor());
    mp_DiffuseColor->setColor(mp_Element->getDiffuseColor());
    mp_SpecularColor->setColor(mp_Element->getSpecularColor());
    mp_Shininess->setValue(static_cast<int>(mp_Element->getShininess()));
    showEdgeLength();
}

void VCGModelGUI::showEdgeLength()
{
    if (!mp_Element || !mp_Element->getMeshModel())
        return;
    const auto* const system = zeb::util::MeasureSystem::getInstance();
    const double length = mp_Element->getAverageEdgeLength(mp_FacesToTest->value());
    mp_EdgeLength->setText(QString::number(system->measure(zeb::scene::_GlobalScene()->getMeasuring() * length)) + " " +
                           system->getMeasureExtension());
}

} // namespace zeb::gui
