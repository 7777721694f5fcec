/*
 * Tries the placements of a grid against a snapshot of the scene and turns those with contact into
 * results. The constructor notes the start, the bodies and the selection once; run() then judges
 * placements on copies of the search's arrangement and keeps just the attempt, the area and the
 * number of faces. Matrices and contact groups are computed again in createResults(), for the
 * findings that were kept. Both need the same grid, because an attempt consists of places in its
 * lists. A finding that already has its result, from another machine, is passed on as it is.
 */
#include "module_indentation/search/gridsearch.h"

#include "mesh/contact/search.h"
#include "mesh/parallel.h"
#include "module_collision/detection/contactsearch.h"
#include "module_collision/detection/placing.h"
#include "module_collision/handler.h"
#include "module_indentation/search/placements.h"
#include "module_indentation/search/rounds.h"
#include "module_trajectory/elements/poses.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/search/movetest.h"

namespace contact = zeb::mesh::contact;
namespace parallel = zeb::mesh::parallel;

using namespace zeb::collision;
using zeb::math::Matrix4;
using zeb::scene::SceneElement;
using zeb::scene::SceneVCGModel;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace zeb::indentation {

namespace {

/// An element that moves: its complete matrix is the mover's own transform times these, one after the other.
struct Passenger
{
    Passenger(const ElementHandle& element, std::vector<Matrix4> factors)
        : element(element)
        , factors(std::move(factors))
    {
    }

    // Multiplies from left to right each time. A product of the factors prepared in advance could
    // round differently and would no longer match a detection to the last bit.
    Matrix4 place(Matrix4 transform) const
    {
        for (const Matrix4& factor : factors)
            transform = transform * factor;
        return transform;
    }

    ElementHandle element;
    std::vector<Matrix4> factors;
};

void appendScaling(const SceneElement& element, std::vector<Matrix4>& factors)
{
    if (element.hasScalingFactor())
        factors.push_back(Matrix4::createScaling(element.getScalingFactor()));
}

/// To the last bit what createMatrixMapForCollision() does with each transform.
std::vector<Passenger> findPassengers(const ElementHandle& mover)
{
    std::vector<Passenger> passengers;
    // Null when a single model moves.
    const auto* const group = dynamic_cast<const SceneTrajectoryGroup*>(mover.get());
    if (!group) {
        std::vector<Matrix4> factors = {mover->getOrigin()};
        appendScaling(*mover, factors);
        passengers.emplace_back(mover, factors);
        return passengers;
    }
    // The mover is the first passenger in both cases, which findStart() relies on when it replaces
    // the noted origin.
    passengers.emplace_back(mover, std::vector{Matrix4::createScaling(group->getScalingFactor())});
    const auto models = group->getVCGModelPartSet();
    for (const ElementHandle& model : *models) {
        // The inverse of the group's present transform brings the model into the group's axes.
        // Placed with that same transform, both cancel out, and the model is where it is now.
        std::vector<Matrix4> factors = {group->getTransformMatrix().getInverse(), model->getTransformMatrix(),
                                        model->getOrigin()};
        appendScaling(*model, factors);
        passengers.emplace_back(model, factors);
    }
    return passengers;
}

/// Where the elements stand before any placement.
struct Start
{
    /// Of the one that moves, with its origin.
    Matrix4 pose;
    // Its translation becomes the centre of the placements.
    Matrix4 restingTransform;
    std::vector<Passenger> passengers;
    /// Complete ones, of all models and units.
    ElementMatrixMap matrices;
};

Start findStart(const ElementHandle& mover, const ElementHandle& resting, const GroupBindingMap& byUnit)
{
    // For a group and for a single model alike, the pose is the transform times the origin,
    // without any scaling.
    return {mover->getTransformMatrix() * mover->getOrigin(), resting->getTransformMatrix(), findPassengers(mover),
            zeb::trajectory::createMatrixMapForCollision({}, {}, byUnit)};
}

/// As it was for the job. What has joined or left the moving group since is where it is now, and so is everything when
/// a file has not noted the poses.
Start findStart(const GridJob& job, const GroupBindingMap& byUnit)
{
    const ElementHandle& mover = job.getMovingElement();
    // Begins with the scene as it is now, and replaces below what the results of the job tell.
    Start start = findStart(mover, job.getStaticElement(), byUnit);
    const GridJob::Results results = job.getResults();
    if (!job.hasPoses() || results.empty())
        return start;
    const zeb::scene::Pose pose = job.getMobilePose()->getFor(*mover);
    start.pose = pose.getPlace();
    start.restingTransform = job.getStaticPose()->transform;

    // An element with the same matrix in the first and the last result has not moved with the
    // mover. With a single result both are the same entry, and every known element counts as
    // rested; for passengers this does no harm, since getMatrices() overwrites their entries.
    const ElementMatrixMap &first = results.front()->elementMatrices, &last = results.back()->elementMatrices;
    const auto isKnown = [&](const ElementHandle& element) { return first.count(element) && last.count(element); };
    // Other machines may have computed one of them.
    const auto hasRested = [&](const ElementHandle& element) {
        return zeb::scene::trajectory::isSamePlace(first.at(element), last.at(element));
    };
    for (auto& [element, complete] : start.matrices)
        if (isKnown(element) && hasRested(element))
            complete = first.at(element);

    if (mover->getTypeName() != SceneTrajectoryGroup::TypeName) {
        // The first factor of a single model is its origin. The scaling behind it, if there is
        // one, stays the present one.
        start.passengers.front().factors.front() = pose.origin;
    } else if (isKnown(mover)) {
        // The complete matrix of the group is its transform T times its scaling S. S times the
        // inverse of T * S leaves the inverse of T, which brings a noted matrix into the axes the
        // group had in the first result.
        const Matrix4 toGroup = Matrix4::createScaling(mover->getScalingFactor()) * first.at(mover).getInverse();
        // A model that rested while the group moved did not belong to it then, so it keeps the
        // factors of its present place. If the group itself has the same place in both results,
        // this cannot be told, and the noted matrix is used.
        for (Passenger& passenger : start.passengers)
            if (passenger.element != mover && isKnown(passenger.element) &&
                (hasRested(mover) || !hasRested(passenger.element)))
                passenger.factors = {toGroup * first.at(passenger.element)};
    }
    return start;
}

/// The selected faces of a mesh, as they are now.
std::vector<bool> copySelection(const zeb::scene::CMeshO& mesh)
{
    std::vector<bool> selection(mesh.face.size());
    for (std::size_t i = 0; i < selection.size(); ++i)
        selection[i] = mesh.face[i].flags() & zeb::scene::FaceFlag::Selected;
    return selection;
}

double sumUp(const contact::Region& region, const zeb::scene::CMeshO& mesh, const std::vector<bool>& selection)
{
    double area = 0;
    // The faces of a region are places in the face list of its mesh, as are the entries of the
    // selection.
    for (const std::uint32_t face : region.faces)
        if (selection[face])
            area += contact::areaOf(mesh.face[face]);
    return area;
}

} // namespace

/// The scene as it was at the beginning.
struct GridSearch::Private
{
    /// Finds the start with the units of the scene.
    Private(const ElementHandle& mover, const std::function<Start(const GroupBindingMap&)>& findStart);
    void listBodies();

    /// None for a placement that penetrates or does not touch.
    std::optional<Finding> judge(const Attempt& attempt, const contact::Arrangement& arrangement) const;
    std::vector<GridJob::Result> createResults(const Placements& placements, const Finding* first,
                                               const Finding* last) const;
    void place(const Matrix4& transform, contact::Arrangement& arrangement) const;
    ElementMatrixMap getMatrices(const Matrix4& transform) const;
    CollisionGroupsMap createGroups(ModelRegionsMap contacts) const;

    // `moving` points into the passengers of this start, so they must not change once listBodies()
    // has run.
    Start start;
    Vector4 center;
    // Optional because it can be built only after the start is known, in the body of the
    // constructor.
    std::optional<ContactSearch> search;
    // Copied from the detection request, which ends with the constructor, while judge() needs it
    // for each placement.
    contact::Adjacency adjacency;
    /// The bodies of the search, with the models that move.
    std::vector<std::pair<std::size_t, const Passenger*>> moving;
    /// In the order in which areas are summed up.
    std::vector<std::size_t> bodies;
    /// For each body; empty when all faces count.
    std::vector<std::vector<bool>> selection;
    /// All of the scene, in the order in which they were made.
    std::vector<zeb::util::ZPointer<const SceneVCGModel>> models;
};

GridSearch::Private::Private(const ElementHandle& mover, const std::function<Start(const GroupBindingMap&)>& findStart)
{
    GroupBindingMap byModel, byUnit;
    Handler::getInstance()->getGroupBindingMaps(byModel, byUnit);
    for (const auto& [model, unit] : byModel)
        models.push_back(static_cast<const SceneVCGModel*>(model.get()));
    // The order matters from here on: the centre and the request need the start, and listBodies()
    // needs the start, the models and the search.
    start = findStart(byUnit);
    center = start.restingTransform * Vector4(0, 0, 0, 1);
    const DetectionRequest request(mover, byModel, byUnit, start.matrices);
    // Whatever algorithm is chosen: contacts between two units that rest never count.
    search.emplace(request);
    // Done once, before run() and createResults() make their copies of the search or its
    // arrangement.
    search->buildTrees();
    adjacency = request.adjacency;
    listBodies();
}

void GridSearch::Private::listBodies()
{
    const std::vector<ElementHandle>& ofSearch = search->getModels();
    // A body is a place in the list of the search's models. The same number leads to its entry in
    // the arrangement, in the regions that are found and in the selection.
    for (std::size_t body = 0; body < ofSearch.size(); ++body) {
        bodies.push_back(body);
        for (const Passenger& passenger : start.passengers)
            if (passenger.element == ofSearch[body])
                moving.emplace_back(body, &passenger);
    }
    // Sums of floating-point numbers depend on their order in the last bits, and such a bit can
    // decide which of two findings is the better one.
    std::sort(bodies.begin(), bodies.end(), [&](std::size_t a, std::size_t b) {
        return ofSearch[a]->getSerialNumber() < ofSearch[b]->getSerialNumber();
    });
    // One selected face anywhere in the scene makes the selection count for all bodies. A model
    // without a selected face then adds nothing to the area.
    if (std::any_of(models.begin(), models.end(), [](const auto& model) { return model->isFaceSelected(); }))
        for (const contact::Body& body : search->getArrangement().bodies)
            selection.push_back(copySelection(body.shape->mesh()));
}

std::optional<Finding> GridSearch::Private::judge(const Attempt& attempt, const contact::Arrangement& arrangement) const
{
    if (contact::penetrates(arrangement))
        return std::nullopt;
    const std::vector<contact::Regions> regions = contact::findRegions(arrangement, adjacency);
    // The whole area decides whether there is contact, and the selected one is what the finding
    // reports. A placement with a contact area of 12 but no selected face in it is thus still a
    // finding, with the area 0.
    double area = 0, selectedArea = 0;
    std::size_t faces = 0;
    for (const std::size_t body : bodies) {
        // Summed up for each model first and then over the models, since adding region by region
        // to one total could round differently.
        double ofModel = 0, selectedOfModel = 0;
        for (const contact::Region& region : regions[body]) {
            ofModel += region.area;
            faces += region.faces.size();
            if (!selection.empty())
                selectedOfModel += sumUp(region, arrangement.bodies[body].shape->mesh(), selection[body]);
        }
        area += ofModel;
        selectedArea += selectedOfModel;
    }
    if (!(area > 0))
        return std::nullopt;
    return Finding{attempt, selection.empty() ? area : selectedArea, nullptr, faces};
}

void GridSearch::Private::place(const Matrix4& transform, contact::Arrangement& arrangement) const
{
    // Only bodies that move get a new matrix. The others keep theirs, so one arrangement serves
    // for placement after placement without being reset.
    for (const auto& [body, passenger] : moving)
        arrangement.bodies[body].matrix = toContactMatrix(passenger->place(transform));
}

ElementMatrixMap GridSearch::Private::getMatrices(const Matrix4& transform) const
{
    // Elements that rest keep their matrix from the start, and the passengers' entries are
    // replaced.
    ElementMatrixMap placed = start.matrices;
    for (const Passenger& passenger : start.passengers)
        placed[passenger.element] = passenger.place(transform);
    return placed;
}

/// As a detection would store them. The regions get their colours in the order of the calls.
CollisionGroupsMap GridSearch::Private::createGroups(ModelRegionsMap contacts) const
{
    CollisionGroupsMap all;
    for (const auto& model : models) {
        const CollisionGroupsPtr groups = new CollisionGroups(model.get());
        // A model without contacts has no entry yet; the access creates an empty one, so that
        // every model gets exactly one time step. ResultImport::isComplete() demands this of a
        // result.
        groups->appendTimeStep(std::move(contacts[model.get()]));
        all.emplace(model.get(), groups);
    }
    return all;
}

// The lambda may refer to the arguments, because Private calls it within its own constructor and
// does not keep it.
GridSearch::GridSearch(const ElementHandle& movingElement, const ElementHandle& restingElement)
    : mp_Private(std::make_unique<Private>(movingElement, [&](const GroupBindingMap& byUnit) {
        return findStart(movingElement, restingElement, byUnit);
    }))
{
}

GridSearch::GridSearch(const GridJob& job)
    : mp_Private(std::make_unique<Private>(job.getMovingElement(),
                                           [&](const GroupBindingMap& byUnit) { return findStart(job, byUnit); }))
{
}

// Defined here, where Private is a complete type, as the unique pointer needs it to delete the
// object.
GridSearch::~GridSearch() = default;

const Matrix4& GridSearch::getRestingTransform() const
{
    return mp_Private->start.restingTransform;
}

void GridSearch::run(const GridPointer& grid, PositionQueue& queue, Findings& findings, const Hooks& hooks) const
{
    const Placements placements(grid, mp_Private->start.pose, mp_Private->center);
    const std::size_t atPosition = placements.countAtPosition();
    // Tries the placements from `first` up to but not including `last` at one position. Each call
    // has its own list and its own copy of the arrangement, as place() writes into it.
    const auto tryOut = [&](PositionQueue::Position position, std::size_t first, std::size_t last) {
        std::vector<Finding> found;
        contact::Arrangement arrangement = mp_Private->search->getArrangement();
        parallel::runUnlessStopped(hooks.isStopped, [&] {
            // Without any placement at a position, Rounds is told 1 and may ask for the range from
            // 0 to 1. The minimum with 0 then leaves nothing to try, and an empty list is
            // returned.
            for (std::size_t n = first; n < std::min(last, atPosition); ++n) {
                // Asked before each placement, so that a stop does not have to wait for the rest
                // of the range.
                parallel::throwIfStopped();
                const Attempt attempt = placements.getAttempt(position, n);
                mp_Private->place(placements.getTransform(attempt), arrangement);
                if (const std::optional<Finding> finding = mp_Private->judge(attempt, arrangement)) {
                    found.push_back(*finding);
                    hooks.found(*finding);
                }
            }
        });
        return found;
    };
    // A position without placements goes through the same stations.
    Rounds(std::max<std::size_t>(atPosition, 1), queue, findings, hooks).run(tryOut);
}

// Makes the results from `first` up to but not including `last`, in their order. The costly part,
// finding the contacts again, runs in parallel, and each index writes just its own entries of the
// two vectors.
std::vector<GridJob::Result> GridSearch::Private::createResults(const Placements& placements, const Finding* first,
                                                                const Finding* last) const
{
    const std::size_t count = last - first;
    std::vector<std::shared_ptr<GridJob::GridResultEntry>> made(count);
    std::vector<ModelRegionsMap> contacts(count);
    parallel::run(count, [&](std::size_t i) {
        // The entry in `made` stays null, which tells the loop below to take the ready result.
        if (first[i].result)
            return;
        made[i] = placements.createResult(first[i].attempt);
        made[i]->area = first[i].area;
        made[i]->elementMatrices = getMatrices(placements.getTransform(first[i].attempt));
        // Placing changes the search, so each finding works on its own copy.
        ContactSearch placed = *search;
        placed.place(made[i]->elementMatrices);
        contacts[i] = placed.findContacts();
    });

    std::vector<GridJob::Result> results;
    // One after the other, because the colours of the regions depend on the order in which their
    // groups are created.
    for (std::size_t i = 0; i < count; ++i) {
        if (made[i])
            made[i]->collisionGroups = createGroups(std::move(contacts[i]));
        results.push_back(made[i] ? made[i] : first[i].result);
    }
    return results;
}

// Works in batches, so that the contacts of a long list of findings are not in memory all at once.
// `take` gets the results one by one, in the order of placements and on the calling thread.
void GridSearch::createResults(const GridPointer& grid, const Findings& findings,
                               const std::function<void(const GridJob::Result&)>& take) const
{
    // In contact faces, which take some 30 bytes each. Every model costs a result as much as some of them.
    constexpr std::size_t MostAtOnce = 1 << 21;
    // The weight of a model in contact faces. With 99 models a finding of 1000 faces counts as
    // 1000 + 32 * 100 = 4200, so a batch is full after 500 of them.
    constexpr std::size_t PerModel = 1 << 5;

    const Placements placements(grid, mp_Private->start.pose, mp_Private->center);
    // Has to live as long as the loop, since `first`, `last` and `end` point into it.
    const std::vector<Finding> found = findings.inOrder();
    const Finding* const end = found.data() + found.size();
    for (const Finding *first = found.data(), *last = first; first != end; first = last) {
        // The size is tested before a finding is added, so a batch has at least one, however
        // large, and the outer loop always moves on. The last finding may exceed the limit.
        for (std::size_t size = 0; last != end && size < MostAtOnce; ++last)
            size += last->faces + PerModel * (1 + mp_Private->models.size());
        // The vector of the batch ends with this loop, so a result made here that `take` does not
        // keep is freed before the next batch begins.
        for (const GridJob::Result& result : mp_Private->createResults(placements, first, last))
            take(result);
    }
}

GridJob::Results GridSearch::createResults(const GridPointer& grid, const Findings& findings) const
{
    // Holds all results together, unlike the overload that hands them out one at a time.
    GridJob::Results results;
    createResults(grid, findings, [&results](const GridJob::Result& result) { results.push_back(result); });
    return results;
}

} // namespace zeb::indentation
