#pragma once

#include <atomic>
#include <cassert>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

namespace vcg {

template <class T>
struct Point3
{
    T v[3] = {0, 0, 0};

    Point3() = default;
    Point3(T x, T y, T z)
        : v{x, y, z}
    {
    }
    template <class U>
    explicit Point3(const Point3<U>& other)
        : v{T(other[0]), T(other[1]), T(other[2])}
    {
    }

    T& operator[](int i) { return v[i]; }
    T operator[](int i) const { return v[i]; }

    bool operator==(const Point3& o) const { return v[0] == o.v[0] && v[1] == o.v[1] && v[2] == o.v[2]; }
    bool operator!=(const Point3& o) const { return !(*this == o); }
    /// By z, then y, then x.
    bool operator<(const Point3& o) const
    {
        if (v[2] != o.v[2])
            return v[2] < o.v[2];
        if (v[1] != o.v[1])
            return v[1] < o.v[1];
        return v[0] < o.v[0];
    }

    friend Point3 operator+(const Point3& a, const Point3& b) { return {a[0] + b[0], a[1] + b[1], a[2] + b[2]}; }
    friend Point3 operator-(const Point3& a, const Point3& b) { return {a[0] - b[0], a[1] - b[1], a[2] - b[2]}; }
    friend Point3 operator-(const Point3& a) { return {-a[0], -a[1], -a[2]}; }
    friend Point3 operator*(const Point3& a, T factor) { return {a[0] * factor, a[1] * factor, a[2] * factor}; }
    friend Point3 operator*(T factor, const Point3& a) { return a * factor; }
    friend Point3 operator/(const Point3& a, T divisor) { return {a[0] / divisor, a[1] / divisor, a[2] / divisor}; }
    Point3& operator+=(const Point3& o) { return *this = *this + o; }
    Point3& operator-=(const Point3& o) { return *this = *this - o; }
};

template <class T>
T dot(const Point3<T>& a, const Point3<T>& b)
{
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

template <class T>
Point3<T> cross(const Point3<T>& a, const Point3<T>& b)
{
    return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
}

template <class T>
T length(const Point3<T>& a)
{
    return std::sqrt(dot(a, a));
}

/// The vector with length 1, or as it is when it has no length.
template <class T>
Point3<T> normalized(const Point3<T>& a)
{
    const T l = length(a);
    return l > 0 ? a / l : a;
}

/// A line through two points; `second` is no direction.
template <class T>
struct Line3
{
    Point3<T> origin, second;
};

template <class T>
struct Triangle3
{
    Point3<T> p[3];
};

/// Empty while min > max on some axis.
template <class T>
struct Box3
{
    Point3<T> min{1, 1, 1}, max{-1, -1, -1};

    bool isEmpty() const { return min[0] > max[0] || min[1] > max[1] || min[2] > max[2]; }

    void add(const Point3<T>& p)
    {
        if (isEmpty()) {
            min = max = p;
            return;
        }
        for (int i = 0; i < 3; ++i) {
            if (p[i] < min[i])
                min[i] = p[i];
            if (p[i] > max[i])
                max[i] = p[i];
        }
    }

    Point3<T> center() const { return (min + max) / T(2); }
};

/// m[row][column]; points are columns.
template <class T>
struct Matrix44
{
    T m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    Matrix44() = default;

    static Matrix44 translation(const Point3<T>& by)
    {
        Matrix44 result;
        for (int row = 0; row < 3; ++row)
            result.m[row][3] = by[row];
        return result;
    }

    static Matrix44 scaling(T factor)
    {
        Matrix44 result;
        for (int i = 0; i < 3; ++i)
            result.m[i][i] = factor;
        return result;
    }

    /// From the order that OpenGL uses: column after column.
    static Matrix44 fromColumns(const T* sixteen)
    {
        Matrix44 result;
        for (int i = 0; i < 16; ++i)
            result.m[i % 4][i / 4] = sixteen[i];
        return result;
    }

    void toColumns(T* sixteen) const
    {
        for (int i = 0; i < 16; ++i)
            sixteen[i] = m[i % 4][i / 4];
    }

    /// The point that the matrix moves p to; divided by the fourth coordinate unless that is 0.
    Point3<T> operator*(const Point3<T>& p) const
    {
        const Point3<T> moved(row(0, p), row(1, p), row(2, p));
        const T w = row(3, p);
        return w == 0 ? moved : moved / w;
    }

private:
    T row(int i, const Point3<T>& p) const { return m[i][0] * p[0] + m[i][1] * p[1] + m[i][2] * p[2] + m[i][3]; }
};

struct Color4b
{
    std::uint8_t r = 255, g = 255, b = 255, a = 255;

    bool operator==(const Color4b& o) const { return r == o.r && g == o.g && b == o.b && a == o.a; }
    bool operator!=(const Color4b& o) const { return !(*this == o); }
};

struct GLW
{
    enum DrawMode : int { DrawNone, DrawBox, DrawPoints, DrawWire, DrawHidden, DrawFlat, DrawSmooth, DrawFlatWire };
    enum ColorMode : int { ColorNone = 0, ColorPerFace = 2, ColorPerVertex = 3 };
    enum TextureMode : int { TextureNone = 0, TexturePerWedge = 2, TexturePerWedgeMulti = 3 };
};

namespace tri::io {

/// What a mesh file offers.
class Mask
{
public:
    enum {
        IOM_VERTCOLOR = 0x0004,
        IOM_VERTNORMAL = 0x0010,
        IOM_FACECOLOR = 0x0100,
        IOM_WEDGECOLOR = 0x0800,
        IOM_WEDGECOORD = 0x1000
    };
};

} // namespace tri::io
} // namespace vcg

namespace zeb::mesh {
struct Internals;
}

namespace zeb::scene {

class SceneVCGModel;
class CFaceO;
class CMeshO;
template <class E>
class ElementArray;

/// One corner or edge of a face. Without a face: there is none, or a walk has ended.
struct Corner
{
    CFaceO* face = nullptr;
    int index = 0;
};

/// The bits of CVertexO::flags(). Project files store them.
struct VertexFlag
{
    enum : std::uint32_t { Deleted = 0x1, Visited = 0x20, Border = 0x100 };
};

/// The bits of CFaceO::flags(). Project files store them. Edge e is a border edge: BorderEdge0 << e.
struct FaceFlag
{
    enum : std::uint32_t { Deleted = 0x1, OverlaySelected = 0x20, BorderEdge0 = 0x40, Selected = 0x40000 };
};

/// Bits that several threads may change at once: every call is atomic and leaves other bits alone.
/// They tell nothing about other data, so no call orders memory.
class FlagWord
{
public:
    std::uint32_t flags() const { return m_Flags.load(std::memory_order_relaxed); }
    void setFlags(std::uint32_t bits) { m_Flags.fetch_or(bits, std::memory_order_relaxed); }
    void clearFlags(std::uint32_t bits) { m_Flags.fetch_and(~bits, std::memory_order_relaxed); }
    /// True when the bit was clear before.
    bool testAndSet(std::uint32_t bit) { return !(m_Flags.fetch_or(bit, std::memory_order_relaxed) & bit); }
    void assignFlags(std::uint32_t word) { m_Flags.store(word, std::memory_order_relaxed); }
    /// Code that sets the bit also lowers the mesh's `vn` or `fn`.
    bool isDeleted() const { return flags() & 0x1; }

protected:
    FlagWord() = default;

private:
    std::atomic<std::uint32_t> m_Flags{0};
};

class CVertexO : public FlagWord
{
public:
    vcg::Point3<double>& P() { return m_Position; }
    vcg::Point3<double>& N() { return m_Normal; }
    vcg::Color4b& C() { return m_Color; }
    const vcg::Point3<double>& P() const { return m_Position; }
    const vcg::Point3<double>& N() const { return m_Normal; }
    const vcg::Color4b& C() const { return m_Color; }

