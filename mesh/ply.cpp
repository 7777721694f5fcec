/*
 * Reads a PLY file into a mesh: first come checks that need only the header and the file's length,
 * then the data, element by element in the order of the file. Blocks of records are taken one
 * after another but decoded in parallel, into places fixed by their order. Faces may name vertices
 * that come later, so unseen vertices are dropped and polygons cut properly only at the end.
 * Progress is told along the way and can stop the reading; after a stop or an error the mesh is
 * left empty.
 */
#include "mesh/ply.h"

#include "mesh/geometry.h"
#include "mesh/internals.h"
#include "mesh/plypolygon.h"
#include "mesh/plyrecords.h"

namespace zeb::mesh {

using namespace ply;
using vcg::tri::io::Mask;

namespace {

// Bits are only ever added, so of several elements with the same name one that has the property is
// enough.
int maskOf(const Header& header)
{
    int mask = 0;
    for (const Element& element : header.elements) {
        const Records records(header, element);
        if (element.name == "vertex") {
            mask |= records.hasNormals() ? Mask::IOM_VERTNORMAL : 0;
            mask |= records.hasColors() ? Mask::IOM_VERTCOLOR : 0;
        } else if (element.name == "face") {
            mask |= records.hasColors() ? Mask::IOM_FACECOLOR : 0;
            mask |= records.has(CornerColors) ? Mask::IOM_WEDGECOLOR : 0;
            mask |= records.has(TexCoords) ? Mask::IOM_WEDGECOORD : 0;
        }
    }
    return mask;
}

/// All elements with that name count as one.
std::uint64_t countOf(const Header& header, const char* name)
{
    std::uint64_t count = 0;
    for (const Element& element : header.elements) {
        if (element.name == name)
            count += std::min<std::uint64_t>(element.count, std::uint64_t(1) << 32); // sums can't overflow
    }
    return count;
}

std::size_t countOf(const std::vector<Block>& blocks)
{
    std::size_t count = 0;
    for (const Block& block : blocks)
        count += block.count;
    return count;
}

// An element without records may lack anything, since nothing of it will be read.
bool lacksProperties(const Header& header)
{
    return std::any_of(header.elements.begin(), header.elements.end(), [&](const Element& element) {
        const Records records(header, element);
        if (element.count == 0)
            return false;
        return element.name == "vertex" ? !records.has(X) || !records.has(Y) || !records.has(Z)
                                        : element.name == "face" && !records.has(Corners);
    });
}

/// Whether the data can be as long as the header says.
bool canHold(const File& file, const Header& header)
{
    std::uint64_t left = file.size() - header.size + 1; // the last line may lack its end
    for (const Element& element : header.elements) {
        const std::uint64_t size = Records(header, element).smallestSize();
        // Records that may take no space say nothing about the length, and would divide by zero
        // below.
        if (size == 0)
            continue;
        // Dividing avoids a product that could overflow for a huge count. With 100 bytes left and
        // 12 for each record, 8 records pass and leave 4, while 9 fail. Once this has passed, the
        // subtraction can't wrap round.
        if (element.count > left / size)
            return false;
        left -= element.count * size;
    }
    return true;
}

vcg::Color4b colorOf(double r, double g, double b, double a)
{
    return {std::uint8_t(r), std::uint8_t(g), std::uint8_t(b), std::uint8_t(a)};
}

vcg::Color4b colorOf(const Record& record)
{
    const double* const values = record.values;
    return colorOf(values[Red], values[Green], values[Blue], values[Alpha]);
}

struct Triangle
{
    std::uint32_t vertices[3];
    vcg::Color4b color;
};

/// A face with more than three corners, as the triangles that it has become.
struct Polygon
{
    // The number of its first triangle, within its block's triangles at first and within the mesh
    // once readFaces has placed them. A polygon with n corners has n - 2 triangles, which lie one
    // behind the other.
    std::size_t first, count;
};

/// The triangles of some faces.
struct Triangles
{
    std::vector<Triangle> all;
    std::vector<Polygon> polygons;
    std::vector<scene::WedgeCoord> texCoords; // three for each, if the mesh wants them
    // With any other code the lists may have ended in the middle of the block, and readFaces
    // doesn't use them.
    Code code = NoError;
};

/// The face's own colour, or else that of its first corner.
vcg::Color4b faceColorOf(const Record& record, bool hasOwn)
{
    const std::vector<double>& colors = record.lists[CornerColors];
    if (hasOwn || colors.size() < 3)
        return hasOwn ? colorOf(record) : vcg::Color4b();
    return colorOf(colors[0], colors[1], colors[2], 255);
}

scene::WedgeCoord texCoordOf(const Record& record, std::size_t corner)
{
    // Two values for each corner: corner 2 has numbers 4 and 5, so the list needs at least 6. A
    // corner beyond the end of a short list gets the default instead of an error.
    const std::vector<double>& coords = record.lists[TexCoords];
    if (coords.size() < 2 * corner + 2)
        return {};
    return {coords[2 * corner], coords[2 * corner + 1], 0};
}

/// Fills an empty mesh.
class Reader
{
public:
    // The input's callback holds this object's address, so a Reader must stay where it was made.
    // Header and progress are kept as references and must outlive it.
    Reader(CMeshO& mesh, const File& file, const Header& header, const PlyProgress& progress)
        : m_Mesh(mesh)
        , m_Header(header)
        , m_Progress(progress)
        , m_VertexCount(countOf(header, "vertex"))
        , m_FaceCount(countOf(header, "face"))
        , m_FileSize(file.size())
        , m_Input(file, header.size, [this] { return report(); })
    {
    }

