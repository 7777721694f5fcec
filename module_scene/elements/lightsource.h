#pragma once

#include "module_scene/elements/numberedelement.h"

#include <atomic>

namespace zeb::scene {

/// A spot light for what lies below it in the tree, in place of the default light.
class LightSource : public NumberedElement
{
public:
    static const QString TypeName;
    static const bool m_Registered;

    LightSource();
    ~LightSource() override { announceDeletion(); }
    static SceneElement* createElement();

    QString getTypeName() const override { return TypeName; }

    /// Four channels from 0 to 1. The caller informs the observers of a change.
    float* getDiffuseColor() { return m_DiffuseColor; }
    /// In degrees, 0 to 90.
    float* getSpreadAngle() { return &m_SpreadAngle; }

    void drawGL() override;
    void initializeGL() override {}
    QWidget* createCustomGUI() override;

    void saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort) override;
    void loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                  std::atomic<bool>& abort) override;

private:
    float m_DiffuseColor[4] = {1, 1, 1, 1};
    float m_SpreadAngle = 90;
};

} // namespace zeb::scene
