/*
 * Builds small meshes and plain elements by hand and gives a test a scene of its own to put them
 * in. The meshes come back ready for use, without passing through a loader. SceneTest adds
 * elements to its scene directly but selects them by firing an event, and an EventRecorder that
 * lives at that moment notes what its listeners hear until take() empties it.
 */
#pragma once

#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"
#include "tests/support/listener.h"

#include <gmock/gmock.h>

#include <array>
#include <deque>
#include <tuple>
#include <vector>

/// What the tests of the scene share.
namespace zeb::scene::fixtures {

using ElementHandle = zeb::util::ZPointer<SceneElement>;

/// An element of a type without any behaviour of its own.
class PlainElement : public SceneElement
{
public:
    explicit PlainElement(const QString& name = "Plain")
        : SceneElement(name)
    {
        m_OriginChangeable = true;
    }

    QString getTypeName() const override { return "Plain"; }
    void drawGL() override {}
    void initializeGL() override {}
};

/// A mesh that a loader has finished.
inline MeshModel* makeMesh(const std::vector<vcg::Point3<double>>& points,
                           const std::vector<std::array<int, 3>>& triangles)
{
    // Handed out as a bare pointer, so the caller must see to its ownership.
    auto* const model = new MeshModel;
    CMeshO& mesh = model->m_Mesh;
    // Sized once up front, because the faces below store addresses of vertices, which a later
    // reallocation would leave dangling.
    mesh.resize(int(points.size()), int(triangles.size()));
    for (std::size_t i = 0; i < points.size(); ++i) {
        mesh.vert[i].P() = points[i];
        mesh.bbox.add(points[i]);
    }
    for (std::size_t i = 0; i < triangles.size(); ++i)
        for (int corner = 0; corner < 3; ++corner)
            mesh.face[i].V(corner) = &mesh.vert[triangles[i][corner]];
    model->m_Loading = false;
    return model;
}

inline MeshModel* makeTriangle(double width = 1, double height = 1)
{
    return makeMesh({{0, 0, 0}, {width, 0, 0}, {0, height, 0}}, {{0, 1, 2}});
}

/// Keeps the events that come while it lives.
class EventRecorder
{
public:
    using Entry = std::tuple<unsigned long, const void*, const void*>;

    explicit EventRecorder(std::initializer_list<unsigned long> events)
    {
        // Captures this, so a recorder must stay at its address while its listeners live. Data and
        // sender are noted as bare addresses, which can be compared later but keep nothing alive.
        const auto record = [this](const zeb::main::Event* event) {
            m_Entries.emplace_back(event->getID(), event->getData(), event->getSender());
        };
        for (const unsigned long event : events)
            m_Listeners.emplace_back(event, record);
    }

    /// Event, data and sender of all since the last call.
    std::vector<Entry> take() { return std::exchange(m_Entries, {}); }

private:
    std::vector<Entry> m_Entries;
    // Declared after the entries and therefore destroyed first, so no listener can still write
    // into a vector that is gone.
    std::deque<zeb::test::Listener> m_Listeners;
};

inline std::vector<QString> namesOf(const SceneElement::List& elements)
{
    std::vector<QString> names;
    for (const auto& element : elements)
        names.push_back(element->getName());
    return names;
}

/// A scene of its own, beside the program's.
struct SceneTest : testing::Test
{
    zeb::util::ZPointer<Scene> scene = new Scene;

    SceneElement* add(SceneElement* element)
    {
        scene->addElement(element);
        return element;
    }
    SceneElement* add(const QString& name) { return add(new PlainElement(name)); }

    void select(const SceneElement::List& elements)
    {
        zeb::main::EventManager::fireEvent(zeb::main::Event(zeb::events::SCENE_ELEMENTS_SELECTION, &elements, nullptr));
    }
};

} // namespace zeb::scene::fixtures