    Code read()
    {
        if (!report())
            return Stopped;
        // Faces may come before their vertices, so these must not move.
        Internals::reserveVertices(m_Mesh, std::size_t(m_VertexCount));
        // No triangle takes less than four bytes in the file.
        Internals::reserveFaces(m_Mesh, std::size_t(std::min(m_FaceCount, m_FileSize / 4)));
        for (const Element& element : m_Header.elements) {
            const Code code = readElement(element);
            // An interrupted input may end with some other code; the flag tells that the stop was
            // the cause.
            if (code != NoError)
                return m_IsStopped ? Stopped : code;
        }
        // Must come before the cutting: a face at an unseen vertex ends the reading here, so the
        // polygons cut below have finite corners only.
        if (!dropUnseenVertices())
            return InvalidValue;
        // Only now, since faces may come before their vertices.
        parallel::forEach(m_Polygons.size(), [this](std::size_t i) { cutAnew(m_Polygons[i]); });
        // Even this last report can be answered with a stop, and then the finished mesh is given
        // up as well.
        return tell(100) ? NoError : Stopped;
    }

private:
    bool tell(int percent)
    {
        // Without a progress function there is nobody to ask, and the reading is never stopped.
        m_IsStopped = m_Progress && !m_Progress(percent, m_Text);
        return !m_IsStopped;
    }

    bool report()
    {
        // Vertices and faces make up half of the progress each: 500 of 1000 vertices and no face
        // yet are 25 percent. Without any faces it stays at 50 until the final 100. The lower
        // limit of 1 avoids a division by zero.
        const std::uint64_t vertices = 50 * m_Mesh.vert.size() / std::max<std::uint64_t>(m_VertexCount, 1);
        const std::uint64_t faces = 50 * m_FacesRead / std::max<std::uint64_t>(m_FaceCount, 1);
        return tell(int(vertices + faces));
    }

