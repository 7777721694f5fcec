/*
 * Writes the contacts of one model to a binary stream and reads them back. After a header come the
 * steps, each a count and its groups; a group ends in three counted blocks: faces, vertices with
 * distances, and predecessors. Faces and vertices are stored as indices into the mesh,
 * predecessors as numbers that run through the entire entry. The reader takes older versions by
 * passing over the fields they lack. An index that fits nothing costs just that item, while a
 * failing stream ends the reading and leaves the steps that were whole.
 */
#include "module_collision/io/modelentry.h"

#include "kernel/io/boundedreader.h"
#include "kernel/log/warn.h"

#include <QtEndian>

#include <unordered_map>

using zeb::scene::CFaceO;
using zeb::scene::CMeshO;
using zeb::scene::CVertexO;

using zeb::log::warn;

namespace zeb::collision {

namespace {

constexpr quint32 Magic = 0xff0e22e7;
/// Each version has what the one before has.
enum Version : qint32 { Unmarked = 0, WithInverted, WithAlignment, WithVisible, Sorted, WithDistances };

constexpr unsigned IndexBytes = sizeof(quint32);
// 4 bytes of index and 8 of distance, 12 in all, without padding between them.
constexpr unsigned DistanceBytes = IndexBytes + sizeof(double);

class EntryWriter
{
public:
    EntryWriter(QDataStream& stream, const CollisionGroups& groups)
        : m_Stream(stream)
        , m_Groups(groups)
    {
    }

    void write(bool visible)
    {
        // A difference is only reported; the writing goes on, since indices refer to the container
        // and not to the counter.
        if (m_Mesh.fn != int(m_Mesh.face.size()))
            warn(QString("Facecounter of mesh '%1' differs from size of the facecontainer")
                     .arg(m_Groups.getSceneElement()->getName()));
        m_Stream << Magic << qint32(WithDistances) << qint8(visible) << qint32(m_Groups.getCollisionTimes());
        // Not set back between steps. Two groups in step 0 get 0 and 1, three in step 1 get 2 to
        // 4, so a number names one group in the whole entry.
        qint32 number = 0;
        for (unsigned long t = 0; t < m_Groups.getCollisionTimes(); ++t) {
            const GroupList& step = *m_Groups.getCollisionGroupTimeT(t);
            m_Stream << qint32(step.size());
            Numbers numbers;
            for (const CollisionGroup* group : step) {
                writeGroup(*group, t, number);
                numbers.emplace(group, number++);
            }
            // The groups of this step become those in which the next one looks for its
            // predecessors. Anything older is dropped, as a predecessor has to be from the step
            // just before.
            m_NumbersBefore.swap(numbers);
        }
    }

private:
    using Numbers = std::unordered_map<const CollisionGroup*, qint32>;

    void writeGroup(const CollisionGroup& group, qint32 t, qint32 number)
    {
        // readRecord() has to read the fields in this very order.
        m_Stream << t << group.getName() << group.getCollisionComment() << group.getColor()
                 << qint32(group.isNormalInverted()) << qint32(group.isRightAligned()) << number;

        for (const CFaceO* face : group.getFaces())
            putIndex(face, m_Mesh.face, m_Mesh.fn, "Face");
        writeBlock(IndexBytes);

        for (const auto& [vertex, distance] : group.getDistanceField())
            if (putIndex(vertex, m_Mesh.vert, m_Mesh.vn, "Vertex"))
                put(distance);
        writeBlock(DistanceBytes);

        for (const CollisionGroup* predecessor : group.getPreCursors()) {
            if (const auto found = m_NumbersBefore.find(predecessor); found != m_NumbersBefore.end())
                put(found->second);
            else
                warn("CollisionGroup found which is not part of the CollisionGroups-Container!");
        }
        writeBlock(IndexBytes);
    }

    template <class Element>
    bool putIndex(const Element* element, const scene::ElementArray<Element>& all, int live, const char* kind)
    {
        const std::int64_t index = all.indexOf(element);
        if (index >= 0)
            put(quint32(index));
        else
            warn(QString("%1 index %2 of CollisionGroup is behind end %3/%4")
                     .arg(kind)
                     .arg(quint32(element - all.begin()))
                     .arg(all.size())
                     .arg(live));
        return index >= 0;
    }

    template <class Number>
    void put(Number number)
    {
        // Big-endian, as QDataStream writes its own numbers by default, so that an entry does not
        // depend on the machine. The reader turns the bytes back with qFromBigEndian().
        char bytes[sizeof number];
        qToBigEndian(number, bytes);
        m_Block.append(bytes, sizeof number);
    }

    /// The count of the items that were put, and these.
    void writeBlock(unsigned bytesEach)
    {
        // The count comes from the bytes gathered: 36 bytes of 12 each are 3 items, so elements
        // that were left out are not counted. Clearing the block afterwards makes room for the
        // next kind of item.
        m_Stream << qint32(m_Block.size() / bytesEach);
        m_Stream.writeRawData(m_Block.data(), int(m_Block.size()));
        m_Block.clear();
    }

