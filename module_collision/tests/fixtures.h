#pragma once

#include "kernel/main/overseer.h"
#include "module_collision/collisionevents.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_history/modulehistory.h"
#include "module_project/tests/projecttest.h"

/// What the tests of contacts share.
namespace zeb::collision::fixtures {

using zeb::project::fixtures::fire;
using zeb::project::fixtures::Listener;
using zeb::project::fixtures::readFile;
using zeb::project::fixtures::setProjectSetting;
using zeb::project::fixtures::waitFor;
using zeb::scene::SceneVCGModel;
using ModelHandle = zeb::util::ZPointer<SceneVCGModel>;

inline const auto* const g_Environment =
    zeb::test::hostModules<zeb::project::ModuleProject, zeb::history::ModuleHistory, zeb::scene::ModuleScene,
                           ModuleCollision>();

/// 11 × 11 vertices one apart, row after row from the corner on. The squares, in the same order, give two faces
/// each, cut from (x, y) to (x + 1, y + 1). Prepared as a loader does it, and in no scene.
inline ModelHandle makePlate(const QString& name, const vcg::Point3<double>& corner = {})
{
    std::vector<vcg::Point3<double>> points;
    std::vector<std::array<int, 3>> triangles;
    for (int i = 0; i < 121; ++i) {
        points.push_back(corner + vcg::Point3<double>(i % 11, i / 11, 0));
        if (i % 11 < 10 && i / 11 < 10)
            triangles.insert(triangles.end(), {{i, i + 1, i + 12}, {i, i + 12, i + 11}});
    }
    zeb::scene::MeshModel* const mesh = zeb::scene::fixtures::makeMesh(points, triangles);
    mesh->updateDataMask(zeb::scene::MeshModel::DATA_FACE_FACE | zeb::scene::MeshModel::DATA_VERTEX_FACE);
    for (zeb::scene::CFaceO& face : mesh->m_Mesh.face)
        face.N() = {0, 0, 1};
    for (zeb::scene::CVertexO& vertex : mesh->m_Mesh.vert)
        vertex.N() = {0, 0, 1};
    return new SceneVCGModel(mesh, name);
}

inline FaceSet facesOf(const ModelHandle& model, const std::vector<int>& indices)
{
    FaceSet faces;
    for (const int index : indices)
        faces.insert(&meshOf(*model).face[index]);
    return faces;
}

inline std::vector<int> indicesOf(const ModelHandle& model, const FaceSet& faces)
{
    std::vector<int> indices;
    for (const zeb::scene::CFaceO* face : faces)
        indices.push_back(int(meshOf(*model).face.indexOf(face)));
    return indices;
}

/// A new last step of these faces.
inline void addStep(CollisionGroups& groups, const std::vector<int>& faces)
{
    groups.startNewCollisionForTimeT();
    for (const zeb::scene::CFaceO* face : facesOf(groups.getSceneElement(), faces))
        groups.addNewCollisonFace(face);
    groups.finishNewCollisionForTimeT();
}

/// The names of the groups of a step, or of a group's predecessors.
template <class Groups>
std::vector<std::string> namesOf(const Groups& groups)
{
    std::vector<std::string> names;
    for (const CollisionGroup* group : groups)
        names.push_back(group->getName().toStdString());
    return names;
}

/// Begins with an empty scene, the default settings, detection on and the real-time test off.
class ContactTest : public zeb::project::fixtures::ProjectTest
{
protected:
    void SetUp() override
    {
        ProjectTest::SetUp();
        zebSettings()->clear();
        setSetting("settings/realtimecollision", false);
        m_Handler->setCollisionActivation(true);
    }
    void TearDown() override
    {
        m_Handler->waitForDetections();
        m_A = m_B = nullptr;
        ProjectTest::TearDown();
    }

    static void setSetting(const QString& key, const QVariant& value)
    {
        zebSettings()->setValue(key, value);
        fire(zeb::events::SETTINGS_CHANGED);
    }

    ModelHandle addPlate(const QString& name, const vcg::Point3<double>& corner = {})
    {
        const ModelHandle plate = makePlate(name, corner);
        m_Scene->addElement(plate.get());
        return plate;
    }
    /// "A" and "B", which overlap by half and lie 0.125 apart.
    void addPlates()
    {
        m_A = addPlate("A");
        m_B = addPlate("B", {5, 0, 0.125});
    }
    /// After a project was loaded, they are other objects.
    void findPlates()
    {
        m_A = dynamic_cast<SceneVCGModel*>(m_Scene->getSceneElement("A").get());
        m_B = dynamic_cast<SceneVCGModel*>(m_Scene->getSceneElement("B").get());
    }

    /// Runs a command that moves something, and waits for the detection.
    bool move(const QString& command)
    {
        const bool succeeded = run(command);
        m_Handler->waitForDetections();
        return succeeded;
    }
    /// A step of the present placement, with the contacts of "B", also when there is one already.
    bool detect()
    {
        GroupBindingMap byModel, byUnit;
        m_Handler->getGroupBindingMaps(byModel, byUnit);
        ElementHandle mover = m_B;
        for (const auto& [unit, models] : byUnit)
            if (models->count(m_B))
                mover = unit;
        ElementMatrixMap matrices;
        for (const ElementHandle& element : m_Handler->getSceneElements())
            matrices[element] = element->getCompleteTransformMatrix();
        const unsigned long before = m_Handler->getNumberOfTimeSteps();
        CollisionTypes::getInstance()->getChoosenHandler()->calculateCollision(
            mover, byModel, byUnit, m_Handler->getCollisionGroups(), matrices);
        m_Handler->syncTimeT();
        return m_Handler->getNumberOfTimeSteps() > before;
    }

    CollisionGroups& groupsOf(const ModelHandle& model) const { return *m_Handler->getCollisionGroup(model.get()); }
    /// Throws when there is no such step.
    const GroupList& stepOf(const ModelHandle& model, unsigned long t) const
    {
        const GroupList* const step = groupsOf(model).getCollisionGroupTimeT(t);
        return step ? *step : throw std::out_of_range("no such time step");
    }

    Handler* const m_Handler = Handler::getInstance();
    ModelHandle m_A, m_B;
};

/// Begins with them.
class PlatesTest : public ContactTest
{
protected:
    void SetUp() override
    {
        ContactTest::SetUp();
        addPlates();
    }
};

} // namespace zeb::collision::fixtures
