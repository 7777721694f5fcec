/*
 * Logs into how many separate regions the highlighted groups have fallen. For each model the steps
 * are walked under the shared lock of its groups, and the faces of the first highlighted group go
 * to the contact library as indices. A step without such a group adds no count and therefore no
 * line in the log.
 */
#include "kernel/log/logger.h"
#include "mesh/contact/regions.h"
#include "module_collision/commands/stepcommand.h"
#include "module_collision/handler.h"
#include "module_collision/modulecollision.h"

using namespace zeb::collision;
using namespace zeb::main;
namespace contact = zeb::mesh::contact;

namespace zeb::commands::collision {

namespace {

// The group holds pointers while regionsOf() wants indices, so the faces must belong to the very
// mesh that is passed. The group's own setting decides what hangs together: two triangles that
// share just a corner are one region by Vertex, but two by Edge.
std::size_t countRegions(const CollisionGroup& group, const zeb::scene::CMeshO& mesh)
{
    contact::Indices faces;
    faces.reserve(group.getFaces().size());
    for (const auto* face : group.getFaces())
        faces.push_back(mesh.face.indexOf(face));
    const auto adjacency = group.isFaceAdjacency() ? contact::Adjacency::Edge : contact::Adjacency::Vertex;
    return contact::regionsOf(mesh, std::move(faces), adjacency).size();
}

/// For each step with a highlighted group, of the first one.
std::vector<std::size_t> countHighlightedRegions(const CollisionGroups& groups)
{
    const zeb::scene::MeshModel* const mesh = groups.getSceneElement()->getMeshModel();
    const std::shared_lock reading(groups.getLock());
    std::vector<std::size_t> counts;
    // An element without a mesh gives an empty result, since the condition fails before the first
    // step.
    for (unsigned long t = 0; mesh && t < groups.getCollisionTimes(); ++t) {
        const GroupList& step = *groups.getCollisionGroupTimeT(t);
        const auto group = std::find_if(step.begin(), step.end(), std::mem_fn(&CollisionGroup::isHighLighted));
        if (group != step.end())
            counts.push_back(countRegions(**group, mesh->m_Mesh));
    }
    // The counts are returned by value, so the logging happens after the lock is released.
    return counts;
}

/// Tells the log whether the groups that are selected in the collision window still hang together.
class CheckGroupIntegrity : public Command
{
public:
    CheckGroupIntegrity()
        : Command(new CommandDescriptor(QObject::tr("Check the integrity of a collision group"), "checkgroupintegrity"))
    {
        m_ExecutionMode = Ordered;
    }

    void execute() override
    {
        using zeb::log::Logger;
        prepareToReadSteps();
        if (!requireModels())
            return;
        for (const auto& [model, groups] : Handler::getInstance()->getCollisionGroups())
            for (const std::size_t regions : countHighlightedRegions(*groups)) {
                // Zero falls in here too: a group without faces is not reported as broken.
                if (regions < 2)
                    Logger::log(3000, "simple integrity is stable");
                else
                    Logger::log(3000, "%zu not adjacent groups found", regions);
            }
    }
};

const bool isRegistered =
    zeb::collision::ModuleCollision::ModuleCollisionFactory::registerCommand<CheckGroupIntegrity>();

} // namespace

} // namespace zeb::commands::collision
