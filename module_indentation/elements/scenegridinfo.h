#pragma once

#include "module_scene/tree/sceneelement.h"

namespace zeb::scene::indentation {

/// Marks the centre of an element, and another point, while a job is being set up.
class SceneGridInfo : public SceneElement
{
public:
    static const QString TypeName;

    explicit SceneGridInfo(const QString& name);
    static zeb::scene::SceneElement* createElement();

    QString getTypeName() const override { return TypeName; }

    /// Null hides both markers. The element is not kept alive.
    void setElement(const SceneElement* element);
    void setCenter(const Vector& center);

    void drawGL() override;
    void initializeGL() override;

private:
    zeb::util::Guarded<WeakHandle> m_Element;
    zeb::util::Guarded<Vector> m_Center;
};

} // namespace zeb::scene::indentation
