/*
 * Reads the element "allcollisiongroups" back into new groups for the models that can be found.
 * ModelFinder turns names into models, and GroupXml reads one model's element in two stages: it
 * first gathers colors and steps by their time, then appends the steps in order of time and links
 * each group to its predecessors in the step before. Entries that do not fit are reported and
 * skipped. The helpers do not report errors of the stream themselves: their loops just end, and
 * readCollisionGroups checks once at the end and then drops everything.
 */
#include "kernel/log/warn.h"
#include "module_collision/io/xmlcollisiontools.h"

#include <QXmlStreamReader>

using zeb::log::logError;
using zeb::log::warn;
using zeb::scene::CMeshO;
using zeb::scene::SceneElement;
using zeb::scene::SceneVCGModel;

namespace zeb::collision {

namespace {

/// Text that is no number counts as 0.
class Attributes
{
public:
    // Keeps a copy, because callers still ask for attributes after the reader has moved on:
    // readSteps compares "count" only when the children have been read.
    explicit Attributes(const QXmlStreamReader& reader)
        : m_All(reader.attributes())
    {
    }

    QString text(const char* name) const { return value(name).toString(); }
    // Only a number equal to 1 is true; the text "true" is no number and so gives false.
    bool flag(const char* name) const { return value(name).toInt() == 1; }
    unsigned count(const char* name) const { return value(name).toUInt(); }
    long integer(const char* name) const { return value(name).toLong(); }
    double real(const char* name) const { return finite(value(name).toDouble()); }
    // Parsed as a float, so a number beyond that range, such as 1e39, ends up as 0.
    double single(const char* name) const { return finite(value(name).toFloat()); }

private:
    QStringRef value(const char* name) const { return m_All.value(QLatin1String(name)); }
    // Keeps infinities and NaN, which the text may spell out, away from the normals and distances.
    static double finite(double number) { return std::isfinite(number) ? number : 0; }

