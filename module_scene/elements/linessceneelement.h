/*
 * Holds the points of a line with its colour, width and a length kept ready for reading. Points
 * and colour sit in guarded values and leave the class as copies, so a caller can walk its list
 * while the stored one is replaced. Width and length are atomics, read and written whole without a
 * lock.
 */
#pragma once

#include "module_scene/elements/selectedpoint.h"
#include "module_scene/tree/sceneelement.h"

#include <QColor>

#include <atomic>

namespace zeb::scene {

/// A line through selected points, which follows them. It has no place of its own.
class LinesSceneElement : public SceneElement
{
public:
    static const QString TypeName;
    static const bool m_Registered;

    using PointList = std::list<zeb::util::ZPointer<SelectedPoint>>;

    LinesSceneElement();
    // Defined outside the class body, because PointObserver is only declared here and the
    // unique_ptr needs the complete type to delete it.
    ~LinesSceneElement() override;
    static SceneElement* createElement();

    QString getTypeName() const override { return TypeName; }
    QString getCustomTitle() override;
    QWidget* createCustomGUI() override;

    PointList getPoints() const { return m_Points.get(); }
    void setPoints(const PointList& points);
    /// In scene units without the scene's scaling.
    double getLength() const { return m_Length; }
    void updateData() override;

    QColor getColor() const { return m_Color.get(); }
    void setColor(const QColor& color);
    /// In pixels.
    double getWidth() const { return m_Width; }
    void setWidth(double width);

    // Both overrides are empty, since the line lies where its points are: a transform given to it
    // changes nothing.
    void setTransformMatrix(const Matrix&) override {}
    void operator+=(const Matrix&) override {}
    void drawGL() override;
    void initializeGL() override {}

    void saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort) override;
    void loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                  std::atomic<bool>& abort) override;

private:
    class PointObserver;

    zeb::util::Guarded<PointList> m_Points;
    zeb::util::Guarded<QColor> m_Color{QColor(0, 0, 204)};
    std::atomic<double> m_Width{1};
    std::unique_ptr<PointObserver> mp_PointObserver;
    std::atomic<double> m_Length{0};
};

} // namespace zeb::scene
