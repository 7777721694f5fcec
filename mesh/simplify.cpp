/*
 * Makes a copy of a mesh with fewer faces, while the caller's thread reports progress and may stop
 * the work. The work reduces the mesh to a sketch of places and corner numbers, lets
 * collapseEdges() shrink it, and then copies the surviving elements from the source, with the
 * places and corners that the sketch has by then. The `source` numbers in the sketch are the way
 * back to the mesh. An atomic face count and an atomic stop flag connect the two sides. The source
 * is read throughout, so it must not change before simplified() returns.
 */
#include "mesh/simplify.h"

#include "mesh/collapse.h"
#include "mesh/internals.h"
#include "mesh/operations.h"

#include <chrono>
#include <future>

namespace zeb::mesh {
namespace {

using Point = Quadric::Point;
using Marks = memory::Scratch<std::atomic<bool>>;

/// The place of a point on a curve that fills a box: what is close on the curve is close in space.
class Curve
{
public:
    explicit Curve(const vcg::Box3<double>& box)
        : m_Origin(box.min)
        , m_Size(std::max({box.max[0] - box.min[0], box.max[1] - box.min[1], box.max[2] - box.min[2]}))
    {
    }

    std::uint64_t at(const Point& point) const
    {
        // The bits of the three steps take turns, 63 in all. Steps 1, 2 and 0 give 1 | 8 << 1 =
        // 17.
        return spread(step(point, 0)) | spread(step(point, 1)) << 1 | spread(step(point, 2)) << 2;
    }

private:
    static constexpr std::uint64_t Steps = 1 << 21;

    std::uint64_t step(const Point& point, int axis) const
    {
        // One size for all axes, so that a step is equally long in each direction.
        const double part = (point[axis] - m_Origin[axis]) / m_Size;
        // A box without size makes `part` NaN or infinite, which fails the test like a point
        // outside and gives 0. The far end of the box gives 2097151, the largest number of 21
        // bits.
        return part >= 0 && part <= 1 ? std::uint64_t(part * (Steps - 1)) : 0;
    }

    /// Puts two empty bits behind each of 21.
    static std::uint64_t spread(std::uint64_t bits)
    {
        bits = (bits | bits << 32) & 0x001f00000000ffff;
        bits = (bits | bits << 16) & 0x001f0000ff0000ff;
        bits = (bits | bits << 8) & 0x100f00f00f00f00f;
        bits = (bits | bits << 4) & 0x10c30c30c30c30c3;
        return (bits | bits << 2) & 0x1249249249249249;
    }

    Point m_Origin;
    double m_Size;
};

struct Placed
{
    std::uint64_t place;
    std::uint32_t number;

