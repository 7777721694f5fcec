/*
 * Turns the scene's two paths, one of points and one of triangles, into an XML block and back.
 * Both kinds go through the same template, which writes its own element or collects the start tags
 * it knows. Restoring has two phases: the whole block is first parsed into elements outside the
 * scene, and only when that has succeeded are the paths in the scene replaced. To tell what a
 * block lacks, the present scene is written as a block too and the places in both are compared as
 * text.
 */
#include "module_trajectory/io/pathblock.h"

#include "kernel/log/warn.h"
#include "module_scene/io/place.h"
#include "module_scene/tree/losses.h"
#include "module_scene/tree/scenelocker.h"
#include "module_trajectory/elements/scenetrianglepath.h"
#include "module_trajectory/results/steptypes.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

using namespace zeb::scene::trajectory;
using namespace zeb::scene;
using zeb::log::warn;

namespace zeb::trajectory {

namespace {

/// The part of the block for one kind of path.
template <class Path, class Station>
class Half
{
public:
    explicit Half(const char* tag)
        : m_Tag(tag)
    {
    }

    /// Whether there was a station to write.
    bool write(QXmlStreamWriter& writer, const Scene& scene) const
    {
        // A path without a parent counts as none, since the block refers to the parent by name and
        // could not be restored without it.
        const ElementHandle path = scene.getFirstSceneElementByType(Path::TypeName);
        const ElementHandle parent = path ? path->getParentSceneElement() : nullptr;
        if (!parent)
            return false;
        writer.writeStartElement(m_Tag);
        writer.writeAttribute("parentname", parent->getName());
        path->saveTo(&writer, nullptr, false);
        // The order in which the scene gives the stations is the order in which they are later
        // added to the restored path.
        const SceneElement::List stations = scene.getSceneElementsOfType(Station::TypeName);
        for (const ElementHandle& station : stations) {
            writer.writeStartElement(m_StationTag);
            station->saveTo(&writer, nullptr, false);
            writer.writeEndElement();
        }
        writer.writeEndElement();
        // A path without stations is written all the same, but does not count: when the other half
        // has none either, writePathBlock drops the whole text.
        return !stations.empty();
    }

    /// False for a start tag that is neither of its two. Each of them makes a new current element.
    bool readTag(const QXmlStreamReader& reader, const Scene& scene, ElementHandle& current)
    {
        if (reader.name() == m_Tag) {
            m_ParentName = reader.attributes().value("parentname").toString();
            // The new path stays outside the scene until replacePath, so that damage found further
            // on changes nothing.
            m_Path = new Path(Path::TypeName);
            // Older blocks do not hold them.
            if constexpr (std::is_same_v<Path, SceneTrianglePath>)
                if (const auto present = Path::find(scene))
                    m_Path->takeSettingsFrom(*present);
            // Start tags that neither half knows are loaded into this element, until the next path
            // or station takes its place.
            current = m_Path.get();
        } else if (reader.name() == m_StationTag) {
            current = m_Stations.emplace_back(new Station(Station::TypeName));
        } else {
            return false;
        }
        return true;
    }

