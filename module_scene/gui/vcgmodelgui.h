#pragma once

#include "kernel/gui/deferredupdate.h"
#include "kernel/main/event.h"
#include "module_scene/scenevcgmodel.h"

#include <QDockWidget>

class QCheckBox;
class QFormLayout;
class QGroupBox;
class QLabel;
class QSlider;
class QSpinBox;

namespace zeb::gui {

class QColorFrame;

/// The looks of a mesh model, and the size of its mesh.
class VCGModelGUI : public QWidget
{
    Q_OBJECT
public:
    explicit VCGModelGUI(zeb::scene::SceneVCGModel* element);
    ~VCGModelGUI() override;

    /// The dock that holds the panel.
    QDockWidget* getDockWidget() const { return mp_Dock; }

private:
    class PropertyObserver;
    using SceneVCGModel = zeb::scene::SceneVCGModel;

    void addLooks(QFormLayout* layout);
    void addMaterial(QFormLayout* layout);
    void addMeshSize(QFormLayout* layout);
    QColorFrame* addColor(QFormLayout* layout, const QString& name, void (SceneVCGModel::*set)(const QColor&));
    QSlider* addSlider(QFormLayout* layout, const QString& name, int maximum);

    void measuringChanged(const zeb::main::Event* event);
    void elementDies(const zeb::main::Event* event);
    void updateGUI();
    void showEdgeLength();

    /// Null as soon as the element begins to die.
    SceneVCGModel* mp_Element;
    std::unique_ptr<PropertyObserver> mp_Observer;
    QDockWidget* mp_Dock;
    QCheckBox* mp_Wireframe;
    QColorFrame* mp_ModelColor;
    QSlider* mp_Alpha;
    QGroupBox* mp_Advanced;
    QColorFrame* mp_AmbientColor;
    QColorFrame* mp_DiffuseColor;
    QColorFrame* mp_SpecularColor;
    QSlider* mp_Shininess;
    QLabel* mp_EdgeLength;
    QSpinBox* mp_FacesToTest;
    DeferredUpdate m_Refresh;
};

} // namespace zeb::gui
