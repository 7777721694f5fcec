#pragma once

#include "module_scene/elements/numberedelement.h"

#include <atomic>

namespace zeb::scene {

class SceneVCGModel;

/// Cuts away what lies below it in the tree and behind its local z = 0, also while it is hidden. The
/// cuts through models can be closed with caps.
class ClippingPlane : public NumberedElement
{
public:
    static const QString TypeName;
    static const bool m_Registered;

    using Models = std::list<zeb::util::ZPointer<SceneVCGModel>>;

    ClippingPlane();
    ~ClippingPlane() override;
    static SceneElement* createElement();

    QString getTypeName() const override { return TypeName; }

    bool isColoringEnabled() const { return m_ColoringEnabled; }
    void setColoringEnabled(bool enable);
    /// All models below the plane, in the order of the tree.
    Models getClippedModels() const;
    /// Its dot product with a point of the scene is negative where the plane cuts away.
    Vector getEquation() const;

    void draw() override;
    void drawGL() override;
    void initializeGL() override {}
    /// Closes the cuts with caps in the models' clipping colours.
    void glDrawClippedPlane();

    QWidget* createCustomGUI() override;

    void saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort) override;
    void loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                  std::atomic<bool>& abort) override;

private:
    void enableClipping() const;
    void enableClippingInScene() const;
    bool crossesBoxOf(const SceneVCGModel& model) const;
    Matrix getFrameAt(const SceneVCGModel& model) const;
    void markCut(SceneVCGModel& model) const;
    void glDrawCap(SceneVCGModel& model) const;

    std::atomic<bool> m_ColoringEnabled{false};
};

} // namespace zeb::scene
