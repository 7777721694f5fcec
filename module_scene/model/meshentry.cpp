/*
 * Writes a triangle mesh as packed records and builds it again from them. Because the counts stand
 * before the records, write() first numbers the remaining vertices and picks the faces that can be
 * written. For reading, readCounts() has to run first: it checks the size and leaves the device at
 * the first vertex, where read() goes on. RecordWriter and RecordReader gather the records in
 * blocks, so that the device is not called for every number. Vertex colours go to a device of
 * their own, in the order of the written vertices.
 */
#include "module_scene/model/meshentry.h"

#include "kernel/exception.h"
#include "kernel/log/warn.h"
#include "mesh/operations.h"
#include "mesh/parallel.h"

#include <QIODevice>
#include <QtEndian>

#include <algorithm>
#include <cmath>
#include <cstring>

using vcg::Point3;
using zeb::log::warn;

namespace zeb::scene {

namespace {

// Two counts of 4 bytes each.
constexpr qint64 HeaderSize = 8;
// Position and normal with three doubles each, then the flags: 24 + 24 + 4.
constexpr qint64 VertexSize = 52;
// Three vertex numbers, the normal and the flags: 12 + 24 + 4. This and VertexSize have to match
// what write() puts and read() takes.
constexpr qint64 FaceSize = 40;
constexpr qint64 ColorSize = 4;
// Becomes the largest quint32. It marks deleted vertices in numberVertices(), and hasAllVertices()
// keeps faces that would need it out of the file.
constexpr quint32 NoIndex = -1;

[[noreturn]] void fail(const char* message, zeb::log::Place place = zeb::log::Place())
{
    throw zeb::Exception(message, place);
}

/// Hands records to the device in large blocks.
class RecordWriter
{
public:
    // The room beyond the block takes one more record: a buffer one byte short of BlockSize is not
    // flushed, and a vertex, the largest record, still fits.
    explicit RecordWriter(QIODevice& device)
        : m_Device(device)
        , m_Buffer(BlockSize + VertexSize)
    {
    }

    void put(quint32 value) { append(qToLittleEndian(value)); }
    void put(const Point3<double>& point)
    {
        for (const double value : point.v)
            append(qToLittleEndian(value));
    }
    // Single bytes, so there is no byte order to convert.
    void put(const vcg::Color4b& color) { append(color); }

    /// To be called between records.
    void flushIfFull()
    {
        if (m_Size >= BlockSize)
            flush();
    }
    void flush()
    {
        if (m_Device.write(m_Buffer.data(), m_Size) != m_Size)
            fail("The mesh could not be written completely.");
        m_Size = 0;
    }

private:
    static constexpr int BlockSize = 1 << 20;

    template <class T>
    void append(const T& value)
    {
        // Does not check for room. That rests on flushIfFull() being called after each record.
        std::memcpy(m_Buffer.data() + m_Size, &value, sizeof value);
        m_Size += sizeof value;
    }

    QIODevice& m_Device;
    std::vector<char> m_Buffer;
    qint64 m_Size = 0;
};

/// Takes records from the device in large blocks.
class RecordReader
{
public:
    explicit RecordReader(QIODevice& device)
        : m_Device(device)
    {
    }

    /// visit(i, record) for each of them.
    template <class Visit>
    void forEach(quint32 count, qint64 recordSize, const Visit& visit)
    {
        // For vertices a full block is 32768 * 52 = 1703936 bytes.
        constexpr quint32 BlockCount = 1 << 15;
        QByteArray block;
        for (quint32 begin = 0; begin < count; begin += BlockCount) {
            // Asked once for each block. A stop leaves by exception, with the mesh filled only in
            // part.
            zeb::mesh::parallel::throwIfStopped();
            const quint32 records = std::min(BlockCount, count - begin);
            block = m_Device.read(records * recordSize);
            if (block.size() != records * recordSize)
                fail("The mesh could not be read completely.");
            for (quint32 i = 0; i < records; ++i) {
                // Set anew for each record, so a visit need not take all of it.
                m_Next = block.constData() + i * recordSize;
                visit(begin + i);
            }
        }
    }

