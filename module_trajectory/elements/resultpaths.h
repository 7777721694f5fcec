#pragma once

#include "kernel/main/event/event.h"
#include "module_scene/tree/sceneelement.h"

#include <vector>

namespace zeb::scene::trajectory {

/// Draws a result of the TrajectoryHandler, with the steps of proper motion in a second colour and the present step
/// in bold. The vertex arrays are made when the result is first drawn after a change.
class ResultPath : public SceneElement
{
public:
    ~ResultPath() override;

    /// Any thread; costs the same for every length of the result.
    void resultChanged();
    void initializeGL() override {}

protected:
    /// They count from the first one, so that they are exact enough in single precision wherever the path lies.
    class Vertices
    {
    public:
        void reserve(std::size_t count) { m_Vertices.reserve(count); }
        std::size_t size() const { return m_Vertices.size(); }
        /// The position has three numbers.
        void add(const double* position, bool isProperMotion);
        /// In an OpenGL mode such as GL_POINTS.
        void draw(unsigned mode, std::size_t first, std::size_t count) const;
        void draw(unsigned mode) const { draw(mode, 0, size()); }

    private:
        struct Vertex
        {
            std::uint8_t color[4];
            float position[3];
        };

        Vector m_Start;
        std::vector<Vertex> m_Vertices;
    };

    ResultPath(const QString& name, unsigned long positionEvent);

    /// What createVertices() makes, anew only after a change. For the thread that draws.
    const Vertices& getVertices();

private:
    virtual Vertices createVertices() const = 0;

    Vertices m_Vertices;
    std::atomic<bool> m_AreVerticesStale{true};
};

/// The simple result, a point for each step.
class SceneTrajectoryPath : public ResultPath
{
public:
    static const QString TypeName;
    static SceneElement* createElement() { return new SceneTrajectoryPath(QString()); }

    explicit SceneTrajectoryPath(const QString& name);

    QString getTypeName() const override { return TypeName; }
    void drawGL() override;

private:
    Vertices createVertices() const override;
};

/// The advanced result, as the outline of every n-th triangle; the project setting "settings/resulttriangles" is n.
class SceneTriangleTrajectoryPath : public ResultPath
{
public:
    static const QString TypeName;
    static SceneElement* createElement() { return new SceneTriangleTrajectoryPath(QString()); }

    explicit SceneTriangleTrajectoryPath(const QString& name);
    ~SceneTriangleTrajectoryPath() override;

    QString getTypeName() const override { return TypeName; }
    void drawGL() override;

private:
    Vertices createVertices() const override;
    /// The triangles of the steps first, first + interval and so on, at most so many.
    static Vertices createOutlines(std::size_t first, std::size_t interval, std::size_t count);
    void settingsChanged(const zeb::main::Event* event);

    std::atomic<unsigned> m_TriangleInterval;
};

} // namespace zeb::scene::trajectory
