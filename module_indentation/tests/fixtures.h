#pragma once

#include "module_collision/detection/collisiontypes.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"
#include "module_history/modulehistory.h"
#include "module_indentation/gridmanager.h"
#include "module_indentation/moduleindentation.h"
#include "module_project/tests/projecttest.h"
#include "module_trajectory/moduletrajectory.h"
#include "module_trajectory/tests/shapes.h"

/// What the tests of jobs share.
namespace zeb::indentation::fixtures {

using namespace zeb::project::fixtures;
using zeb::math::Matrix4;
using zeb::trajectory::fixtures::makeTerrain;
using zeb::trajectory::fixtures::Point;
using zeb::trajectory::fixtures::Shape;

inline const auto* const g_Environment =
    zeb::test::hostModules<zeb::project::ModuleProject, zeb::scene::ModuleScene, zeb::history::ModuleHistory,
                           zeb::collision::ModuleCollision, zeb::trajectory::ModuleTrajectory, ModuleIndentation>();

inline double flat(double, double)
{
    return 0;
}

/// 8 × 8, centred, with 17 × 17 vertices.
inline Shape makePlate()
{
    return makeTerrain(8, 8, &flat);
}

/// 2 × 2, centred, with 5 × 5 vertices.
inline Shape makeTile()
{
    return makeTerrain(2, 2, &flat);
}

/// For the tile above the plate: 26 positions with two self angles each, and as many results.
inline const QString SmallJob = "startindentation([plate,tile],1,5,5,90,90,90,90,[0,0,1],16,30,0.25,1,10,0,10)";

/// 12 × 10, with hills of half a unit.
inline Shape makeHills()
{
    return makeTerrain(12, 10, [](double x, double y) { return 0.5 * std::sin(1.3 * x) * std::cos(0.9 * y + 0.4); });
}

/// Begins with an empty scene, the default settings and a collision distance of 0.3. Lengths are in the units of the
/// meshes, unless a function tells otherwise.
class JobTest : public ProjectTest
{
protected:
    void SetUp() override
    {
        ProjectTest::SetUp();
        zebSettings()->clear();
        setDistance(0.3);
    }

    static void setDistance(double distance) { setProjectSetting("collisiondistance", distance); }

    ElementHandle add(const QString& name, const Shape& shape)
    {
        const ElementHandle model = shape.makeModel(name).get();
        m_Scene->addElement(model.get());
        return model;
    }
    /// The tile is 3 above the plate.
    void addPlateAndTile()
    {
        add("plate", makePlate());
        place(add("tile", makeTile()), {0, 0, 3});
    }
    void place(const ElementHandle& model, const Point& at)
    {
        model->setTransformMatrix(Matrix4::createTranslation(at[0] * scale(), at[1] * scale(), at[2] * scale()));
    }

    ElementHandle find(const QString& name) const { return m_Scene->getSceneElement(name); }
    /// The length of a unit of the meshes, in the scene.
    double scale() const { return m_Scene->getGlobalScalingFactor(); }
    /// The only job.
    JobPointer getJob() const
    {
        const GridManager::Jobs jobs = m_Manager.getGridJobs();
        EXPECT_EQ(jobs.size(), 1u);
        return jobs.empty() ? nullptr : jobs.front();
    }
    std::vector<QString> getJobNames() const
    {
        std::vector<QString> names;
        for (const JobPointer& job : m_Manager.getGridJobs())
            names.push_back(job->getName());
        return names;
    }

    GridManager& m_Manager = *GridManager::getInstance();
    zeb::collision::Handler& m_Contacts = *zeb::collision::Handler::getInstance();
};

} // namespace zeb::indentation::fixtures
