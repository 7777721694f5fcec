#pragma once

#include "module_scene/tree/sceneelement.h"

#include <atomic>

namespace zeb::scene::trajectory {

/// What the two kinds of path share: their children are their stations, in order, and are shown and hidden with
/// them. Of what all elements have, they store only whether they are visible.
class PathElement : public SceneElement
{
public:
    void setVisible(bool visible) override;
    void saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort) override;
    void loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                  std::atomic<bool>& abort) override;
    void initializeGL() override {}

protected:
    explicit PathElement(const QString& name);
};

/// The simple path: a line through its children, which are ScenePathPoints.
class ScenePath : public PathElement
{
public:
    static const QString TypeName;
    static SceneElement* createElement() { return new ScenePath(QString()); }

    explicit ScenePath(const QString& name);

    QString getTypeName() const override { return TypeName; }
    void drawGL() override;
};

/// A point of the simple path, at getCenter(). Its marker points down on it.
class ScenePathPoint : public SceneElement
{
public:
    static const QString TypeName;
    static SceneElement* createElement() { return new ScenePathPoint(QString()); }

    explicit ScenePathPoint(const QString& name);

    QString getTypeName() const override { return TypeName; }
    void drawGL() override;
    void initializeGL() override {}
};

} // namespace zeb::scene::trajectory
