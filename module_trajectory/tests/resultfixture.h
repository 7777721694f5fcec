/*
 * Gives tests of path results a small scene and feeds it results without a search. SetUp brings
 * models, mode and the coupling to the contacts into a known state, since the handlers are
 * singletons that outlast a test. deliver then builds lists of steps and hands them over by the
 * event that belongs to the mode. The contacts get their time steps in the same loop, so step t
 * means the same on both sides.
 */
#pragma once

#include "module_trajectory/tests/panelfixture.h"
#include "module_trajectory/tests/shapes.h"
#include "module_trajectory/trajectoryevents.h"

namespace zeb::trajectory::fixtures {

using zeb::math::Matrix4;
using zeb::math::Vector4;

/// Begins with "sheet" and, 5 above it, "cube". The results are made up, so that they hold every kind of value.
class ResultTest : public zeb::project::fixtures::ProjectTest
{
protected:
    void SetUp() override
    {
        ProjectTest::SetUp();
        zebSettings()->setValue("settings/realtimecollision", false);
        m_Contacts.setRealtimeActivation(false);
        m_Scene->addElement(makeSheet().makeModel("sheet").get());
        m_Scene->addElement(makeCube().makeModel("cube").get());
        find("cube")->setTransformMatrix(Matrix4::createTranslation(0, 0, 5));
        m_Handler.switchMode(TrajectoryHandler::SIMPLE);
        m_Handler.enableSyncWithCollision(true);
        // Drops what the setup itself has written, so that a test reads just its own messages.
        takeConsole();
    }

    ElementHandle find(const QString& name) const { return m_Scene->getSceneElement(name); }
    double xOf(const QString& name) const { return find(name)->getTransformMatrix()(0, 3); }

    /// As a run does it: step t has the cube at x = t, and a time step.
    void deliver(TrajectoryHandler::MODE mode, int steps)
    {
        std::deque<Vector4> points;
        std::deque<ResultTriangle> triangles;
        std::deque<ElementMatrixMap> matrices;
        std::deque<bool> flags;
        // Without this a second delivery would append to the time steps of the first, and step t
        // would no longer be time step t.
        m_Contacts.deleteAllTimesteps();
        for (int t = 0; t < steps; ++t) {
            points.emplace_back(t, 0.1 * t, -0.0, 1);
            ResultTriangle& triangle = triangles.emplace_back();
            // Each fourth value is the w of a corner and stays 1. For t = 1 the first corner is 1,
            // 1 + 1/7, 1 + 2/7, 1.
            for (unsigned i = 0; i < 12; ++i)
                triangle[i] = i % 4 == 3 ? 1 : t + i / 7.0;
            const Matrix4 turn = Matrix4::createRotation(Vector4(0, 0, 1, 0), t / 3.0);
            matrices.push_back({{find("cube"), Matrix4::createTranslation(t, 0, 5) * turn},
                                {find("sheet"), Matrix4::createTranslation(0, 0, -1e-20 * t)}});
            flags.push_back(t % 2);
            m_Contacts.appendTimeStep(m_Contacts.getCollisionGroups(), {}, matrices.back());
            m_Contacts.syncTimeT();
        }
        const DeltaMap deltas{{find("sheet"), Vector4(0.1, 0, 1 / 3.0, 1)}};
        using namespace zeb::events::trajectory;
        // The events carry the addresses of the lists above, which end with this call, so a
        // receiver must not keep the pointers.
        if (mode == TrajectoryHandler::SIMPLE)
            zeb::main::EventManager::fireEvent(NewPathEvent(&points, &deltas, &matrices, find("cube").get(), &flags));
        else
            zeb::main::EventManager::fireEvent(NewAdvancedPathEvent(&triangles, &deltas, &matrices, &flags));
    }

    TrajectoryHandler& m_Handler = *TrajectoryHandler::getInstance();
    TrajectoryInfo& m_Simple = *m_Handler.getTrajectoryInfo();
    AdvancedTrajectoryInfo& m_Advanced = *m_Handler.getAdvancedTrajectoryInfo();
    zeb::collision::Handler& m_Contacts = *zeb::collision::Handler::getInstance();
};

} // namespace zeb::trajectory::fixtures