    // The number breaks ties, so vertices at the same place have one definite order, however the
    // sorting is shared out.
    bool operator<(const Placed& o) const { return place != o.place ? place < o.place : number < o.number; }
};

/// The numbers of all marked vertices, along the curve.
memory::Scratch<Placed> alongCurve(const CMeshO& mesh, const Marks& marks)
{
    const parallel::Numbers numbers =
        parallel::numbersWhere(marks.size(), [&](std::size_t i) { return marks[i].load(); });
    const Curve curve(boxOf(mesh));
    memory::Scratch<Placed> result(numbers.size());
    parallel::forEach(numbers.size(), [&](std::size_t i) {
        result[i] = {curve.at(mesh.vert[numbers[i]].P()), numbers[i]};
    });
    parallel::sort(result);
    return result;
}

Sketch sketchOf(const CMeshO& mesh)
{
    // A face with the same vertex at two corners has no area. It is left out here and so is
    // missing from the result.
    const auto isWhole = [&](std::size_t i) {
        const CFaceO& face = mesh.face[i];
        return hasLiveCorners(mesh, face) && face.V(0) != face.V(1) && face.V(1) != face.V(2) && face.V(2) != face.V(0);
    };
    const parallel::Numbers faces = parallel::numbersWhere(mesh.face.size(), isWhole);
    Marks used(mesh.vert.size());
    // Neighbouring faces may mark the same vertex at once, so the marks are atomic. Relaxed order
    // is enough, because all of them write the same value.
    parallel::forEach(faces.size(), [&](std::size_t i) {
        for (const CVertexO* const vertex :
             {mesh.face[faces[i]].V(0), mesh.face[faces[i]].V(1), mesh.face[faces[i]].V(2)})
            used[vertex - mesh.vert.begin()].store(true, std::memory_order_relaxed);
    });
    const memory::Scratch<Placed> vertices = alongCurve(mesh, used);
    Sketch sketch{memory::Scratch<Sketch::Vertex>(vertices.size()), memory::Scratch<Sketch::Face>(faces.size())};
    // Filled for used vertices only. The corners looked up below belong to the chosen faces, whose
    // vertices were all marked.
    parallel::Numbers newNumbers(mesh.vert.size());
    parallel::forEach(vertices.size(), [&](std::size_t i) {
        newNumbers[vertices[i].number] = std::uint32_t(i);
        sketch.vertices[i].place = mesh.vert[vertices[i].number].P();
        sketch.vertices[i].source = vertices[i].number;
    });
    parallel::forEach(faces.size(), [&](std::size_t i) {
        Sketch::Face& face = sketch.faces[i];
        face.source = faces[i];
        face.corners = *vertexNumbers(mesh, mesh.face[faces[i]]);
        for (std::uint32_t& corner : face.corners)
            corner = newNumbers[corner];
    });
    // From here on the place of a face in the sketch tells nothing of its origin; only `source`
    // does.
    parallel::sort(sketch.faces);
    return sketch;
}

/// Adds what is left of the source's elements, in their old order.
void appendWhatIsLeft(CMeshO& target, const CMeshO& source, const Sketch& sketch)
{
    // A vertex stays only if a remaining face uses it, so vertices without faces vanish too.
    Marks vertexStays(source.vert.size());
    Marks faceStays(source.face.size());
    parallel::forEach(sketch.faces.size(), [&](std::size_t i) {
        faceStays[sketch.faces[i].source].store(true, std::memory_order_relaxed);
        for (const std::uint32_t corner : sketch.faces[i].corners)
            vertexStays[sketch.vertices[corner].source].store(true, std::memory_order_relaxed);
    });
    const auto numbersOf = [](const Marks& marks) {
        return parallel::numbersWhere(marks.size(), [&](std::size_t i) { return marks[i].load(); });
    };
    const parallel::Numbers vertices = numbersOf(vertexStays);
    const parallel::Numbers faces = numbersOf(faceStays);
    appendElements(target, source, vertices, faces);

    // These places serve directly as indices into the target, so it has to be empty before the
    // call.
    const parallel::Numbers newVertices = parallel::placesIn(vertices, source.vert.size());
    const parallel::Numbers newFaces = parallel::placesIn(faces, source.face.size());
    parallel::forEach(sketch.vertices.size(), [&](std::size_t i) {
        const Sketch::Vertex& vertex = sketch.vertices[i];
        // The sketch may hold vertices that no face uses any more; they have no place in the
        // target.
        if (vertexStays[vertex.source])
            target.vert[newVertices[vertex.source]].P() = vertex.place;
    });
    parallel::forEach(sketch.faces.size(), [&](std::size_t i) {
        const Sketch::Face& face = sketch.faces[i];
        // Collapsing may have given a face other corners than it has in the source.
        for (int corner = 0; corner < 3; ++corner)
            target.face[newFaces[face.source]].V(corner) =
                &target.vert[newVertices[sketch.vertices[face.corners[corner]].source]];
    });
    // Comes last, since face normals depend on the final places and corners.
    updateNormals(target, Normals::FacesOnly);
}

struct SetAtExit
{
    std::atomic<bool>& flag;
    ~SetAtExit() { flag = true; }
};

std::unique_ptr<CMeshO> simplifiedCopy(const CMeshO& source, int target, std::atomic<int>& faces)
{
    auto result = std::make_unique<CMeshO>();
    if (target >= source.fn) {
        append(*result, source);
    } else {
        Sketch sketch = sketchOf(source);
        // As a std::size_t, a negative target would turn into a huge count.
        collapseEdges(sketch, std::size_t(std::max(0, target)), faces);
        appendWhatIsLeft(*result, source, sketch);
    }
    result->bbox = source.bbox;
    if (source.isEnabled(CMeshO::FaceColor))
        result->enable(CMeshO::FaceColor);
    int adjacency = 0;
    for (const int component : {CMeshO::VertexFace, CMeshO::FaceFace})
        adjacency |= source.isEnabled(component) ? component : 0;
    // Worked out anew for the result's own elements, and only the kinds that the source has
    // enabled.
    if (adjacency)
        updateAdjacency(*result, adjacency);
    return result;
}

} // namespace

/// The work has a thread of its own. So the caller's is free to report in time, however long a single stage takes.
std::unique_ptr<CMeshO> simplified(const CMeshO& source, int target, const std::function<bool(int faces)>& step)
{
    constexpr std::chrono::milliseconds Interval(50);

    // Both are declared before `result`, because the work uses them until it ends.
    std::atomic<int> faces{source.fn};
    std::atomic<bool> isStopped{false};
    const auto goesOn = [&] { return !step || step(faces); };
    // Asks once before the work starts, so a caller can refuse without any cost.
    if (!goesOn())
        return nullptr;
    auto result = std::async([&] {
        const parallel::StopQuestion isOver = [&isStopped] { return isStopped.load(); };
        const parallel::StopScope stoppable(&isOver);
        return simplifiedCopy(source, target, faces);
    });
    // Locals die in reverse order: first this sets the flag, then the destructor of the future
    // waits. Declared the other way round, a stop would take as long as the whole work. An
    // exception from `step` takes the same path.
    const SetAtExit stop{isStopped}; // before `result` waits for its thread
    while (result.wait_for(Interval) == std::future_status::timeout) {
        if (!goesOn())
            return nullptr;
    }
    auto mesh = result.get();
    // The last report gives the count of the finished mesh. The caller can still decline it and
    // gets null.
    faces = mesh->fn;
    return goesOn() ? std::move(mesh) : nullptr;
}

} // namespace zeb::mesh