    quint32 takeNumber() { return take<quint32>(); }
    Point3<double> takePoint()
    {
        Point3<double> point;
        for (double& value : point.v)
            value = take<double>();
        return point;
    }
    vcg::Color4b takeColor()
    {
        vcg::Color4b color;
        // m_Next stays where it is: a colour is a whole record, and forEach() sets the pointer for
        // the next one.
        std::memcpy(&color, m_Next, ColorSize);
        return color;
    }

private:
    template <class T>
    T take()
    {
        const T value = qFromLittleEndian<T>(m_Next);
        m_Next += sizeof(T);
        return value;
    }

    QIODevice& m_Device;
    const char* m_Next = nullptr;
};

/// The place of every vertex among those that are not deleted.
std::vector<quint32> numberVertices(const CMeshO& mesh, quint32& count)
{
    // With vertex 1 of three deleted, the numbers are 0, NoIndex and 1, and the count is 2.
    std::vector<quint32> numbers(mesh.vert.size(), NoIndex);
    count = 0;
    for (std::size_t i = 0; i < numbers.size(); ++i)
        if (!mesh.vert[i].isDeleted())
            numbers[i] = count++;
    return numbers;
}

/// Whether the face can be written; tells the log why not.
bool hasAllVertices(const CMeshO& mesh, const CFaceO& face)
{
    for (int corner = 0; corner < 3; ++corner) {
        const CVertexO* const vertex = face.V(corner);
        // contains() has to be asked first, because a pointer that is not into this mesh must not
        // be followed to its flags.
        const char* const problem = !mesh.vert.contains(vertex) ? "not found"
                                    : vertex->isDeleted()       ? "is deleted"
                                                                : nullptr;
        if (problem) {
            warn(QString("vert %1 %2!").arg(corner).arg(problem));
            return false;
        }
    }
    return true;
}

} // namespace

void MeshEntry::write(const CMeshO& mesh, QIODevice& device, const std::atomic<bool>& abort)
{
    quint32 vertexCount = 0;
    const std::vector<quint32> numbers = numberVertices(mesh, vertexCount);
    std::vector<quint32> faces;
    // A deleted face whose vertices remain is written too, flags included; read() then takes it
    // off the face count.
    for (std::size_t i = 0; i < mesh.face.size(); ++i)
        if (hasAllVertices(mesh, mesh.face[i]))
            faces.push_back(i);

    RecordWriter writer(device);
    writer.put(vertexCount);
    writer.put(quint32(faces.size()));
    for (const CVertexO& vertex : mesh.vert) {
        // Returning without flush() drops what is still in the buffer, and blocks already written
        // stay in the device.
        if (abort)
            return;
        if (vertex.isDeleted())
            continue;
        writer.put(vertex.P());
        writer.put(vertex.N());
        writer.put(vertex.flags());
        writer.flushIfFull();
    }
    for (const quint32 index : faces) {
        if (abort)
            return;
        const CFaceO& face = mesh.face[index];
        // Translates from places in the mesh to places in the file: if vertex 1 was left out, a
        // corner at vertex 2 is written as 1.
        for (int corner = 0; corner < 3; ++corner)
            writer.put(numbers[mesh.vert.indexOf(face.V(corner))]);
        writer.put(face.N());
        writer.put(face.flags());
        writer.flushIfFull();
    }
    // Goes through the same list as the records above, so that the colours stand in the order of
    // the written faces.
    if (mesh.isEnabled(CMeshO::FaceColor))
        for (const quint32 index : faces) {
            writer.put(mesh.faceColor(index));
            writer.flushIfFull();
        }
    writer.flush();
}

MeshEntry::Counts MeshEntry::readCounts(QIODevice& device)
{
    const QByteArray header = device.read(HeaderSize);
    if (header.size() != HeaderSize)
        fail("The mesh has no header.");
    const Counts counts{qFromLittleEndian<quint32>(header.constData()),
                        qFromLittleEndian<quint32>(header.constData() + 4)};
    // The size is that of the whole device, so the entry has to fill it from the start. After the
    // records there may be nothing or at least one colour for each face: with 10 faces, 12 bytes
    // are refused and 40 are taken.
    const qint64 rest = device.size() - HeaderSize - VertexSize * counts.vertices - FaceSize * counts.faces;
    if (rest < 0 || (rest > 0 && rest < ColorSize * counts.faces))
        fail("The mesh is incomplete.");
    return counts;
}

void MeshEntry::read(Counts counts, QIODevice& device, CMeshO& mesh)
{
    // Makes all vertices before the faces are read, which point to them. The totals vn and fn are
    // lowered below for each deleted record.
    mesh.resize(counts.vertices, counts.faces);
    RecordReader reader(device);
    reader.forEach(counts.vertices, VertexSize, [&](quint32 i) {
        CVertexO& vertex = mesh.vert[i];
        vertex.P() = reader.takePoint();
        vertex.N() = reader.takePoint();
        vertex.assignFlags(reader.takeNumber());
        // A deleted vertex keeps its place, so that the numbers in the faces still fit, and its
        // position need not be finite.
        if (vertex.isDeleted())
            --mesh.vn;
        else if (!std::all_of(vertex.P().v, vertex.P().v + 3, [](double value) { return std::isfinite(value); }))
            fail("A vertex of the mesh has no finite position.");
    });
    reader.forEach(counts.faces, FaceSize, [&](quint32 i) {
        CFaceO& face = mesh.face[i];
        for (int corner = 0; corner < 3; ++corner) {
            const quint32 vertex = reader.takeNumber();
            // Valid numbers end at vertices - 1, so the count itself is refused as well.
            if (vertex >= counts.vertices)
                fail("A face of the mesh has a vertex that does not exist.");
            face.V(corner) = &mesh.vert[vertex];
        }
        face.N() = reader.takePoint();
        face.assignFlags(reader.takeNumber());
        mesh.fn -= face.isDeleted();
    });
    // Whatever follows the faces is taken as their colours, and only then does the mesh get that
    // component.
    if (!device.atEnd()) {
        mesh.enable(CMeshO::FaceColor);
        reader.forEach(counts.faces, ColorSize, [&](quint32 i) { mesh.faceColor(i) = reader.takeColor(); });
    }
    zeb::mesh::updateBox(mesh);
}

bool MeshEntry::hasVertexColors(const CMeshO& mesh)
{
    // A colour equal to a default-built one counts as none.
    return std::any_of(mesh.vert.begin(), mesh.vert.end(),
                       [](const CVertexO& vertex) { return !vertex.isDeleted() && vertex.C() != vcg::Color4b(); });
}

void MeshEntry::writeVertexColors(const CMeshO& mesh, QIODevice& device, const std::atomic<bool>& abort)
{
    RecordWriter writer(device);
    for (const CVertexO& vertex : mesh.vert) {
        if (abort)
            return;
        // Skipped just as in write(), so that the colours line up with the vertices written there.
        if (vertex.isDeleted())
            continue;
        writer.put(vertex.C());
        writer.flushIfFull();
    }
    writer.flush();
}

void MeshEntry::readVertexColors(QIODevice& device, CMeshO& mesh)
{
    // Compares with the vertices already in the mesh, so read() has to come before.
    if (device.size() != ColorSize * qint64(mesh.vert.size()))
        fail("The colours of the mesh are incomplete.");
    RecordReader reader(device);
    reader.forEach(quint32(mesh.vert.size()), ColorSize, [&](quint32 i) { mesh.vert[i].C() = reader.takeColor(); });
}

} // namespace zeb::scene