    const QXmlStreamAttributes m_All;
};

bool isAt(const QXmlStreamReader& reader, const char* name)
{
    return reader.isStartElement() && reader.name() == QLatin1String(name);
}

/// Calls the function at the start of each child; what it leaves unread there is skipped.
template <class Read>
void forEachChild(QXmlStreamReader& reader, const Read& read)
{
    // Returns false at the parent's end or on an error, so afterwards the reader stands at the
    // parent's end unless the stream is broken.
    while (reader.readNextStartElement()) {
        read();
        // Still at a start means that the function read nothing, so the whole child is skipped.
        // The function must therefore either leave the reader where it was or read up to the
        // child's end, as readElementText and a nested forEachChild do. Stopping at an inner start
        // would skip only that inner element.
        if (reader.isStartElement())
            reader.skipCurrentElement();
    }
}

template <class Read>
void forEachChild(QXmlStreamReader& reader, const char* name, const Read& read)
{
    // A child with another name is left unread, and so is skipped with all it contains.
    forEachChild(reader, [&] {
        if (isAt(reader, name))
            read(Attributes(reader));
    });
}

/// Calls the function with each element of the mesh that a child names, and with that child's attributes.
template <class Array, class Take>
void forEachIndex(QXmlStreamReader& reader, const char* name, const Array& all, const Take& take)
{
    forEachChild(reader, name, [&](const Attributes& attributes) {
        const long index = attributes.integer("idx");
        // The cast lets one comparison catch both ends: -1 becomes the largest std::size_t and
        // fails like any index that is too high. What is passed on is a pointer into the mesh's
        // own array, so it holds only as long as that array stays in place.
        if (std::size_t(index) < all.size())
            take(&all[index], attributes);
        else
            logError(QString("Index %1 exceeds size of %2").arg(index).arg(all.size()));
    });
}

template <class Set, class Array>
Set readSet(QXmlStreamReader& reader, const char* name, const Array& all)
{
    // The items are gathered in the set's own kind of sequence and turned into the set in one go,
    // rather than inserted one by one.
    typename Set::sequence_type items;
    forEachIndex(reader, name, all, [&items](const auto* item, const Attributes&) { items.push_back(item); });
    return toSet<Set>(std::move(items));
}

DistanceField readDistances(QXmlStreamReader& reader, const CMeshO& mesh)
{
    DistanceField::sequence_type distances;
    forEachIndex(reader, "vertex", mesh.vert, [&distances](const auto* vertex, const Attributes& attributes) {
        distances.emplace_back(vertex, attributes.real("distance"));
    });
    return toSet<DistanceField>(std::move(distances));
}

// Looks up the faces of the first group in the second, and stops at the first hit.
bool shareFace(const CollisionGroup& a, const CollisionGroup& b)
{
    return std::any_of(a.getFaces().begin(), a.getFaces().end(),
                       [&b](const auto* face) { return b.isCollisionGroupMember(face); });
}

} // namespace

const SceneVCGModel* ModelFinder::find(const QString& name)
{
    // A new name is entered with a null pointer at once. If the search fails, that null stays, and
    // later calls return it without searching or logging again.
    const auto [known, isNew] = m_Known.try_emplace(name);
    if (!isNew)
        return known->second;
    // A name that was not changed stands for itself. Without a root the handle is empty, which is
    // reported like a name that is not in the tree.
    const ElementHandle element =
        mp_Root ? mp_Root->findChildWithName(m_NewNames.value(name, name), true) : ElementHandle();
    // The map keeps a plain pointer and not the handle, so the elements must outlive the finder's
    // use.
    known->second = dynamic_cast<const SceneVCGModel*>(element.get());
    if (!known->second)
        logError(QString(element ? "Element with name %1 is not a SceneVCGModel"
                                 : "Element with name %1 is not part of tree")
                     .arg(name));
    return known->second;
}

/// Reads one element "collisiongroups".
class GroupXml
{
public:
    // Keeps references only: reader, finder and model must outlive this object. The reader must
    // stand at the start of "collisiongroups".
    GroupXml(QXmlStreamReader& reader, ModelFinder& models, const SceneVCGModel& model)
        : m_Reader(reader)
        , m_Models(models)
        , m_Model(model)
    {
    }

    // The children may come in any order in the file, since they are only gathered at first. The
    // groups get their steps, and then the colors, when all children have been read.
    CollisionGroupsPtr read()
    {
        const CollisionGroupsPtr groups = new CollisionGroups(&m_Model);
        // The counter must have room to go on.
        groups->setGroupNameCounter(std::min(Attributes(m_Reader).integer("groupnamecounter"), LONG_MAX / 2));
        forEachChild(m_Reader, [&] {
            if (isAt(m_Reader, "overlaycolors")) {
                // The attribute has to be taken before the colors are read, while the reader still
                // stands at the start that carries it.
                groups->setUseOverlayColor(Attributes(m_Reader).flag("enabled"));
                readOverlayColors();
            } else if (isAt(m_Reader, "collisions")) {
                readSteps();
            }
        });
        appendSteps(*groups);
        for (const auto& [t, color] : m_OverlayColors)
            groups->setOverlayColorTimeT(t, color);
        return groups;
    }

private:
    // The pointers in the references belong to groups that the list of the same step owns, so both
    // must be kept together until link has run.
    struct Step
    {
        GroupList groups;
        /// A group, and the ID of one of its predecessors.
        std::vector<std::pair<CollisionGroup*, long>> references;
    };

