#pragma once

#include "kernel/main/event/event.h"
#include "module_fittingtools/boundelement.h"
#include "module_scene/tree/passenger.h"
#include "module_scene/tree/scalefollower.h"
#include "module_scene/tree/sceneelementfactory.h"

#include <QColor>

#include <atomic>
#include <optional>

namespace zeb::scene::diagram {

/// The plane against which dip and dip direction are measured; a scene has one at most. It is the xy plane of the
/// element's own frame, with z as its normal and x as its direction, and goes wherever the surface of its reference
/// goes. A group has no surface and recentres itself, so the first of its models stands for it.
///
/// Any thread. Every change of its place fires SCENE_REFERENCEPLANE_TRANSFORMED; changes of its colour and switches
/// reach the observers as CHANGED_PROPERTY.
class SceneReferencePlane : public fittingtools::BoundElement, public ScaleFollower, public Passenger
{
public:
    static const QString TypeName;
    static const SceneElementFactory::Register m_Register;

    SceneReferencePlane(SceneElement* reference, const QString& name);
    ~SceneReferencePlane() override;
    /// To be filled by loadFrom().
    static SceneElement* createElement();
    /// The plane of the global scene, or null.
    static zeb::util::ZPointer<SceneReferencePlane> find();

    QString getTypeName() const override { return TypeName; }
    QString getCustomTitle() override;
    QWidget* createCustomGUI() override;

    void initFunction(SceneElement* reference) final;
    void setChanged(CHANGECAUSE cause) override;
    void operator+=(const Matrix& change) override;
    void setTransformMatrix(const Matrix& transform) override;
    void followScale(const Matrix& transform, double factor) override;

    /// The element whose surface takes the plane along.
    zeb::util::ZPointer<SceneElement> getCarrier() const { return m_Carrier.get().element; }

    // In scene coordinates; normal and direction are of length 1.
    Vector getPlaneNormal() const;
    Vector getDirection() const;
    Vector getPlaneBase() const { return getCenter(); }
    void setPlaneBase(const Vector& base);
    /// Turns z onto it by the shortest way, and about x where it is -z. It may have any length but 0.
    void setPlaneNormal(const Vector& normal);

    QColor getPlaneColor() const { return m_PlaneColor.get(); }
    /// Ignores a colour that is not valid.
    void setPlaneColor(const QColor& color);

    bool isShowGrid() const { return m_ShowGrid; }
    bool isShowNormalAndDirection() const { return m_ShowNormalAndDirection; }
    /// The next three show lines for the normals of fitting planes and of contact regions.
    bool isShowNormals() const { return m_ShowNormals; }
    bool isShowProjectedNormals() const { return m_ShowProjectedNormals; }
    bool isShowBackProjectedNormals() const { return m_ShowBackProjectedNormals; }
    /// Whether the regions of the current time step have their normals drawn, and are listed in place of fitting
    /// planes.
    bool isShowFromCollisiongroups() const { return m_ShowFromCollisiongroups; }
    /// Whether a model's regions of one colour are drawn as their mean.
    bool isAutoGroupCollisiongroupsByColor() const { return m_AutoGroupCollisiongroupsByColor; }

    void setShowGrid(bool show) { setSwitch(m_ShowGrid, show); }
    void setShowNormalAndDirection(bool show) { setSwitch(m_ShowNormalAndDirection, show); }
    void setShowNormals(bool show) { setSwitch(m_ShowNormals, show); }
    void setShowProjectedNormals(bool show) { setSwitch(m_ShowProjectedNormals, show); }
    void setShowBackProjectedNormals(bool show) { setSwitch(m_ShowBackProjectedNormals, show); }
    void setShowFromCollisiongroups(bool show) { setSwitch(m_ShowFromCollisiongroups, show); }
    void setAutoGroupCollisiongroupsByColor(bool group) { setSwitch(m_AutoGroupCollisiongroupsByColor, group); }

    void drawGL() override;
    void initializeGL() override {}

    void saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort) override;
    void loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                  std::atomic<bool>& abort) override;

private:
    class TransformUpdater;
    using StoredSwitch = std::pair<const char*, std::atomic<bool>*>;

    /// The element whose surface carries the plane. Placing the plane from it, and not by its last move, gives the same
    /// however often a move is told, and also when a group has moved the plane as one of its members.
    struct Carrier
    {
        zeb::util::ZPointer<SceneElement> element;
        /// The plane's transform as seen from that surface; none while the surface's own is singular.
        std::optional<Matrix> planePlace;
    };

    void setSwitch(std::atomic<bool>& stored, bool value);
    std::array<StoredSwitch, 7> getStoredSwitches();
    void chooseCarrier(const zeb::main::Event* = nullptr);
    void stickToCarrier();
    void updatePosition();

    zeb::util::Guarded<QColor> m_PlaneColor{QColor(230, 0, 230)};
    std::atomic<bool> m_ShowGrid{true};
    std::atomic<bool> m_ShowNormalAndDirection{true};
    std::atomic<bool> m_ShowNormals{false};
    std::atomic<bool> m_ShowProjectedNormals{false};
    std::atomic<bool> m_ShowBackProjectedNormals{false};
    std::atomic<bool> m_ShowFromCollisiongroups{true};
    std::atomic<bool> m_AutoGroupCollisiongroupsByColor{false};

    const std::unique_ptr<TransformUpdater> mp_TransformUpdater;
    zeb::util::Guarded<Carrier> m_Carrier;
};

} // namespace zeb::scene::diagram