    Code readElement(const Element& element)
    {
        if (element.properties.empty())
            return NoError; // nothing in the file, however many there are
        const Records records(m_Header, element);
        const bool isVertex = element.name == "vertex";
        const bool isFace = element.name == "face";
        if (isVertex || isFace)
            m_Text = isFace ? "Reading faces" : "Reading vertices";
        std::vector<Block> blocks;
        for (std::uint64_t left = element.count; left > 0;) {
            // Blocks of other elements are taken too, if only to get past them. Every round must
            // bring records or an error, because the number left shrinks by nothing else.
            const Code codeBehind = records.takeBlocks(m_Input, left, blocks);
            const Code code = isVertex ? readVertices(records, blocks) : isFace ? readFaces(records, blocks) : NoError;
            // The code from taking the blocks concerns what lies behind them. An error inside the
            // blocks comes earlier in the file, so it is the one to report.
            if (code != NoError || codeBehind != NoError)
                return code != NoError ? code : codeBehind;
            left -= countOf(blocks);
        }
        return NoError;
    }

    Code readVertices(const Records& records, const std::vector<Block>& blocks)
    {
        const bool hasNormals = records.hasNormals();
        const bool hasColors = records.hasColors();
        std::vector<Code> codes(blocks.size());
        // All places are made before the tasks start, which then write to them without growing the
        // array.
        CVertexO* const first = m_Mesh.addVertices(int(countOf(blocks)));
        parallel::run(blocks.size(), [&](std::size_t block) {
            // This takes every block but the last to be full, with Records::BlockSize records.
            CVertexO* vertex = &first[block * Records::BlockSize];
            codes[block] = records.read(blocks[block], [&](const Record& record) {
                const double* const values = record.values;
                vertex->P() = {values[X], values[Y], values[Z]};
                if (hasNormals)
                    vertex->N() = {values[NormalX], values[NormalY], values[NormalZ]};
                // Zero is what updateNormals() takes for a missing normal, so one that is not
                // finite can be calculated later.
                if (!isFinite(vertex->N()))
                    vertex->N() = {};
                if (hasColors)
                    vertex->C() = colorOf(record);
                ++vertex;
                return NoError;
            });
        });
        // The first in the order of the blocks, not of time, so the same file always gives the
        // same error.
        const auto wrong = std::find_if(codes.begin(), codes.end(), [](Code code) { return code != NoError; });
        return wrong == codes.end() ? NoError : *wrong;
    }

    /// Depth cameras write "nan" for what they have not seen. False when a face uses it.
    bool dropUnseenVertices()
    {
        // Infinite coordinates count as unseen too.
        const auto isUnseen = [this](std::size_t i) { return !isFinite(m_Mesh.vert[i].P()); };
        const parallel::Numbers unseen = parallel::numbersWhere(m_Mesh.vert.size(), isUnseen);
        if (unseen.size() == 0)
            return true;
        parallel::forEach(unseen.size(), [&](std::size_t i) {
            m_Mesh.vert[unseen[i]].P() = {};
            // The vertex keeps its place in the array, as the faces point into it and the numbers
            // in the file count it. Only the flag and the count of live vertices change.
            m_Mesh.vert[unseen[i]].setFlags(VertexFlag::Deleted);
        });
        m_Mesh.vn -= int(unseen.size());
        // A face with a deleted corner is missing from the list, which makes it shorter than the
        // array.
        return facesWithLiveCorners(m_Mesh).size() == m_Mesh.face.size();
    }