    // Leaves either colors for times below the count, or none at all.
    void readOverlayColors()
    {
        const unsigned count = Attributes(m_Reader).count("count");
        m_OverlayColors.clear();
        // The first color for a time wins. The color's text moves the reader on, but "t" comes
        // from the copied attributes, so it does not matter which argument is evaluated first.
        forEachChild(m_Reader, "color", [this](const Attributes& attributes) {
            m_OverlayColors.emplace(attributes.count("t"), QColor(readText()));
        });
        // Repeated times count once: a count of 3 with the times 0, 1 and 1 gives 2 colors, and
        // then all are dropped.
        if (count != m_OverlayColors.size()) {
            warn(QString("There must be %1 overlay colors defined, but I read only %2")
                     .arg(count)
                     .arg(m_OverlayColors.size()));
            m_OverlayColors.clear();
            return;
        }
        // The number can be right although the times are not. A count of 3 with the times 0, 1 and
        // 7 passes the test above; here time 2 is reported, and the color for 7 is erased below.
        for (unsigned t = 0; t < count; ++t)
            if (!m_OverlayColors.count(t))
                warn(QString("Overlaycolor for time %1 is not found - inserting default").arg(t));
        m_OverlayColors.erase(m_OverlayColors.lower_bound(count), m_OverlayColors.end());
    }

    void readSteps()
    {
        const unsigned count = Attributes(m_Reader).count("count");
        m_Steps.clear();
        forEachChild(m_Reader, "collision", [this](const Attributes& attributes) {
            Step step;
            forEachChild(m_Reader, "collisiongroup", [&](const Attributes& ofGroup) { readGroup(ofGroup, step); });
            if (step.groups.size() != attributes.count("count"))
                warn(QString("There must be %1 collisions in group for time %2 , but I read only %3")
                         .arg(attributes.count("count"))
                         .arg(attributes.count("t"))
                         .arg(step.groups.size()));
            // The first step for a time is kept; a later one for the same time is dropped together
            // with its references.
            m_Steps.emplace(attributes.count("t"), std::move(step));
        });
        // Unlike with the colors, a wrong count does not discard what was read.
        if (count != m_Steps.size())
            warn(QString("There must be %1 groups defined, but I read only %2").arg(count).arg(m_Steps.size()));
    }

    void readGroup(const Attributes& attributes, Step& step)
    {
        const QString name = attributes.text("referencename");
        // For an unknown name the finder has given its own message, so only a group of another
        // model is reported here. Returning without reading lets forEachChild skip the group.
        if (const SceneVCGModel* const model = m_Models.find(name); model != &m_Model) {
            if (model)
                logError(QString("A collisiongroup of %1 stands among those of %2").arg(name, m_Model.getName()));
            return;
        }
        // The step owns the group before its parts are read, so that the references can point to
        // the group's final place.
        CollisionGroup& group = *step.groups.append(
            std::make_unique<CollisionGroup>(attributes.count("id"), attributes.flag("faceadjacencyenabled")));
        group.setName(attributes.text("name"));
        group.setColor(QColor(attributes.text("color")));
        group.setRightAligned(attributes.flag("rightaligned"));
        forEachChild(m_Reader, [&] { readPartOf(group, step); });
    }

    // Sets the group's members directly. A child that no branch takes is left unread and gets
    // skipped by the caller.
    void readPartOf(CollisionGroup& group, Step& step)
    {
        const CMeshO& mesh = meshOf(m_Model);
        if (isAt(m_Reader, "comment")) {
            group.m_Comment = readText();
        } else if (isAt(m_Reader, "normal")) {
            const Attributes normal(m_Reader);
            group.m_NormalInverted = normal.flag("inverted");
            group.m_Normal =
                zeb::math::Vector4(normal.single("x"), normal.single("y"), normal.single("z"), normal.single("h"));
        } else if (isAt(m_Reader, "precurors")) {
            forEachChild(m_Reader, "collisiongroup", [&](const Attributes& predecessor) {
                // Only the ID can be noted yet, as the step before may stand later in the file.
                step.references.emplace_back(&group, predecessor.integer("ref"));
            });
        } else if (isAt(m_Reader, "faces")) {
            group.m_Faces = readSet<FaceSet>(m_Reader, "face", mesh.face);
        } else if (isAt(m_Reader, "vertexadjacency")) {
            group.m_AdjacentVertices = readSet<VertexSet>(m_Reader, "vertex", mesh.vert);
        } else if (isAt(m_Reader, "distancefield")) {
            group.m_Distances = readDistances(m_Reader, mesh);
        }
    }

