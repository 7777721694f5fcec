#pragma once

#include "module_scene/gui/propertypanel.h"
#include "module_scene/model/scenevcgmodel.h"

#include <functional>

class QCheckBox;
class QFormLayout;
class QGroupBox;
class QLabel;
class QSlider;

namespace zeb::gui {

class QColorFrame;

/// The looks of a mesh model, and the size of its mesh.
class VCGModelGUI : public PropertyPanel
{
    Q_OBJECT
public:
    explicit VCGModelGUI(zeb::scene::SceneVCGModel* element);

private:
    using SceneVCGModel = zeb::scene::SceneVCGModel;
    using ColorSetter = std::function<void(SceneVCGModel&, const QColor&)>;

    void addLooks(QFormLayout* layout);
    void addMaterial(QFormLayout* layout);
    void addMeshSize(QFormLayout* layout);
    QColorFrame* addColor(QFormLayout* layout, const QString& name, const ColorSetter& set);

    void updateGUI() override;
    void facesToTestChanged(int faces);
    void showEdgeLength();

    SceneVCGModel* mp_Element;
    /// In scene units; kept, since many faces take their time.
    double m_EdgeLength = 0;
    QCheckBox* mp_Wireframe;
    QColorFrame* mp_ModelColor;
    QSlider* mp_Alpha;
    QGroupBox* mp_Advanced;
    QColorFrame* mp_AmbientColor;
    QColorFrame* mp_DiffuseColor;
    QColorFrame* mp_SpecularColor;
    QSlider* mp_Shininess;
    QLabel* mp_EdgeLength;
};

} // namespace zeb::gui