    // Puts the collected path in place of the scene's. When the block has no stations of this
    // kind, the old path is only removed. Otherwise the parent is checked before anything is
    // removed, so that the old path survives when the new one has nowhere to go.
    void replacePath(Scene& scene) const
    {
        const ElementHandle old = scene.getFirstSceneElementByType(Path::TypeName);
        // Stations without a path tag before or after them leave the parent null as well, so they
        // end in the warning and m_Path is not null where it is used below.
        const ElementHandle parent = m_Path ? scene.getSceneElement(m_ParentName) : nullptr;
        // Neither the old path nor anything below it can be the parent, because they leave the
        // scene before the new path is added.
        const bool hasParent = parent && !(old && (parent == old || old->hasAsChild(parent, true)));
        if (!m_Stations.empty() && !hasParent)
            return warn(QObject::tr("The path was not restored, because its parent '%1' is no longer in the scene")
                            .arg(m_ParentName));
        if (old)
            scene.removeElement(old.get());
        if (m_Stations.empty())
            return;
        // All at once, since the scene tells its panels of every element that comes alone.
        for (const ElementHandle& station : m_Stations)
            m_Path->addChild(station.get(), true);
        parent->addChild(m_Path.get(), true);
        scene.addElement(m_Path.get());
    }

private:
    const QString m_Tag;
    const QString m_StationTag = Station::TypeName.toLower();
    QString m_ParentName;
    zeb::util::ZPointer<Path> m_Path;
    SceneElement::List m_Stations;
};

// Copies the block token by token and changes only the attributes that refer to an element by
// name. If Part is now called Part2, a parentname of Part becomes Part2, while another attribute
// with the value Part stays.
QByteArray withNewNames(const QByteArray& block, const zeb::history::NewNames& names)
{
    QByteArray renamed;
    QXmlStreamReader reader(block);
    QXmlStreamWriter writer(&renamed);
    while (!reader.atEnd()) {
        reader.readNext();
        // The unchanged block goes back, so that the caller's own reader meets the same error and
        // reports the damage.
        if (reader.hasError())
            return block;
        // Start tags are rebuilt below, because writeCurrentToken would copy their attributes as
        // they are.
        if (!reader.isStartElement()) {
            writer.writeCurrentToken(reader);
            continue;
        }
        writer.writeStartElement(reader.name().toString());
        for (const QXmlStreamAttribute& attribute : reader.attributes()) {
            const QString value = attribute.value().toString();
            const bool isName =
                attribute.name() == QLatin1String("parentname") || attribute.name() == QLatin1String("referencename");
            writer.writeAttribute(attribute.name().toString(), isName ? names.value(value, value) : value);
        }
    }
    return renamed;
}

/// Of all stations with that tag.
QSet<QString> readPlaces(const QByteArray& block, const QString& stationTag)
{
    // Being a set, it counts stations at the same place once and ignores their order.
    QSet<QString> places;
    bool isInStation = false;
    QXmlStreamReader reader(block);
    while (!reader.atEnd()) {
        reader.readNext();
        // The flag follows the station's start and end tag, so that a transform of the path itself
        // is not taken for a station's.
        if (reader.name() == stationTag)
            isInStation = reader.isStartElement();
        else if (isInStation && reader.isStartElement() && reader.name() == QLatin1String("transform"))
            places.insert(reader.readElementText(QXmlStreamReader::IncludeChildElements));
    }
    return places;
}

struct Halves
{
    Half<ScenePath, ScenePathPoint> simple{"simple"};
    Half<SceneTrianglePath, SceneTriangle> advanced{"advanced"};
};

} // namespace

QByteArray writePathBlock(Scene& scene)
{
    // Held over both halves, so that they describe the same state of the scene.
    const SceneLocker lock(&scene, SceneLocker::LOCK_SCENE);
    QByteArray block;
    QXmlStreamWriter writer(&block);
    writer.setAutoFormatting(true);
    writer.writeStartDocument();
    writer.writeStartElement("trajectorypath");
    const Halves halves;
    const bool hasPoints = halves.simple.write(writer, scene);
    const bool hasTriangles = halves.advanced.write(writer, scene);
    writer.writeEndDocument();
    return hasPoints || hasTriangles ? block : QByteArray();
}

void restorePathBlock(const QByteArray& block, Scene& scene, const zeb::history::NewNames& names)
{
    const SceneLocker lock(&scene, SceneLocker::LOCK_SCENE);
    Halves halves;
    ElementHandle current;
    // Loading can be given up through this flag or by throwing PlaceRefused; both count as damage.
    std::atomic<bool> isRefused{false};
    // Names are exchanged in the text before it is parsed, so that the elements' own loading sees
    // the new ones too.
    QXmlStreamReader reader(names.isEmpty() ? block : withNewNames(block, names));
    try {
        while (!reader.atEnd() && !isRefused) {
            if (reader.readNext() != QXmlStreamReader::StartElement)
                continue;
            // A tag is offered to one half, then the other; what neither takes belongs to the
            // element begun last. Before there is one, as at the root tag, it is passed over.
            if (!halves.simple.readTag(reader, scene, current) && !halves.advanced.readTag(reader, scene, current) &&
                current)
                current->loadFrom(&reader, nullptr, &scene, isRefused);
        }
    } catch (const PlaceRefused&) {
        isRefused = true;
    }
    // Up to here the scene is unchanged, and a block read only in part must not get any further.
    if (reader.hasError() || isRefused)
        return warn(QObject::tr("The trajectory path of the savepoint is damaged"));
    halves.simple.replacePath(scene);
    halves.advanced.replacePath(scene);
}

QStringList describeStationsBeside(const QByteArray& block, Scene& scene)
{
    const QByteArray present = writePathBlock(scene);
    const auto describe = [&](const QString& type, const QString& one, const QString& many) {
        // With places A, B and C in the scene and only B in the block, two are beside it. A
        // station that was moved since the block was written counts too, as its new place is not
        // in there.
        const QSet<QString> beside = readPlaces(present, type.toLower()) - readPlaces(block, type.toLower());
        return describeCount(beside.size(), one, many);
    };
    return {describe(ScenePathPoint::TypeName, QObject::tr("one path point"), QObject::tr("%1 path points")),
            describe(SceneTriangle::TypeName, QObject::tr("one path triangle"), QObject::tr("%1 path triangles"))};
}

} // namespace zeb::trajectory