    // The text of nested elements is left out instead of being an error. Afterwards the reader
    // stands at the element's end, as forEachChild expects.
    QString readText() { return m_Reader.readElementText(QXmlStreamReader::SkipChildElements); }

    void appendSteps(CollisionGroups& groups)
    {
        const GroupList none;
        // Runs over the number of steps read, not up to the highest time, so one huge time in the
        // file cannot cause endless empty steps. With steps for 0, 1 and 3, time 2 gets an empty
        // step and 3 is not appended.
        for (unsigned t = 0; t < m_Steps.size(); ++t) {
            Step step;
            if (const auto found = m_Steps.find(t); found != m_Steps.end())
                step = std::move(found->second);
            else
                warn(QString("Collisions for time %1 are not found - inserting none").arg(t));
            // The step before has already been appended, so its groups are looked up where they
            // now live. The first step has nothing before it, and each reference in it is reported
            // as not loaded.
            link(step, t > 0 ? *groups.getCollisionGroupTimeT(t - 1) : none);
            groups.addCollisionGroupsAndIncTimeT(std::move(step.groups));
        }
    }

    /// The halves of a region that has split have one ID, so among such groups a shared face decides.
    static void link(const Step& step, const GroupList& before)
    {
        std::map<long, std::vector<CollisionGroup*>> byID;
        for (CollisionGroup* group : before)
            byID[group->getID()].push_back(group);
        for (const auto& [group, id] : step.references) {
            // An unknown ID gives an empty list here, which leads to the error below without the
            // warning about duplicates.
            const std::vector<CollisionGroup*>& candidates = byID[id];
            bool isFound = false;
            // A single candidate is taken without comparing faces. Among several, each one that
            // shares a face is linked: if two groups with ID 7 have the faces 1, 2 and 3, 4, a
            // group with the faces 2, 3 gets both as predecessors. This needs the faces of both
            // steps, so it must not run before they are read.
            for (CollisionGroup* candidate : candidates)
                if (candidates.size() == 1 || shareFace(*group, *candidate)) {
                    group->addGroupReference(candidate);
                    isFound = true;
                }
            if (!isFound && !candidates.empty())
                warn(QString("Dupplicate CollisionGroup-ID %1").arg(id));
            if (!isFound)
                logError(QString("Precursor-CollisionGroup with ID %1 is not loaded!").arg(id));
        }
    }

    QXmlStreamReader& m_Reader;
    ModelFinder& m_Models;
    const SceneVCGModel& m_Model;
    std::map<unsigned, QColor> m_OverlayColors;
    std::map<unsigned, Step> m_Steps;
};

std::optional<CollisionGroupsMap> XMLCollisionTools::readCollisionGroups(QXmlStreamReader* reader, ModelFinder& models)
{
    // The reader must stand at the element's start; otherwise nothing is read and the reader does
    // not move.
    if (!isAt(*reader, "allcollisiongroups")) {
        warn("Current position is not an allcollisiongroups.");
        return std::nullopt;
    }
    CollisionGroupsMap all;
    forEachChild(*reader, "collisiongroups", [&](const Attributes& attributes) {
        const SceneVCGModel* const model = models.find(attributes.text("referencename"));
        // A second element for the same model is still read to its end, which keeps the reader in
        // step, but the groups read first stay. Two names can lead to one model when one of them
        // is its former name.
        if (model && !all.emplace(model, GroupXml(*reader, models, *model).read()).second)
            logError("Collision groups overwrites existing item!");
    });
    // The loops end on a stream error just as they do at an element's end, so without this test a
    // cut-off document would pass for a complete one.
    if (reader->hasError()) {
        logError("If you read this, there must be an error!");
        return std::nullopt;
    }
    return all;
}

} // namespace zeb::collision