    QDataStream& m_Stream;
    const CollisionGroups& m_Groups;
    // Initialised from m_Groups and therefore declared after it.
    const CMeshO& m_Mesh = meshOf(*m_Groups.getSceneElement());
    Numbers m_NumbersBefore;
    std::string m_Block;
};

class EntryReader
{
public:
    EntryReader(QDataStream& stream, const zeb::scene::SceneVCGModel& model)
        : m_Stream(stream)
        , m_Model(model)
    {
    }

    ModelEntry read()
    {
        const quint32 count = readHeader();
        // The count serves only as a limit and reserves no memory; the first failed read ends the
        // loop, however many steps were promised.
        while (m_Reader.isOk() && m_Entry.steps.size() < count)
            readStep();
        // May be false already because of an index without an element, which a sound stream must
        // not undo.
        m_Entry.isComplete &= m_Reader.isOk();
        // Waits until all groups are known, and is also done for an entry that broke off.
        linkPredecessors();
        m_Entry.needsSorting = m_Version < Sorted;
        return std::move(m_Entry);
    }

private:
    // The defaults are what groups of older versions get for fields that their entries lack.
    struct Record
    {
        quint32 time = 0;
        QString name, comment;
        QColor color;
        qint32 inverted = 0, rightAligned = 0, id = 0;
        Region region;
        std::vector<qint32> predecessors;
    };
    // The group belongs to the list of its step in m_Entry; this only points to it.
    struct KnownGroup
    {
        CollisionGroup* group;
        std::size_t time;
        std::vector<qint32> predecessors;
    };

    /// Returns the number of steps.
    quint32 readHeader()
    {
        // An unmarked entry starts with the number of steps itself; a marked one has Magic there,
        // and the number comes after the version and the visibility.
        quint32 count = m_Reader.read<quint32>();
        bool visible = true;
        if (count == Magic) {
            m_Reader >> m_Version;
            // A version above WithDistances is not refused but read as if it were that one.
            if (m_Version < Unmarked)
                m_Reader.fail();
            if (m_Version >= WithVisible)
                visible = m_Reader.read<qint8>() == 1;
            m_Reader >> count;
        }
        // Without a whole header the visibility stays unset, and loading then leaves that of the
        // model as it is.
        if (m_Reader.isOk())
            m_Entry.visible = visible;
        zeb::log::Logger::log(4000, "Version %u collision data (#%u timesteps, %s)", unsigned(m_Version), count,
                              qPrintable(m_Model.getName()));
        return count;
    }

    /// Keeps nothing of a step that is not whole.
    void readStep()
    {
        std::vector<Record> records;
        for (quint32 left = m_Reader.readCount(1); left > 0 && m_Reader.isOk(); --left)
            records.push_back(readRecord());
        // takeRecord() registers groups for good, so it may start only when the last record of the
        // step has been read.
        if (!m_Reader.isOk())
            return;
        m_Entry.steps.emplace_back();
        for (Record& record : records)
            takeRecord(record);
    }

    Record readRecord()
    {
        Record record;
        m_Reader >> record.time >> record.name >> record.comment >> record.color;
        if (m_Version >= WithInverted)
            m_Reader >> record.inverted;
        if (m_Version >= WithAlignment)
            m_Reader >> record.rightAligned;
        m_Reader >> record.id;
        record.region.faces = readFaces();
        if (m_Version >= WithDistances)
            record.region.distances = readDistances();
        readBlock(IndexBytes, [&](const char* item) { record.predecessors.push_back(qFromBigEndian<qint32>(item)); });
        return record;
    }

    FaceSet readFaces()
    {
        FaceSet::sequence_type faces;
        // Faces that the mesh does not have are left out. The rest are gathered in a plain
        // sequence and made into a set once, at the end.
        readBlock(IndexBytes, [&](const char* item) {
            if (const CFaceO* const face = lookUp(item, m_Mesh.face, "face"))
                faces.push_back(face);
        });
        faces.shrink_to_fit();
        return toSet<FaceSet>(std::move(faces));
    }

    DistanceField readDistances()
    {
        DistanceField::sequence_type distances;
        readBlock(DistanceBytes, [&](const char* item) {
            const double distance = qFromBigEndian<double>(item + IndexBytes);
            // Such a number makes the whole stream fail, and the step is dropped with it, whereas
            // an unknown vertex loses only its own distance.
            if (!std::isfinite(distance))
                m_Reader.fail();
            else if (const CVertexO* const vertex = lookUp(item, m_Mesh.vert, "vertex"))
                distances.emplace_back(vertex, distance);
        });
        distances.shrink_to_fit();
        return toSet<DistanceField>(std::move(distances));
    }