    Code readFaces(const Records& records, const std::vector<Block>& blocks)
    {
        std::vector<Triangles> triangles(blocks.size());
        parallel::run(blocks.size(),
                      [&](std::size_t block) { triangles[block] = trianglesOf(records, blocks[block]); });
        std::vector<std::size_t> places;
        std::size_t size = m_Mesh.face.size();
        // Gives each block its range of faces before anything is written. With 10 faces in the
        // mesh and blocks of 4 and 7 triangles, the places are 10 and 14 and the new size is 21.
        for (const Triangles& some : triangles) {
            if (some.code != NoError)
                return some.code;
            places.push_back(size);
            size += some.all.size();
        }
        // The check of the header counted faces, but a polygon becomes several triangles, so the
        // limit can still be passed here.
        if (size > MaximalFaces)
            return TooLarge;
        m_Mesh.addFaces(int(size - m_Mesh.face.size()));
        parallel::run(blocks.size(), [&](std::size_t block) { put(triangles[block], places[block]); });
        for (std::size_t block = 0; block < blocks.size(); ++block)
            for (const Polygon& polygon : triangles[block].polygons)
                m_Polygons.push_back({places[block] + polygon.first, polygon.count});
        // Counts faces of the file rather than triangles, to match m_FaceCount in the progress.
        m_FacesRead += countOf(blocks);
        return NoError;
    }

    // Runs on several threads at once, and so changes nothing but its own result.
    Triangles trianglesOf(const Records& records, const Block& block) const
    {
        const bool hasColors = records.hasColors();
        const bool hasTexCoords = m_Mesh.isEnabled(CMeshO::WedgeCoords);
        Triangles result;
        result.all.reserve(block.count);
        result.code = records.read(block, [&](const Record& record) {
            const std::vector<double>& vertices = record.lists[Corners];
            for (const double vertex : vertices) {
                // The limit is the count from the header, as the vertices themselves may not have
                // been read yet.
                if (vertex < 0 || vertex >= double(m_VertexCount))
                    return IndexOutOfRange;
            }
            // Noted before its triangles are added, while the size of the list is still the number
            // of the first.
            if (vertices.size() > 3)
                result.polygons.push_back({result.all.size(), vertices.size() - 2});
            const vcg::Color4b color = faceColorOf(record, hasColors);
            // Five corners give the triangles 0 1 2, 0 2 3 and 0 3 4. A face with fewer than three
            // corners gives none and is left out without an error.
            for (std::size_t last = 2; last < vertices.size(); ++last) {
                Triangle& triangle = result.all.emplace_back();
                triangle.color = color;
                const std::size_t corners[] = {0, last - 1, last};
                for (int i = 0; i < 3; ++i) {
                    triangle.vertices[i] = std::uint32_t(vertices[corners[i]]);
                    if (hasTexCoords)
                        result.texCoords.push_back(texCoordOf(record, corners[i]));
                }
            }
            return NoError;
        });
        return result;
    }

    /// Into faces that are there already.
    void put(const Triangles& triangles, std::size_t firstFace)
    {
        const bool hasColors = m_Mesh.isEnabled(CMeshO::FaceColor);
        for (std::size_t i = 0; i < triangles.all.size(); ++i) {
            const Triangle& triangle = triangles.all[i];
            // The vertex may not be filled yet. Its address is already final, thanks to the space
            // reserved in read().
            for (int corner = 0; corner < 3; ++corner)
                m_Mesh.face[firstFace + i].V(corner) = &m_Mesh.vert[triangle.vertices[corner]];
            if (hasColors)
                m_Mesh.faceColor(firstFace + i) = triangle.color;
        }
        // The list holds three entries for each triangle, in the order of its corners: entry 7
        // belongs to triangle 2, corner 1. It is empty if the mesh has no place for them.
        for (std::size_t i = 0; i < triangles.texCoords.size(); ++i)
            m_Mesh.wedgeCoord(firstFace + i / 3, int(i % 3)) = triangles.texCoords[i];
    }

