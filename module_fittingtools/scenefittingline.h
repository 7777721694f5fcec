#pragma once

#include "module_fittingtools/fittedelement.h"
#include "module_fittingtools/geometry/point.h"
#include "module_scene/tree/sceneelementfactory.h"

#include <QColor>

#include <atomic>

namespace zeb::scene::fittingtools {

/// One of the lines in which a plane cuts a model.
class SceneFittingLine : public FittedElement
{
public:
    static const QString TypeName;
    static const SceneElementFactory::Register m_Register;

    SceneFittingLine(SceneElement* reference, zeb::fittingtools::Polyline points, double length, const QString& name);
    ~SceneFittingLine() override;
    /// To be filled by loadFrom().
    static SceneElement* createElement();

    QString getTypeName() const override { return TypeName; }
    QString getCustomTitle() override;
    QWidget* createCustomGUI() override;

    /// In the units of the model. It is kept as given: projects hold the points with six digits only.
    double getLength() const { return m_Length; }
    QColor getLineColor() const { return m_LineColor.get(); }
    /// A colour that is not valid is ignored.
    void setLineColor(const QColor& color);
    /// In pixels.
    double getLineWidth() const { return m_LineWidth; }
    void setLineWidth(double width);

    void saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort) override;
    void loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                  std::atomic<bool>& abort) override;

private:
    void drawOnReference() override;

    // These two do not change once the element is made or loaded.
    zeb::fittingtools::Polyline m_Points;
    double m_Length;

    zeb::util::Guarded<QColor> m_LineColor{QColor(255, 153, 0)};
    std::atomic<double> m_LineWidth{2};
};

} // namespace zeb::scene::fittingtools