    /// A count and so many items.
    template <class TakeItem>
    void readBlock(unsigned bytesEach, const TakeItem& take)
    {
        // Limits the buffer, whatever count the stream claims: 150000 items are read as 65536,
        // 65536 and 18928, and with 12 bytes each the buffer never exceeds 786432 bytes.
        constexpr quint32 ItemsAtOnce = 1 << 16;
        for (quint32 left = m_Reader.readCount(bytesEach); left > 0 && m_Reader.isOk();) {
            const quint32 count = std::min(left, ItemsAtOnce);
            m_Block.resize(count * bytesEach);
            if (m_Stream.readRawData(m_Block.data(), int(m_Block.size())) != int(m_Block.size()))
                return m_Reader.fail();
            for (quint32 i = 0; i < count; ++i)
                take(m_Block.data() + i * bytesEach);
            left -= count;
        }
    }

    template <class Element>
    const Element* lookUp(const char* item, const scene::ElementArray<Element>& all, const char* kind)
    {
        const quint32 index = qFromBigEndian<quint32>(item);
        if (index < all.size())
            return &all[index];
        // Noted even when no more warnings are given, so the caller still learns that something is
        // missing.
        m_Entry.isComplete = false;
        if (mayWarn())
            warn(QString("Reading %1 index %2 is behind end %3!").arg(kind).arg(index).arg(all.size()));
        return nullptr;
    }

    /// The entry of another mesh has a fault in each of millions of numbers.
    bool mayWarn() { return m_WarningsLeft > 0 && m_WarningsLeft-- > 0; }

    void takeRecord(Record& record)
    {
        const std::size_t t = m_Entry.steps.size() - 1;
        // The place in the stream decides the step; the recorded time is only compared.
        if (record.time != t && mayWarn())
            warn(QString("Read collisiongroup has signature for time %1 but currently reading is done for time %2")
                     .arg(record.time)
                     .arg(t));
        // The first group with an ID keeps its place and step. Another with the same ID is merged
        // into it, and the predecessors of both are gathered for linkPredecessors().
        const auto [found, isNew] = m_Groups.try_emplace(record.id, KnownGroup{nullptr, t, {}});
        KnownGroup& known = found->second;
        known.predecessors.insert(known.predecessors.end(), record.predecessors.begin(), record.predecessors.end());
        if (isNew) {
            known.group = m_Entry.steps.back().append(makeGroup(record));
            return;
        }
        if (mayWarn())
            warn(QString("A collisiongroup with ID %1 already exists").arg(record.id));
        known.group->merge(makeGroup(record).get());
    }

    std::unique_ptr<CollisionGroup> makeGroup(Record& record)
    {
        // Moves the region out of the record, so each record can be made into a group only once.
        auto group = std::make_unique<CollisionGroup>(record.id, false, std::move(record.region));
        group->setName(record.name);
        group->setCollisionComment(record.comment);
        group->setColor(record.color);
        group->setNormalInverted(record.inverted == 1);
        group->setRightAligned(record.rightAligned == 1);

        // Keeps freeID above every ID and every numeric name. A group with ID 7 named "12" raises
        // it to at least 13, one named "Left" to at least 8.
        m_Entry.freeID = std::max(m_Entry.freeID, record.id + 1L);
        // The counter must have room to go on, and never gets as far as a name beyond that.
        bool isNumber = false;
        if (const long number = record.name.toLong(&isNumber); isNumber && number < LONG_MAX / 2)
            m_Entry.freeID = std::max(m_Entry.freeID, number + 1);
        return group;
    }

    void linkPredecessors()
    {
        for (const auto& [id, known] : m_Groups)
            for (const qint32 predecessor : known.predecessors) {
                const auto found = m_Groups.find(predecessor);
                // Only a group of the step just before is linked: one in step 3 may refer to step
                // 2, but not to step 1 or to its own. Other references are dropped.
                if (found != m_Groups.end() && found->second.time + 1 == known.time)
                    known.group->addGroupReference(found->second.group);
                else if (mayWarn())
                    warn("Non existend precursor found");
            }
    }

    QDataStream& m_Stream;
    zeb::io::BoundedReader m_Reader{m_Stream};
    const zeb::scene::SceneVCGModel& m_Model;
    const CMeshO& m_Mesh = meshOf(m_Model);
    qint32 m_Version = Unmarked;
    // Shared by all kinds of warnings of one entry.
    int m_WarningsLeft = 100;
    std::vector<char> m_Block;
    std::unordered_map<qint32, KnownGroup> m_Groups;
    ModelEntry m_Entry;
};

} // namespace

void writeModelEntry(QDataStream& stream, const CollisionGroups& groups, bool visible)
{
    // Held until all is written, so that the counts written ahead still match the steps and groups
    // that follow. Others may read meanwhile.
    const std::shared_lock lock(groups.getLock());
    EntryWriter(stream, groups).write(visible);
}

ModelEntry readModelEntry(QDataStream& stream, const zeb::scene::SceneVCGModel& model)
{
    // The result points to faces and vertices of the model's mesh, so it is valid only while these
    // stay where they are.
    return EntryReader(stream, model).read();
}

} // namespace zeb::collision