    /// A polygon has been read as a fan about its first corner. That of an L, say, would cover its notch.
    void cutAnew(const Polygon& polygon)
    {
        const bool hasTexCoords = m_Mesh.isEnabled(CMeshO::WedgeCoords);
        std::vector<CVertexO*> vertices;
        std::vector<scene::WedgeCoord> texCoords;
        std::vector<vcg::Point3<double>> places;
        const auto take = [&](std::size_t face, int corner) {
            vertices.push_back(m_Mesh.face[face].V(corner));
            places.push_back(vertices.back()->P());
            if (hasTexCoords)
                texCoords.push_back(m_Mesh.wedgeCoord(face, corner));
        };
        // Gets the outline back from the fan: corners 0 and 1 from the first triangle, then the
        // last corner of each. Two triangles so give the four corners of a quad. All are copied
        // before the first face is overwritten below.
        take(polygon.first, 0);
        take(polygon.first, 1);
        for (std::size_t i = 0; i < polygon.count; ++i)
            take(polygon.first + i, 2);

        // There must be no more cuts than the fan had triangles, or they would run into the faces
        // behind it. Colours need no change, as all triangles of a polygon have the same.
        const std::vector<Cut> cuts = cutPolygon(places);
        for (std::size_t i = 0; i < cuts.size(); ++i)
            for (int corner = 0; corner < 3; ++corner) {
                m_Mesh.face[polygon.first + i].V(corner) = vertices[cuts[i][corner]];
                if (hasTexCoords)
                    m_Mesh.wedgeCoord(polygon.first + i, corner) = texCoords[cuts[i][corner]];
            }
    }

    CMeshO& m_Mesh;
    const Header& m_Header;
    const PlyProgress& m_Progress;
    const std::uint64_t m_VertexCount;
    const std::uint64_t m_FaceCount;
    const std::uint64_t m_FileSize;
    Input m_Input;
    std::vector<Polygon> m_Polygons;
    std::uint64_t m_FacesRead = 0;
    // Elements that are neither vertices nor faces leave the text as it was.
    const char* m_Text = "Reading vertices";
    bool m_IsStopped = false;
};

Code readData(CMeshO& mesh, const File& file, const Header& header, const PlyProgress& progress)
{
    // These checks come before a Reader exists, so that a header with absurd counts is turned down
    // before memory is reserved for it.
    if (countOf(header, "vertex") > MaximalVertices || countOf(header, "face") > MaximalFaces)
        return TooLarge;
    if (lacksProperties(header))
        return MissingProperty;
    if (!canHold(file, header))
        return UnexpectedEnd;
    return Reader(mesh, file, header, progress).read();
}

} // namespace

PlyHeader readPlyHeader(const char* path)
{
    const File file(path);
    if (!file.isOpen())
        return {CannotOpen, {}, 0};
    const auto header = parseHeader(file);
    if (!header)
        return {NoHeader, {}, 0};
    PlyHeader result{NoError, {}, maskOf(*header)};
    for (const Element& element : header->elements)
        result.elements.push_back({element.name, element.count});
    return result;
}

// Face colours and texture coordinates are stored only if the mesh has these components switched
// on before the call; readPlyHeader() tells beforehand what the file has. The mask describes the
// header, and stays set when the data turns out to be wrong.
int readPly(CMeshO& mesh, const char* path, int& mask, const PlyProgress& progress)
{
    mask = 0;
    mesh.resize(0, 0);
    const File file(path);
    if (!file.isOpen())
        return CannotOpen;
    const auto header = parseHeader(file);
    if (!header)
        return NoHeader;
    mask = maskOf(*header);
    try {
        const Code code = readData(mesh, file, *header, progress);
        if (code != NoError)
            mesh.resize(0, 0);
        return code;
    } catch (...) {
        // Exceptions from the progress function or from a stopped parallel loop pass through here,
        // and the caller still finds an empty mesh rather than half of one.
        mesh.resize(0, 0);
        throw;
    }
}

const char* plyErrorText(int code)
{
    // The code is the index, so the texts must stay in the order of the codes.
    static constexpr const char* Texts[] = {
        "No error",         "Can't open file",           "Header not found", "Unexpected end of file",
        "Missing property", "Vertex index out of range", "Invalid value",    "Mesh too large"};
    return code >= 0 && code < int(std::size(Texts)) ? Texts[code] : "Unknown error";
}

} // namespace zeb::mesh
