#pragma once

#include "module_fittingtools/fittedelement.h"
#include "module_fittingtools/geometry/meanplane.h"
#include "module_fittingtools/geometry/planeframe.h"
#include "module_scene/tree/sceneelementfactory.h"

#include <QColor>

#include <atomic>
#include <optional>

namespace zeb::scene::fittingtools {

/// A plane that was fitted to faces of a model: a grid with a line along the normal, and the faces projected onto it,
/// its area. Changes of its colours and flags reach the observers as CHANGED_PROPERTY.
class SceneFittingPlane : public FittedElement
{
public:
    static const QString TypeName;
    static const SceneElementFactory::Register m_Register;

    /// A normal of no length stands for (0, 0, 1).
    SceneFittingPlane(SceneElement* source, zeb::fittingtools::MeanPlane plane, const QString& name);
    ~SceneFittingPlane() override;
    /// To be filled by loadFrom().
    static SceneElement* createElement();

    QString getTypeName() const override { return TypeName; }
    QString getCustomTitle() override;
    QWidget* createCustomGUI() override;

    /// (x, y, z, 1) in the coordinates of the model.
    const Vector& getPlaneBase() const { return m_Base; }
    /// (x, y, z, 0) of length 1 in the coordinates of the model, negated when the plane is inverted.
    /// A loaded plane gives (0, 0, 0, 1) until it is bound.
    Vector getPlaneNormal() const;

    QColor getPlaneColor() const { return m_PlaneColor.get(); }
    QColor getAreaColor() const { return m_AreaColor.get(); }
    bool isPlaneVisible() const { return m_PlaneVisible; }
    bool isAreaVisible() const { return m_AreaVisible; }
    bool isInverted() const { return m_Inverted; }
    /// Whether its dip direction is counted in the opposite sense.
    bool isRightAligned() const { return m_RightAligned; }

    /// Colours that are not valid are ignored.
    void setPlaneColor(const QColor& color) { setColor(m_PlaneColor, color); }
    void setAreaColor(const QColor& color) { setColor(m_AreaColor, color); }
    void setPlaneVisible(bool visible) { setFlag(m_PlaneVisible, visible); }
    void setAreaVisible(bool visible) { setFlag(m_AreaVisible, visible); }
    void setInverted(bool inverted) { setFlag(m_Inverted, inverted); }
    void setRightAligned(bool rightAligned) { setFlag(m_RightAligned, rightAligned); }

    void saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort) override;
    void loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                  std::atomic<bool>& abort) override;

private:
    SceneFittingPlane(SceneElement* source, const QString& name);

    void setColor(zeb::util::Guarded<QColor>& stored, const QColor& color);
    void setFlag(std::atomic<bool>& stored, bool value);
    void setArea(zeb::fittingtools::Triangles area);
    void drawOnReference() override;
    void drawArea() const;
    void drawPlane() const;
    void saveLooks(QXmlStreamWriter& writer) const;
    void saveFrame(QXmlStreamWriter& writer) const;

    // These five do not change once the element is made or loaded.
    /// None for a loaded plane: projects hold only the orientation.
    std::optional<zeb::fittingtools::Point> m_FittedNormal;
    Vector m_Base{0, 0, 0, 1};
    zeb::fittingtools::PlaneFrame m_Frame;
    zeb::fittingtools::Triangles m_Area;
    /// The corners of the area, as they are drawn.
    std::vector<vcg::Point3<float>> m_Corners;

    zeb::util::Guarded<QColor> m_PlaneColor{QColor(0, 177, 0)};
    zeb::util::Guarded<QColor> m_AreaColor{QColor(177, 177, 0)};
    std::atomic<bool> m_PlaneVisible{true};
    std::atomic<bool> m_AreaVisible{true};
    std::atomic<bool> m_Inverted{false};
    std::atomic<bool> m_RightAligned{false};
};

} // namespace zeb::scene::fittingtools
