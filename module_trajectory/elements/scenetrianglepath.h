#pragma once

#include "kernel/main/event/event.h"
#include "module_trajectory/elements/programplaces.h"
#include "module_trajectory/elements/scenepath.h"
#include "module_trajectory/elements/scenetriangle.h"

#include <QColor>

#include <atomic>
#include <vector>

namespace zeb::scene::trajectory {

/// The advanced path of the model or group that is its parent: its children are SceneTriangles.
///
/// It holds the limits that every triangle is to keep against the first one. The radii, in the user's lengths,
/// limit how far each joint goes, and are drawn as spheres; the angles, in degrees, limit the turn of the apex.
/// 0 is no limit.
class SceneTrianglePath : public PathElement, public ScaleFollower
{
public:
    using Triangles = std::vector<zeb::util::ZPointer<SceneTriangle>>;

    static const QString TypeName;
    static SceneElement* createElement() { return new SceneTrianglePath(QString()); }
    /// The first of the scene, or null.
    static zeb::util::ZPointer<SceneTrianglePath> find(const Scene& scene);

    explicit SceneTrianglePath(const QString& name);
    ~SceneTrianglePath() override;

    QString getTypeName() const override { return TypeName; }
    Triangles getTriangles() const;

    double getRadiusOne() const { return m_Settings.get().radiusOne; }
    void setRadiusOne(double radius);
    double getRadiusTwo() const { return m_Settings.get().radiusTwo; }
    void setRadiusTwo(double radius);
    double getApexFrom() const { return m_Settings.get().apexFrom; }
    void setApexFrom(double angle);
    double getApexTo() const { return m_Settings.get().apexTo; }
    void setApexTo(double angle);
    bool isRadiusVisible() const { return m_Settings.get().isRadiusVisible; }
    void setRadiusVisible(bool visible);
    QColor getRadiusColor() const { return m_Settings.get().radiusColor; }
    void setRadiusColor(const QColor& color);
    /// With what the other one knows of its parent.
    void takeSettingsFrom(const SceneTrianglePath& other);

    /// The limits as the calculation takes them: the radii in scene lengths, then the angles in radians.
    std::array<double, 4> getSceneLimits() const;

    /// See ProgramPlaces::find().
    Poses findProgramPoses() const { return m_ProgramPlaces.find(); }

    using SceneElement::addChild;
    using SceneElement::removeChild;
    void addChild(SceneElement* child, bool setParent) override;
    void removeChild(SceneElement* child) override;
    void setChanged(CHANGECAUSE cause) override;
    /// It has no place of its own.
    void followScale(const Matrix&, double factor) override { m_ProgramPlaces.rescale(factor); }

    void saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort) override;
    void loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                  std::atomic<bool>& abort) override;
    void drawGL() override;
    QWidget* createCustomGUI() override;

private:
    friend class SceneTriangle;
    friend class ProgramPlaces;

    struct Settings
    {
        double radiusOne = 0;
        double radiusTwo = 0;
        double apexFrom = 0;
        double apexTo = 0;
        bool isRadiusVisible = true;
        QColor radiusColor = Qt::white;
    };

    template <class Value>
    void change(Value Settings::*setting, const Value& value);

    /// The triangles are tested when one is asked, all at once, and only after something has changed.
    void doubtConstraints() { m_AreTrianglesTested = false; }
    void checkConstraints();

    void elementRemoved(const zeb::main::Event* event);
    void elementFocused(const zeb::main::Event* event);

    zeb::util::Guarded<Settings> m_Settings;
    std::atomic<bool> m_AreTrianglesTested{false};
    /// The limits of the last test. They also change with the scale and the measuring value of the scene.
    zeb::util::Guarded<std::array<double, 4>> m_TestedLimits;
    ProgramPlaces m_ProgramPlaces{*this};
};

} // namespace zeb::scene::trajectory
