#include "module_export/io/saver.h"

#include "kernel/log/warn.h"
#include "mesh/operations.h"
#include "module_collision/handler.h"
#include "module_export/io/recoloring.h"
#include "module_scene/tree/scenelocker.h"

using namespace zeb::collision;
using namespace zeb::scene;
using zeb::log::warn;

namespace zeb::io::scene {

namespace {

using Regions = std::vector<ColoredRegion>;

vcg::Color4b withoutAlpha(const QColor& color)
{
    return {std::uint8_t(color.red()), std::uint8_t(color.green()), std::uint8_t(color.blue()), 0};
}

/// None when there is no current time step; a step that the model does not have is one without regions.
std::optional<Regions> getCurrentRegions(const SceneVCGModel& model)
{
    const Handler* const handler = Handler::getInstance();
    const CollisionGroupsPtr groups = handler->getCollisionGroup(&model);
    const unsigned long t = handler->getCurrentCollisionTimeT();
    if (t == NoTimeStep) {
        warn("No collision informations found");
        return std::nullopt;
    }
    // Nobody has looked for contacts, so the mesh keeps its own colours.
    if (handler->getNumberOfTimeSteps() == 0)
        return std::nullopt;
    const std::shared_lock lock(groups->getLock());
    const GroupList* const step = groups->getCollisionGroupTimeT(t);
    if (!step)
        return Regions();
    Regions regions;
    for (const CollisionGroup* group : *step) {
        ColoredRegion& region = regions.emplace_back();
        region.color =
            withoutAlpha(groups->overlayColorEnabled() ? groups->getOverlayColorTimeT(t) : group->getColor());
        for (const CFaceO* face : group->getFaces())
            region.faces.push_back(meshOf(model).face.indexOf(face));
    }
    return regions;
}

/// A copy has only the live faces, so the indices behind a deleted one move up.
void renumberForCopy(Regions& regions, const CMeshO& mesh)
{
    constexpr std::uint32_t Gone = ~0u;
    std::vector<std::uint32_t> numbers;
    std::uint32_t live = 0;
    for (const CFaceO& face : mesh.face) {
        const bool isGone =
            face.isDeleted() || face.V(0)->isDeleted() || face.V(1)->isDeleted() || face.V(2)->isDeleted();
        numbers.push_back(isGone ? Gone : live++);
    }
    for (ColoredRegion& region : regions) {
        for (std::uint32_t& face : region.faces)
            face = numbers[face];
        region.faces.erase(std::remove(region.faces.begin(), region.faces.end(), Gone), region.faces.end());
    }
}

/// Returns the regions, as faces of the copy.
Regions recolorMeshWithCurrentCollisionData(CMeshO& copy, const SceneVCGModel& model)
{
    std::optional<Regions> regions = getCurrentRegions(model);
    if (!regions)
        return {};
    const CMeshO& mesh = meshOf(model);
    if (copy.face.size() != mesh.face.size())
        renumberForCopy(*regions, mesh);
    if (!regions->empty() && mesh.isEnabled(CMeshO::FaceFace))
        zeb::mesh::updateAdjacency(copy, CMeshO::FaceFace);
    recolor(copy, withoutAlpha(model.getModelColor()), *regions);
    return std::move(*regions);
}

/// Where a model stands, and the scale of the scene that is in it.
struct Place
{
    vcg::Matrix44<double> matrix;
    double scale;
};

/// Both at once, because a model that comes or goes changes them together.
Place getPlace(const SceneVCGModel& model)
{
    const SceneLocker lock(_GlobalScene().get(), SceneLocker::LOCK_SCENE);
    return {vcg::Matrix44<double>::fromColumns(model.getCompleteTransformMatrix().data()), model.getScalingFactor()};
}

void addElements(CMeshO& target, const CMeshO& source)
{
    if (source.isEnabled(CMeshO::FaceColor))
        target.enable(CMeshO::FaceColor);
    zeb::mesh::append(target, source);
}

} // namespace

Saver::Saver()
    : mp_Mesh(std::make_unique<CMeshO>())
{
}

Saver::~Saver() = default;

bool Saver::addMesh(const SceneVCGModel* model)
{
    if (!m_Options || !model->getMeshModel())
        return false;
    CMeshO copy;
    addElements(copy, meshOf(*model));
    if (m_Options & CollisionData) {
        const Regions regions = recolorMeshWithCurrentCollisionData(copy, *model);
        if (!(m_Options & MeshData))
            keepOnly(copy, regions);
    }
    const Place place = getPlace(*model);
    zeb::mesh::transform(copy, place.matrix);
    zeb::mesh::transform(copy, vcg::Matrix44<double>::scaling(1 / place.scale));
    collect(std::move(copy));
    return true;
}

void Saver::collect(CMeshO mesh)
{
    if (mp_Mesh->vert.empty())
        *mp_Mesh = std::move(mesh);
    else
        addElements(*mp_Mesh, mesh);
}

bool Saver::saveMesh(const QString& fileName)
{
    m_Filename = fileName;
    if (m_Options == CollisionData && mp_Mesh->fn == 0) {
        warn("There are no contacts to save in the current time step.");
        return false;
    }
    return save();
}

void Saver::abortLoading()
{
    m_Abort = true;
}

} // namespace zeb::io::scene