    /// Starts the walk round the faces that use this vertex:
    /// for (Corner c = v.firstCorner(); c.face; c = c.face->nextCorner(c.index))
    Corner firstCorner() const
    {
        return {reinterpret_cast<CFaceO*>(m_FirstCorner & ~std::uintptr_t(3)), int(m_FirstCorner & 3)};
    }

private:
    friend class ElementArray<CVertexO>;
    friend struct zeb::mesh::Internals;
    CVertexO() = default;

    vcg::Color4b m_Color;
    vcg::Point3<double> m_Position, m_Normal;
    std::uintptr_t m_FirstCorner = 0; // address of the face, with the corner in the two low bits

public:
    SceneVCGModel* owner = nullptr;
};

class CFaceO : public FlagWord
{
public:
    CVertexO*& V(int corner) { return m_Vertices[corner]; }
    CVertexO* V(int corner) const { return m_Vertices[corner]; }
    vcg::Point3<double>& N() { return m_Normal; }
    const vcg::Point3<double>& N() const { return m_Normal; }

    /// The next face around V(corner).
    Corner nextCorner(int corner) const { return follow(m_NextCorners[corner]); }
    /// The face across an edge, which runs from V(edge) to V((edge + 1) % 3); at a border this face itself.
    Corner neighbour(int edge) const { return follow(m_Neighbours[edge]); }

private:
    friend class ElementArray<CFaceO>;
    friend struct zeb::mesh::Internals;
    CFaceO() = default;

