/*
 * Checks reading and writing of PLY files. Most tests put a header and data into a file in the
 * test's folder and read it into the fixture's mesh, which serves for several reads in a row, so
 * leftovers of an earlier one would show. Reading answers 0 for success, a positive code for a
 * file it cannot use and -1 when the progress callback stops it; after anything but 0 the mesh has
 * to be empty. Writing is checked by exact bytes, by file size and by reading back.
 */
#include "mesh/ply.h"

#include "mesh/operations.h"
#include "mesh/tests/folder.h"
#include "mesh/tests/plyfile.h"
#include "mesh/tests/shapes.h"

#include <gmock/gmock.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <unistd.h>

#include <clocale>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <functional>
#include <limits>
#include <random>
#include <set>
#include <sstream>

namespace zeb::mesh {
namespace {

using scene::CMeshO;
using shapes::Point;
using shapes::Triangle;
using testing::ElementsAre;

/// Writes values of any type as text or as bytes.
class Data
{
public:
    // The names are those of the PLY header, so one string both picks the encoding and goes into
    // the format line.
    explicit Data(const std::string& format)
        : m_Format(format)
    {
    }

    template <class T>
    Data& add(double value)
    {
        const T typed = T(value);
        if (m_Format == "ascii") {
            // The plus turns a one-byte integer into an int, which prints as a number and not as a
            // character.
            m_Stream << +typed << ' ';
            return *this;
        }
        // The bytes come in the order of the machine, which is taken to be little endian, so only
        // the big-endian format reverses them.
        char bytes[sizeof(T)];
        std::memcpy(bytes, &typed, sizeof(T));
        if (m_Format == "binary_big_endian")
            std::reverse(bytes, bytes + sizeof(T));
        m_Stream.write(bytes, sizeof(T));
        return *this;
    }
    /// In text, each element has its own line.
    void endRecord(const char* lineEnd)
    {
        // Binary records follow each other without a separator; a line end there would be read as
        // data.
        if (m_Format == "ascii")
            m_Stream << lineEnd;
    }
    std::string text() const { return m_Stream.str(); }

private:
    const std::string m_Format;
    std::ostringstream m_Stream;
};

class Ply : public testing::Test
{
protected:
    // The temporary stream closes at the end of the statement, so the content is in the file
    // before a read follows.
    void write(const std::string& content) const { std::ofstream(m_Path, std::ios::binary) << content; }
    void writeText(const std::string& header, const std::string& data) const
    {
        write("ply\nformat ascii 1.0\n" + header + "end_header\n" + data);
    }
    std::string content(const std::string& path) const
    {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    int read(const PlyProgress& progress = {}) { return readPly(m_Mesh, m_Path.c_str(), m_Mask, progress); }

    // Has to stand before m_Path, which is built from it, as members are initialised in the order
    // of declaration.
    const Folder m_Folder;
    const std::string m_Path = m_Folder / "mesh.ply";
    CMeshO m_Mesh;
    // Starts at -1, so a read that leaves it alone is noticed wherever a mask is expected.
    int m_Mask = -1;
};

/// The box in every way that files have of writing it.
template <class Real>
std::string boxFile(const std::string& format, const std::string& lineEnd, bool hasQuads, bool facesFirst)
{
    const std::string type = sizeof(Real) == 4 ? "float" : "double";
    // The list and the number between the coordinates have to be skipped by their type and length;
    // a reader that counted on fixed places would take them for y or z.
    const std::string vertexHeader = "element vertex 8\nproperty list uchar short extra\nproperty " + type +
                                     " x\nproperty uint id\nproperty " + type + " y\nproperty " + type + " z\n";
    const std::string faceHeader = "element face " + std::to_string(hasQuads ? 6 : 12) +
                                   "\nproperty uint8 quality\nproperty list uint8 uint32 vertex_index\n";
    // Two billion entries without properties take up no data. The strip has one entry with three
    // numbers and one with none.
    const std::string otherHeader =
        "element nothing 2000000000\nelement strip 2\nproperty list int32 int16 numbers\nobj_info none\n";

    Data vertices(format), faces(format), others(format);
    for (const Point& point : shapes::BoxPoints) {
        // The 2 is the length of the extra list, and its two values follow.
        vertices.add<std::uint8_t>(2).add<std::int16_t>(-5).add<std::int16_t>(7);
        vertices.add<Real>(point[0]).template add<std::uint32_t>(9).template add<Real>(point[1]);
        vertices.add<Real>(point[2]).endRecord(lineEnd.c_str());
    }
    const auto addFace = [&](const auto& corners) {
        faces.add<std::uint8_t>(1).add<std::uint8_t>(double(corners.size()));
        for (const int corner : corners)
            faces.add<std::uint32_t>(corner);
        faces.endRecord(lineEnd.c_str());
    };
    // The reader has to cut the six quads into the very triangles that the other branch writes, as
    // both are held against the same expectation.
    if (hasQuads)
        std::for_each(shapes::BoxQuads.begin(), shapes::BoxQuads.end(), addFace);
    else
        for (const Triangle& triangle : shapes::boxTriangles())
            addFace(triangle);
    others.add<std::int32_t>(3).add<std::int16_t>(1).add<std::int16_t>(2).add<std::int16_t>(3);
    // In text this leaves an empty line between two records, which the reader has to pass over.
    others.endRecord((lineEnd + lineEnd).c_str());
    others.add<std::int32_t>(0).endRecord(lineEnd.c_str());

    std::string header =
        "ply\nformat " + format + " 1.0\ncomment a box\n" +
        (facesFirst ? faceHeader + otherHeader + vertexHeader : vertexHeader + otherHeader + faceHeader) +
        "end_header\n";
    // Going on behind the inserted line end keeps the line feed of a two-character end from being
    // found and replaced again without end.
    for (std::size_t at = 0; (at = header.find('\n', at)) != header.npos; at += lineEnd.size())
        header.replace(at, 1, lineEnd);
    return header + (facesFirst ? faces.text() + others.text() + vertices.text()
                                : vertices.text() + others.text() + faces.text());
}

TEST_F(Ply, ReadsTheSameMeshFromEveryFormat)
{
    for (const char* format : {"ascii", "binary_little_endian", "binary_big_endian"}) {
        for (const char* lineEnd : {"\n", "\r\n", "\r"}) {
            // The three bits choose float or double, quads or triangles, and faces or vertices
            // first. That makes 3 * 3 * 8 = 72 files for one expected mesh.
            for (int variant = 0; variant < 8; ++variant) {
                SCOPED_TRACE(format + std::string(" ") + std::to_string(variant));
                const auto file = variant & 1 ? boxFile<float> : boxFile<double>;
                write(file(format, lineEnd, variant & 2, variant & 4));
                EXPECT_EQ(read(), 0);
                // The properties added beside coordinates and corners are none that the mask
                // reports.
                EXPECT_EQ(m_Mask, 0);
                EXPECT_EQ(m_Mesh.vn, 8);
                EXPECT_EQ(m_Mesh.fn, 12);
                EXPECT_EQ(shapes::points(m_Mesh), shapes::BoxPoints);
                EXPECT_EQ(shapes::triangles(m_Mesh), shapes::boxTriangles());
            }
        }
    }
}

TEST_F(Ply, ReadsNumbersWithThePrecisionOfTheirTypeInAnyLocale)
{
    // Each number is read as float and as double. The sixth lies so little above the middle
    // between 1 and the next float that a double rounds it to the middle itself; narrowed from
    // there it would end at 1 instead of the float above. So a float has to be parsed from the
    // text directly.
    const std::vector<std::string> numbers = {"0.1",
                                              "-1.5e-3",
                                              "+.25",
                                              "7.",
                                              "16777217",                     // between two floats
                                              "1.00000005960464477539062501", // just above the middle of two floats
                                              "1.00000005960464477539062500",
                                              "0.30000000000000004",
                                              "123456789012345678901234567890",
                                              "1e-320",
                                              "3.4028235e38",
                                              "1e-400"};
    std::string data;
    // Words beyond the three properties and empty lines must not upset the count of values.
    for (const std::string& number : numbers)
        data += number + " " + number + " 0 surplus values\n\n";
    writeText("element vertex " + std::to_string(numbers.size()) +
                  "\nproperty float x\nproperty double y\nproperty char z\n",
              data);

    // Compiles a locale with a decimal comma into the test's folder, so that none has to be
    // installed, and LOCPATH makes setlocale look there.
    ASSERT_EQ(std::system(("localedef -i de_DE -f ISO-8859-1 '" + m_Folder / "comma" + "'").c_str()), 0);
    setenv("LOCPATH", (m_Folder / "").c_str(), true);
    ASSERT_TRUE(std::setlocale(LC_ALL, "comma"));
    EXPECT_STREQ(std::localeconv()->decimal_point, ",");
    const int code = read();
    // Set back before any assertion can leave the test, and before strtof and strtod, which obey
    // the locale as well, supply the expected values.
    std::setlocale(LC_ALL, "C");

    ASSERT_EQ(code, 0);
    for (std::size_t i = 0; i < numbers.size(); ++i) {
        EXPECT_EQ(m_Mesh.vert[i].P()[0], std::strtof(numbers[i].c_str(), nullptr)) << numbers[i];
        EXPECT_EQ(m_Mesh.vert[i].P()[1], std::strtod(numbers[i].c_str(), nullptr)) << numbers[i];
    }
}

TEST_F(Ply, ReadsNormalsColorsAndTextureCoordinates)
{
    // Float colours run from 0 to 1: 0.5 * 255 = 127.5 gives 128, 2 is held at 255 and nan gives
    // 0. Integer colours are taken as they are within 0 to 255, so 10, 300 and -4 become 10, 255
    // and 0. A normal with one nan is dropped whole, while one of length 2 stays. The second face
    // has empty lists and keeps the default colour and the index -1.
    writeText("element vertex 3\nproperty float x\nproperty float y\nproperty float z\n"
              "property float nx\nproperty float ny\nproperty float nz\n"
              "property float red\nproperty float green\nproperty float blue\n"
              "element face 2\nproperty list uchar int vertex_indices\nproperty list uchar float texcoord\n"
              "property list uchar short color\n",
              "0 0 0 0 0 2 0.5 2 nan\n"
              "1 0 0 nan 0 1 0 0 1\n"
              "0 1 0 1 0 0 1 1 1\n"
              "3 0 1 2 6 0.5 0.25 1 0 0 1 9 10 300 -4 0 0 0 0 0 0\n"
              "3 2 1 0 0 0\n");
    m_Mesh.enable(CMeshO::FaceColor | CMeshO::WedgeCoords);
    ASSERT_EQ(read(), 0);
    EXPECT_EQ(m_Mask, 0x10 | 0x4 | 0x800 | 0x1000);
    EXPECT_EQ(m_Mesh.vert[0].N(), Point(0, 0, 2));
    EXPECT_EQ(m_Mesh.vert[1].N(), Point(0, 0, 0));
    EXPECT_EQ(m_Mesh.vert[0].C(), (vcg::Color4b{128, 255, 0, 255}));
    EXPECT_EQ(m_Mesh.faceColor(0), (vcg::Color4b{10, 255, 0, 255}));
    EXPECT_EQ(m_Mesh.faceColor(1), vcg::Color4b());
    EXPECT_EQ(m_Mesh.wedgeCoord(0, 0).v, 0.25);
    EXPECT_EQ(m_Mesh.wedgeCoord(0, 2).v, 1);
    EXPECT_EQ(m_Mesh.wedgeCoord(0, 2).index, 0);
    EXPECT_EQ(m_Mesh.wedgeCoord(1, 0).index, -1);
}

TEST_F(Ply, CutsFacesOfAnyShapeAlongTheirOutline)
{
    // The area is that of the outline in the plane, and isFan tells whether the cut is expected to
    // be the plain fan {0, i + 1, i + 2}.
    struct Case
    {
        const char* name;
        std::vector<std::pair<int, int>> outline;
        double area;
        bool isFan;
    };
    const std::vector<std::pair<int, int>> ell = {{0, 0}, {2, 0}, {2, 1}, {1, 1}, {1, 2}, {0, 2}};
    // The arrow is a triangle of 16 less a notch of 8, the comb a bar of 6 with teeth of 3, 6 and
    // 3, the frame 36 less a hole of 4. The frame's outline passes (0, 0) and (2, 2) twice, as it
    // goes in and comes back along the same seam.
    const Case cases[] = {
        {"convex", {{0, 0}, {2, 0}, {3, 1}, {2, 2}, {0, 2}}, 5, true},
        {"a corner within a straight side", {{0, 0}, {1, 0}, {2, 0}, {2, 2}, {0, 2}}, 4, true},
        {"an L that its first corner sees whole", ell, 3, true},
        {"an arrow", {{0, 0}, {4, 4}, {0, 8}, {2, 4}}, 8, false},
        {"a comb with straight corners",
         {{0, 0}, {3, 0}, {6, 0}, {6, 4}, {5, 4}, {5, 1}, {4, 1}, {4, 4}, {2, 4}, {2, 1}, {1, 1}, {1, 4}, {0, 4}},
         18,
         false},
        {"a frame with a seam",
         {{0, 0}, {6, 0}, {6, 6}, {0, 6}, {0, 0}, {2, 2}, {2, 4}, {4, 4}, {4, 2}, {2, 2}},
         32,
         false}};
    const auto check = [this](const Case& test, std::size_t first, bool isFan) {
        const int count = int(test.outline.size());
        std::string vertices, corners;
        for (int i = 0; i < count; ++i) {
            // On a slope, with z = x + 2 y, and in survey coordinates.
            const auto [x, y] = test.outline[(first + i) % count];
            vertices +=
                std::to_string(456789 + x) + ' ' + std::to_string(5412345 + y) + ' ' + std::to_string(x + 2 * y) + '\n';
            corners += ' ' + std::to_string(i);
        }
        // The face stands ahead of the vertices, so it can be cut only once they are read and its
        // corners have places.
        writeText("element face 1\nproperty list uchar int vertex_indices\nelement vertex " + std::to_string(count) +
                      "\nproperty double x\nproperty double y\nproperty double z\n",
                  std::to_string(count) + corners + '\n' + vertices);
        ASSERT_EQ(read(), 0);
        // An outline of n corners gives n - 2 triangles, even where some are flat because a corner
        // lies on a straight side.
        ASSERT_EQ(m_Mesh.fn, count - 2);
        double area = 0;
        bool isFound = true;
        for (int i = 0; i < m_Mesh.fn; ++i) {
            const Triangle cut = shapes::cornersOf(m_Mesh, m_Mesh.face[i]);
            isFound = isFound && cut == Triangle{0, i + 1, i + 2};
            const auto at = [&](int corner) { return m_Mesh.vert[cut[corner]].P(); };
            const double flat = vcg::cross(at(1) - at(0), at(2) - at(0))[2] / 2;
            // The sum alone would not show a wrong cut: a fan over the arrow from its first corner
            // gives 16 - 8 = 8 as well. So no part may be negative, while zero is allowed for
            // corners on a straight side.
            EXPECT_GE(flat, 0) << "turned over";
            area += flat;
        }
        EXPECT_EQ(area, test.area);
        EXPECT_TRUE(!isFan || isFound);
    };
    for (const Case& test : cases)
        for (std::size_t first = 0; first < test.outline.size(); ++first) {
            SCOPED_TRACE(test.name + std::string(" from corner ") + std::to_string(first));
            // The two outlines with five corners can be fanned from any of them; the L has six and
            // is held to a fan only from its first.
            check(test, first, test.isFan && (first == 0 || test.outline.size() == 5));
        }
}

TEST_F(Ply, ReadsSeveralElementsOfOneNameAsOne)
{
    const std::string vertices = "element vertex 2\nproperty int x\nproperty int y\nproperty int z\n";
    const std::string faces = "element face 2\nproperty list uchar int vertex_indices\n"
                              "property uchar red\nproperty uchar green\nproperty uchar blue\n";
    // The quad names vertices 2 and 3 before the second block brings them, so indices can be
    // checked only at the end. Faces with two corners or none give no triangle, and the colours
    // must not slip because of them: both halves of the quad get 9, 8, 7 and the last triangle 6,
    // 5, 4.
    writeText(vertices + faces + vertices + faces,
              "0 0 0\n1 0 0\n4 0 1 2 3 9 8 7\n2 0 1 0 0 0\n1 1 0\n0 1 0\n0 0 0 0\n3 3 2 1 6 5 4\n");
    m_Mesh.enable(CMeshO::FaceColor);
    ASSERT_EQ(read(), 0);
    EXPECT_THAT(shapes::points(m_Mesh), ElementsAre(Point(0, 0, 0), Point(1, 0, 0), Point(1, 1, 0), Point(0, 1, 0)));
    EXPECT_THAT(shapes::triangles(m_Mesh), ElementsAre(Triangle{0, 1, 2}, Triangle{0, 2, 3}, Triangle{3, 2, 1}));
    EXPECT_EQ(m_Mesh.faceColor(1), (vcg::Color4b{9, 8, 7, 255}));
    EXPECT_EQ(m_Mesh.faceColor(2), (vcg::Color4b{6, 5, 4, 255}));
}

TEST_F(Ply, ListsTheElementsOfAHeaderWithoutData)
{
    // Elements stay apart here even when they share a name, and names keep their case. The colour
    // list alone sets 0x800 in the mask.
    writeText(
        "element vertex 10\nelement vertex 5\nelement face 8\nproperty list uchar uchar color\nelement Vertex 3\n", "");
    const PlyHeader header = readPlyHeader(m_Path.c_str());
    EXPECT_EQ(header.error, 0);
    EXPECT_EQ(header.mask, 0x800);
    std::vector<std::pair<std::string, std::uint64_t>> elements;
    for (const PlyElement& element : header.elements)
        elements.push_back({element.name, element.count});
    EXPECT_THAT(elements, ElementsAre(std::pair("vertex", 10), std::pair("vertex", 5), std::pair("face", 8),
                                      std::pair("Vertex", 3)));
}

long peakMegabytes()
{
    // Linux counts ru_maxrss in KiB. It is the highest value since the start of the process and
    // does not fall, so only the difference between two calls tells anything.
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss / 1024;
}

TEST_F(Ply, AnswersBrokenFilesWithACode)
{
    const long peakBefore = peakMegabytes();
    const std::string coordinates = "property float x\nproperty float y\nproperty float z\n";
    // The length of the list has a signed type here, so that the cases can write a negative one.
    const std::string triangle =
        "element vertex 3\n" + coordinates + "element face 1\nproperty list int int vertex_indices\n";
    const std::string points = "0 0 0\n1 0 0\n0 1 0\n";
    // As the cases show, 2 is for a header that cannot be used, 3 for data that ends too early, 4
    // for a missing property, 5 for an index outside the vertices, 6 for an unusable value and 7
    // for too many vertices.
    const struct
    {
        const char* what;
        int code;
        std::string header, data;
    } cases[] = {
        {"sound", 0, triangle, points + "3 0 1 2"},
        {"free text", 0, "Created by a scanner\n" + triangle, points + "3 0 1 2"},
        {"no format", 2, "format ascii 2.0\n" + triangle, points + "3 0 1 2"},
        {"unknown type", 2, "element vertex 3\nproperty half x\n", points},
        {"endless header", 2, "comment " + std::string(2 << 20, 'x') + "\n", ""},
        {"too many vertices", 7, "element vertex 4000000000\n" + coordinates, points},
        {"far too many vertices", 7, "element vertex 99999999999999999999999\n" + coordinates, points},
        {"vertices without data", 3, "element vertex 2000000000\n" + coordinates, ""},
        {"many entries of nothing", 0, "element none 2000000000\n" + triangle, points + "3 0 1 2\n"},
        {"cut off between lines", 3, triangle, "0 0 0\n1 0 0\n\n\n\n\n\n\n\n\n\n\n\n\n\n\n\n"},
        {"cut off within a line", 3, triangle, points + "3 0 1"},
        {"negative list length", 6, triangle, points + "-1 0 1 2\n"},
        {"too large a list length", 3, triangle, points + "2147483647 0 1 2\n"},
        {"no z", 4, "element vertex 3\nproperty float x\nproperty float y\n", points},
        {"no corners", 4, "element vertex 3\n" + coordinates + "element face 1\nproperty int vertex_indices\n",
         points + "3"},
        {"index too high", 5, triangle, points + "3 0 1 3\n"},
        {"negative index", 5, triangle, points + "3 0 1 -1\n"},
        {"index with a fraction", 6, triangle, points + "3 0 1 1.5\n"},
        {"not a number", 6, triangle, "0 0 0\n1 nan 0\n0 1 0\n3 0 1 2\n"},
        {"infinite", 6, triangle, "0 0 0\n1 inf 0\n0 1 0\n3 0 1 2\n"},
        {"beyond all numbers", 6, triangle, "0 0 0\n1 1e999 0\n0 1 0\n3 0 1 2\n"},
        {"a word", 6, triangle, "0 0 0\n1 zero 0\n0 1 0\n3 0 1 2\n"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        writeText(c.header, c.data);
        EXPECT_EQ(read(), c.code);
        // The mesh still holds the result of an earlier case when a read starts, so a failure has
        // to clear it.
        EXPECT_EQ(m_Mesh.vn, c.code ? 0 : 3);
        EXPECT_EQ(m_Mesh.vert.size(), c.code ? 0u : 3u);
        EXPECT_EQ(m_Mesh.fn, c.code ? 0 : 1);
    }

    // As the libraries of different times and makers write it.
    for (const std::string unseen : {"nan", "-nan(ind)", "1.#QNAN", "-1.#IND00", "1.#INF"}) {
        // The unseen vertex is flagged as deleted but keeps its place at 0, so the indices 1 to 3
        // of the face still hold. At a corner of a face, such a value gives 6, as in the cases
        // above.
        writeText("element vertex 4\n" + coordinates + "element face 1\nproperty list uchar int vertex_indices\n",
                  unseen + " 0 " + unseen + "\n0 0 0\n1 0 0\n0 1 0\n3 1 2 3\n");
        EXPECT_EQ(read(), 0) << unseen << ": no face uses what was not seen";
        EXPECT_EQ(m_Mesh.vn, 3);
        EXPECT_TRUE(m_Mesh.vert.size() == 4 && m_Mesh.vert[0].isDeleted());
    }

    // The 36 zero bytes are three vertices of three floats with 4 bytes each.
    const std::string binary =
        "ply\nformat binary_little_endian 1.0\n" + triangle + "end_header\n" + std::string(36, 0);
    // In little endian, four ff bytes are -1 and ff ff ff 7f is 2147483647. The first is no length
    // at all; the second promises far more than the 12 bytes that follow.
    for (const auto& [length, code] : {std::pair("\xff\xff\xff\xff", 6), std::pair("\xff\xff\xff\x7f", 3)}) {
        write(binary + length + std::string(12, 0));
        EXPECT_EQ(read(), code);
    }

    const std::string box = boxFile<float>("binary_little_endian", "\n", false, false);
    // Cuts the file at every byte behind the header line, which is 11 characters long. The faces
    // come last, so what is missing always belongs to an element that the mesh needs.
    for (std::size_t size = box.find("end_header\n") + 11; size < box.size(); ++size) {
        write(box.substr(0, size));
        ASSERT_EQ(read(), 3) << size;
    }
    // A count in a header or list must not be believed before its data is there: filling memory
    // for two billion vertices would break this limit.
    EXPECT_LT(peakMegabytes() - peakBefore, 100);

    write("solid of another kind\n");
    EXPECT_EQ(read(), 2);
    EXPECT_EQ(readPlyHeader(m_Path.c_str()).error, 2);
    EXPECT_EQ(readPlyHeader((m_Path + "x").c_str()).error, 1);
    // A directory can be opened on Linux but gives no bytes, and has to answer like a file that is
    // not there.
    EXPECT_EQ(readPly(m_Mesh, (m_Folder / ".").c_str(), m_Mask, {}), 1);
    EXPECT_STREQ(plyErrorText(1), "Can't open file");
    // Numbers beyond the known codes, among them the -1 of a stopped read, get a general text.
    EXPECT_STREQ(plyErrorText(8), "Unknown error");
    EXPECT_STREQ(plyErrorText(-1), "Unknown error");
}

/// Changes bytes, puts in words that mean something to a reader, or takes a part away.
void damage(std::string& file, std::mt19937& random)
{
    static const std::string Words[] = {"0",
                                        "-1",
                                        "255",
                                        "2147483647",
                                        "4294967296",
                                        "1e999",
                                        "nan",
                                        " ",
                                        "\n",
                                        "\r",
                                        "list int ",
                                        "double",
                                        "\xff\xff\xff",
                                        "element face 3\n",
                                        "property float red\n",
                                        "end_header\n"};
    const std::string& word = Words[random() % std::size(Words)];
    // Most changes of the header only make it unreadable.
    const std::size_t first = random() % 4 ? std::min(file.find("end_header"), file.size()) : 0;
    // In three of four cases the range starts at end_header, or at the end of the file if an
    // earlier change broke that word. The + 1 allows the very end, where replacing and inserting
    // append and erasing does nothing, and it keeps the modulo from being 0.
    const std::size_t place = first + random() % (file.size() - first + 1);
    switch (random() % 4) {
    case 0:
        file.replace(place, 1, 1, char(random()));
        break;
    case 1:
        file.replace(place, word.size(), word);
        break;
    case 2:
        file.insert(place, word);
        break;
    default:
        file.erase(place, random() % 20);
    }
}

/// Tells most under the address and undefined-behaviour sanitizers.
TEST_F(Ply, GivesASoundMeshOrNoneForAnyDamagedFile)
{
#ifdef __SANITIZE_THREAD__
    GTEST_SKIP() << "Small files are read by one thread";
#endif
    // Brings the normals, colours and texture coordinates that the six boxes added below lack.
    std::vector<std::string> files = {
        "ply\nformat ascii 1.0\nelement vertex 3\nproperty float x\nproperty float y\nproperty float z\n"
        "property float nx\nproperty float ny\nproperty float nz\nproperty int red\nproperty float green\n"
        "property uchar blue\nelement face 1\nproperty list uchar int vertex_indices\n"
        "property list uchar float texcoord\nproperty list uchar float color\nend_header\n"
        "0 0 0 0 0 1 1 .5 3\n1.5e1 0 0 0 0 1 1 .5 3\n0 1 0 0 0 1 1 .5 3\n3 0 1 2 6 0 0 1 0 0 1 3 1 0.5 0\n"};
    for (const char* format : {"ascii", "binary_little_endian", "binary_big_endian"}) {
        files.push_back(boxFile<float>(format, "\n", false, false));
        files.push_back(boxFile<double>(format, "\r\n", true, true));
    }
    // The file lives in memory, which spares the disk 100000 rounds of writing, and readPly can
    // still open it by a path.
    const int inMemory = memfd_create("damaged", 0);
    const std::string path = "/proc/self/fd/" + std::to_string(inMemory);
    m_Mesh.enable(CMeshO::FaceColor | CMeshO::WedgeCoords);
    // The fixed seed repeats the same damage in every run, so a failing i can be reached again.
    std::mt19937 random(1);
    std::set<int> codes;
    for (int i = 0; i < 100000; ++i) {
        std::string file = files[i % files.size()];
        for (int changes = 1 + random() % 3; changes > 0; --changes)
            damage(file, random);
        ASSERT_EQ(pwrite(inMemory, file.data(), file.size(), 0), ssize_t(file.size()));
        // Writing a shorter file over a longer one leaves the old end in place, so it is cut off
        // afterwards.
        ASSERT_EQ(ftruncate(inMemory, off_t(file.size())), 0);

        const int code = readPly(m_Mesh, path.c_str(), m_Mask, {});
        codes.insert(code);
        ASSERT_TRUE(code == 0 || (m_Mesh.vert.empty() && m_Mesh.face.empty())) << i;
        // The difference is zero only for finite places: for infinity and NaN it is NaN, which
        // equals nothing.
        for (const Point& point : shapes::points(m_Mesh))
            ASSERT_EQ(point - point, Point()) << i;
        for (const Triangle& corners : shapes::triangles(m_Mesh))
            ASSERT_THAT(corners, testing::Each(testing::Ge(0))) << i;
        // Working on whatever was accepted lets the sanitizers find a bad corner or index that the
        // checks above do not see.
        if (code == 0) {
            clean(m_Mesh);
            updateNormals(m_Mesh, Normals::All);
            updateAdjacency(m_Mesh, CMeshO::VertexFace | CMeshO::FaceFace);
        }
    }
    close(inMemory);
    // The codes 0 and 2 to 7 all have to turn up, which shows that the damage is varied enough to
    // reach each of them.
    EXPECT_THAT(codes, ElementsAre(0, 2, 3, 4, 5, 6, 7));
}

TEST_F(Ply, TellsItsProgressAndStops)
{
    ASSERT_TRUE(writePlyFile(shapes::sheet(1000), m_Path));
    std::vector<int> percentages;
    std::vector<std::string> texts;
    // The callback returns true to go on. A text is kept only when it differs from the last, so a
    // return to an earlier stage would show as a third entry.
    ASSERT_EQ(read([&](int percent, const char* text) {
                  percentages.push_back(percent);
                  if (texts.empty() || texts.back() != text)
                      texts.push_back(text);
                  return true;
              }),
              0);
    EXPECT_EQ(m_Mesh.fn, 2 * 999 * 999);
    EXPECT_GT(percentages.size(), 5u);
    EXPECT_EQ(percentages.front(), 0);
    EXPECT_EQ(percentages.back(), 100);
    EXPECT_TRUE(std::is_sorted(percentages.begin(), percentages.end()));
    EXPECT_THAT(texts, ElementsAre("Reading vertices", "Reading faces"));

    // The limits stop the read at different stages: 0 at the first call, 100 only at the final
    // one. Even then the answer is -1 and the mesh is empty.
    for (const int last : {0, 30, 60, 100}) {
        EXPECT_EQ(read([&](int percent, const char*) { return percent < last; }), -1) << last;
        EXPECT_TRUE(m_Mesh.vert.empty() && m_Mesh.face.empty() && m_Mesh.vn == 0 && m_Mesh.fn == 0);
    }
    // An exception from the callback has to reach the caller unchanged, with the mesh cleared on
    // the way.
    EXPECT_THROW(read([](int percent, const char*) { return percent < 60 ? true : throw 7; }), int);
    EXPECT_TRUE(m_Mesh.vert.empty() && m_Mesh.face.empty());

    // Cuts the file down while it is being read, which must end like any file that is too short.
    // With a mapped file, touching pages behind the new end would raise a signal instead. The file
    // is ruined afterwards, so this comes last.
    const auto shrinkFile = [&](int percent, const char*) {
        if (percent > 30)
            std::filesystem::resize_file(m_Path, 1000);
        return true;
    };
    EXPECT_EQ(read(shrinkFile), 3);
}

TEST_F(Ply, WritesTheLiveElements)
{
    const CMeshO triangle = shapes::mesh({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {{0, 1, 2}});
    ASSERT_TRUE(writePlyFile(triangle, m_Path));
    const std::string header = "ply\nformat binary_little_endian 1.0\ncomment VCGLIB generated\nelement vertex 3\n"
                               "property float x\nproperty float y\nproperty float z\n"
                               "property uchar red\nproperty uchar green\nproperty uchar blue\nproperty uchar alpha\n"
                               "element face 1\nproperty list uchar int vertex_indices\nend_header\n";
    Data data("binary_little_endian");
    for (const Point& p : shapes::points(triangle)) {
        data.add<float>(p[0]).add<float>(p[1]).add<float>(p[2]);
        // Writes four ff bytes, 255 for each part of the colour that a vertex has by default.
        data.add<std::int32_t>(-1);
    }
    data.add<std::uint8_t>(3).add<std::int32_t>(0).add<std::int32_t>(1).add<std::int32_t>(2);
    EXPECT_EQ(content(m_Path), header + data.text());

    CMeshO box = shapes::mesh(shapes::BoxPoints, shapes::boxTriangles());
    ASSERT_TRUE(writePlyFile(box, m_Path));
    // The header takes 276 bytes, a vertex 12 + 4 = 16 and a face 1 + 12 = 13: 276 + 8 * 16 + 12 *
    // 13 = 560.
    EXPECT_EQ(std::filesystem::file_size(m_Path), 560u);
    box.enable(CMeshO::FaceColor);
    box.faceColor(11) = {1, 2, 3, 4};
    ASSERT_TRUE(writePlyFile(box, m_Path));
    // Face colours add four header lines with 81 bytes together and 4 bytes a face: 560 + 81 + 48
    // = 689.
    EXPECT_EQ(std::filesystem::file_size(m_Path), 689u);

    // No face uses the new vertex, yet it is written: 9 less the deleted one make the 8 read back.
    // Only flags are set here while vn and fn stay, so the writer has to go by the flags.
    box.addVertices(1);
    box.vert[0].setFlags(scene::VertexFlag::Deleted); // the others move up
    for (int i = 0; i < 12; ++i) {
        const Triangle corners = shapes::cornersOf(box, box.face[i]);
        // Faces at the deleted vertex go with it, as their corner would have no index to be
        // written.
        if (std::count(corners.begin(), corners.end(), 0))
            box.face[i].setFlags(scene::FaceFlag::Deleted);
    }
    ASSERT_TRUE(writePlyFile(box, m_Path));
    m_Mesh.enable(CMeshO::FaceColor);
    ASSERT_EQ(read(), 0);
    EXPECT_EQ(m_Mask, 0x104);
    EXPECT_EQ(m_Mesh.vn, 8);
    EXPECT_EQ(m_Mesh.vert[0].P(), shapes::BoxPoints[1]);
    // The first face left was {4, 5, 6}; each index drops by one for the missing vertex 0.
    EXPECT_EQ(shapes::cornersOf(m_Mesh, m_Mesh.face[0]), (Triangle{3, 4, 5}));
}

TEST_F(Ply, WritesAsPreciselyAsThePlaceOfTheMeshNeeds)
{
    const auto writeAt = [this](double place) {
        std::vector<Point> points;
        for (const Point& point : shapes::BoxPoints)
            points.push_back(point * 0.3 + Point(place, 12 * place, 0));
        EXPECT_TRUE(writePlyFile(shapes::mesh(points, shapes::boxTriangles()), m_Path));
        return points;
    };
    writeAt(5);
    EXPECT_THAT(content(m_Path), testing::HasSubstr("property float x\nproperty float y\nproperty float z\n"));
    // Here y is near 12 * 456789 = 5481468, where neighbouring floats are 0.5 apart and steps of
    // 0.3 would be lost. So the writer has to change to double, and the points must come back
    // exactly.
    const std::vector<Point> points = writeAt(456789);
    ASSERT_EQ(read(), 0);
    EXPECT_EQ(shapes::points(m_Mesh), points);
}

TEST_F(Ply, StopsWritingWithTheFirstFailure)
{
    const CMeshO sheet = shapes::sheet(600);
    // The callback accepts as many calls as good says and refuses the next. The count proves that
    // nothing is written after the refusal, and it needs a sheet large enough for at least six
    // calls.
    for (int good = 0; good < 6; ++good) {
        int calls = 0;
        EXPECT_FALSE(writePly(sheet, [&](const char*, std::size_t) { return ++calls <= good; }));
        EXPECT_EQ(calls, good + 1);
    }
}

} // namespace
} // namespace zeb::mesh