    // A link counts from the face that holds it: distance in faces * 4 + corner + 1, or 0 for none.
    // So it needs no mesh to be followed, and stays right when the whole array moves.
    Corner follow(std::int32_t link) const
    {
        if (link == 0)
            return {};
        return {const_cast<CFaceO*>(this) + (link >> 2), (link & 3) - 1};
    }

    std::int32_t m_NextCorners[3] = {0, 0, 0};
    std::int32_t m_Neighbours[3] = {0, 0, 0};
    CVertexO* m_Vertices[3] = {nullptr, nullptr, nullptr};
    vcg::Point3<double> m_Normal;
};

/// Elements side by side in memory, in the order of their index. Only their mesh changes their number.
template <class E>
class ElementArray
{
public:
    ElementArray(const ElementArray&) = delete;
    ElementArray& operator=(const ElementArray&) = delete;

    std::size_t size() const { return m_Size; }
    bool empty() const { return m_Size == 0; }
    E* begin() { return m_Begin; }
    E* end() { return m_Begin + m_Size; }
    const E* begin() const { return m_Begin; }
    const E* end() const { return m_Begin + m_Size; }
    E& operator[](std::size_t i) { return m_Begin[i]; }
    const E& operator[](std::size_t i) const { return m_Begin[i]; }

    bool contains(const E* e) const { return e >= begin() && e < end(); }
    /// -1 for a pointer that is not from here.
    std::int64_t indexOf(const E* e) const { return contains(e) ? e - m_Begin : -1; }

private:
    friend class CMeshO;
    friend struct zeb::mesh::Internals;

    ElementArray() = default;
    ~ElementArray();
    void swap(ElementArray& other) noexcept;
    void setCapacity(std::size_t capacity);
    void clear();
    void growTo(std::size_t size);
    void makeRoom(std::size_t more, std::size_t limit);
    void keepOnly(const std::uint32_t* numbers, std::size_t count);

    E* m_Begin = nullptr;
    std::size_t m_Size = 0;
    std::size_t m_Capacity = 0;
};

struct WedgeCoord
{
    double u = 0.5, v = 0.5;
    short index = -1;
};

/// A triangle mesh: vertices, faces, and optional data of the faces that can be switched on and off.
///
/// Elements are known by their address, which changes only when the mesh grows, is compacted, read or
/// destroyed. A deleted element keeps its place until then.
class CMeshO
{
public:
    using VertexArray = ElementArray<CVertexO>;
    using FaceArray = ElementArray<CFaceO>;
    enum Component { FaceColor = 1, FaceMark = 2, WedgeCoords = 4, VertexFace = 8, FaceFace = 16 };

    CMeshO();
    /// All elements keep their addresses.
    CMeshO(CMeshO&&) noexcept;
    CMeshO& operator=(CMeshO&&) noexcept;
    ~CMeshO();

    VertexArray vert;
    FaceArray face;
    int vn = 0, fn = 0; // live vertices, live faces
    vcg::Box3<double> bbox;
    vcg::Matrix44<double> transform; // applied only where the mesh is drawn
    std::vector<std::string> textures, normalMaps;
    int selectedFaces = 0;

    /// Drops the content; all new elements live.
    void resize(int vertices, int faces);
    /// Returns the first new one. References of faces to vertices stay right.
    CVertexO* addVertices(int n);
    CFaceO* addFaces(int n);

    /// Sets of Component.
    void enable(int components);
    void disable(int components);
    bool isEnabled(int components) const { return (m_Components & components) == components; }

    vcg::Color4b& faceColor(std::size_t face) { return m_FaceColors[checked(face, FaceColor)]; }
    int& faceMark(std::size_t face) { return m_FaceMarks[checked(face, FaceMark)]; }
    WedgeCoord& wedgeCoord(std::size_t face, int corner)
    {
        return m_WedgeCoords[checked(face, WedgeCoords)].at[corner];
    }
    const vcg::Color4b& faceColor(std::size_t face) const { return m_FaceColors[checked(face, FaceColor)]; }

private:
    friend struct zeb::mesh::Internals;

    struct Wedges
    {
        WedgeCoord at[3];
    };

    std::size_t checked(std::size_t face, [[maybe_unused]] int component) const
    {
        assert(isEnabled(component) && face < this->face.size());
        return face;
    }
    void swap(CMeshO& other) noexcept;

    int m_Components = 0;
    ElementArray<vcg::Color4b> m_FaceColors;
    ElementArray<int> m_FaceMarks;
    ElementArray<Wedges> m_WedgeCoords;
};

} // namespace zeb::scene
