/*
 * Writes a grid as a "grid" element and reads it back. Grid::save() puts the numbers, the shield
 * and the two lists of points into one "sphere" element. Grid::load() checks where the reader
 * stands and leaves the rest to a GridReader, which gathers the values in its members and builds
 * the Grid only at the end. A refused value clears m_IsUsable while reading goes on, and the
 * result is then null. ShieldAngles and Components serve both directions, so written and expected
 * names agree.
 */
#include "module_indentation/grid.h"

#include "kernel/exception.h"
#include "kernel/log/warn.h"
#include "module_scene/io/xmlvalues.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <cmath>

using zeb::log::logError;
using zeb::log::warn;

namespace zeb::indentation {

namespace {

// Another angle needs only a row here to be both saved and loaded. Changing a name makes
// readShield() skip that angle in existing files, where it then keeps its default.
constexpr std::pair<const char*, double Grid::ShieldInfo::*> ShieldAngles[] = {
    {"radianPolarStepping", &Grid::ShieldInfo::radianPolarStepping},
    {"radianAzimuthalStepping", &Grid::ShieldInfo::radianAzimuthalStepping},
    {"polarStart", &Grid::ShieldInfo::polarStart},
    {"polarEnd", &Grid::ShieldInfo::polarEnd},
    {"azimuthalStart", &Grid::ShieldInfo::azimuthalStart},
    {"azimuthalEnd", &Grid::ShieldInfo::azimuthalEnd},
    {"directionStepping", &Grid::ShieldInfo::directionStepping},
    {"directionSteppingStart", &Grid::ShieldInfo::directionSteppingStart},
    {"directionSteppingEnd", &Grid::ShieldInfo::directionSteppingEnd},
};
constexpr const char* Components[] = {"x", "y", "z", "h"};

QString toText(double number)
{
    return zeb::scene::xml::fromNumber(number);
}

void writeVector(QXmlStreamWriter& writer, const char* element, const Vector4& vector)
{
    // Attributes written straight afterwards still belong to this empty element.
    writer.writeEmptyElement(element);
    for (unsigned i = 0; i < 4; ++i)
        writer.writeAttribute(Components[i], toText(vector[i]));
}

void writePoints(QXmlStreamWriter& writer, const char* element, const Grid::Points& points)
{
    writer.writeStartElement(element);
    // Lets readPoints() notice when points are missing.
    writer.writeAttribute("count", QString::number(points.size()));
    for (const Vector4& point : points)
        writeVector(writer, "vector", point);
    writer.writeEndElement();
}

/// Reads each element to its end, also when something in it is refused, so that the document's owner can go on.
class GridReader
{
public:
    explicit GridReader(QXmlStreamReader& reader)
        : m_Reader(reader)
    {
    }

    std::shared_ptr<Grid> read()
    {
        // Missing or unreadable text gives 0, which isStorable() then judges like any written
        // type.
        const int type = m_Reader.attributes().value("type").toInt();
        // Reading goes on after this, to bring the reader to the end of the element.
        if (!Grid::isStorable(type))
            refuse("unknown grid type");
        bool hasSphere = false;
        while (m_Reader.readNextStartElement()) {
            if (m_Reader.name() == QLatin1String("sphere")) {
                readSphere();
                hasSphere = true;
            } else {
                m_Reader.skipCurrentElement();
            }
        }
        // Malformed XML makes readNextStartElement() return false, which ends the loops as a
        // closing tag would. Only here do the two cases part.
        if (m_Reader.hasError())
            refuse(QString("If you read this, there must be an error! (%1)").arg(m_Reader.errorString()));
        if (!hasSphere)
            refuse("Current position is not a fullsphere grid.");
        if (!m_IsUsable)
            return nullptr;
        // The Grid may throw here, which load() catches. Without a "symmetric" element the angles
        // decide: from -0.5 to 0.5 counts as symmetric, from 0.2 to 0.5 does not.
        return std::make_shared<Grid>(Grid::GridType(type), std::move(m_Positions), std::move(m_Rotations), m_Parallel,
                                      m_IsSymmetric.value_or(canBeSymmetric()), m_Info, m_PlaneName, m_Distance,
                                      m_CombinedRadius, m_Offset);
    }

private:
    /// Older versions have not noted how a refinement lists its self angles. Those of all other grids surround 0.
    bool canBeSymmetric() const { return m_Info.directionSteppingStart <= 0 && m_Info.directionSteppingEnd >= 0; }

    void refuse(const QString& reason)
    {
        // The first reason is enough.
        if (std::exchange(m_IsUsable, false))
            logError(reason);
    }

    double toNumber(const QStringRef& text)
    {
        // Text that is no number, or a missing attribute, gives 0 and is accepted; "inf", "nan" or
        // an overflow is refused.
        const double number = text.toDouble();
        if (!std::isfinite(number))
            refuse("a grid has numbers that are not finite");
        return number;
    }

    double readNumber()
    {
        const QString text = m_Reader.readElementText(QXmlStreamReader::SkipChildElements);
        // The QStringRef made from this address refers to the local string, which must outlive the
        // call.
        return toNumber(&text);
    }

    Vector4 readVector()
    {
        // Taken before skipCurrentElement(), which moves the reader on to the closing tag.
        const QXmlStreamAttributes attributes = m_Reader.attributes();
        Vector4 vector;
        for (unsigned i = 0; i < 4; ++i)
            vector[i] = toNumber(attributes.value(Components[i]));
        m_Reader.skipCurrentElement();
        return vector;
    }

    void readSphere()
    {
        while (m_Reader.readNextStartElement()) {
            // Refers to the reader's own text, so it must not be used once a branch has read
            // further.
            const QStringRef name = m_Reader.name();
            // The elements may come in any order, and a repeated one replaces the value before it.
            // Each branch must consume its element, or the loop would lose its level.
            if (name == QLatin1String("distance"))
                m_Distance = readNumber();
            else if (name == QLatin1String("combinedRadius"))
                m_CombinedRadius = readNumber();
            else if (name == QLatin1String("offset"))
                m_Offset = readNumber();
            else if (name == QLatin1String("parallel"))
                m_Parallel = m_Reader.readElementText(QXmlStreamReader::SkipChildElements).toInt();
            else if (name == QLatin1String("indentationPlaneName"))
                m_PlaneName = m_Reader.readElementText(QXmlStreamReader::SkipChildElements);
            else if (name == QLatin1String("shield"))
                readShield();
            else if (name == QLatin1String("symmetric"))
                m_IsSymmetric = readNumber() != 0;
            else if (name == QLatin1String("positions"))
                m_Positions = readPoints("positions");
            else if (name == QLatin1String("rotations"))
                m_Rotations = readPoints("rotations");
            else
                m_Reader.skipCurrentElement();
        }
    }

    void readShield()
    {
        while (m_Reader.readNextStartElement()) {
            const auto angle = std::find_if(std::begin(ShieldAngles), std::end(ShieldAngles), [&](const auto& known) {
                return m_Reader.name() == QLatin1String(known.first);
            });
            if (angle != std::end(ShieldAngles))
                m_Info.*angle->second = readNumber();
            else if (m_Reader.name() == QLatin1String("sphereDirection"))
                m_Info.sphereDirection = readVector();
            else
                m_Reader.skipCurrentElement();
        }
    }

    Grid::Points readPoints(const char* what)
    {
        // Used for the warning below only; the list grows with what is really found.
        const unsigned count = m_Reader.attributes().value("count").toUInt();
        Grid::Points points;
        while (m_Reader.readNextStartElement()) {
            const bool isPoint = m_Reader.name() == QLatin1String("vector");
            // Tested before adding: a list may hold exactly MostPoints, and the next vector makes
            // the grid unusable.
            if (isPoint && points.size() == Grid::MostPoints)
                refuse(QString("a grid has more than %1 %2").arg(Grid::MostPoints).arg(what));
            // After a refusal the remaining points are skipped, so a huge list takes no more
            // memory.
            if (isPoint && m_IsUsable)
                points.push_back(readVector());
            else
                m_Reader.skipCurrentElement();
        }
        // A wrong count alone does not refuse the grid: with a count of 5 and three vectors it is
        // loaded with three.
        if (m_IsUsable && points.size() != count)
            warn(QString("There must be %1 %2 but only found %3.").arg(count).arg(what).arg(points.size()));
        return points;
    }

    QXmlStreamReader& m_Reader;
    bool m_IsUsable = true;

    Grid::Points m_Positions;
    Grid::Points m_Rotations;
    Grid::ShieldInfo m_Info;
    QString m_PlaneName;
    double m_Distance = 0;
    double m_CombinedRadius = 0;
    double m_Offset = 0;
    int m_Parallel = 0;
    // Empty until a "symmetric" element is read, which tells a missing note from a false one.
    std::optional<bool> m_IsSymmetric;
};

} // namespace

void Grid::save(QXmlStreamWriter* writer) const
{
    writer->writeStartElement("grid");
    writer->writeAttribute("type", QString::number(m_Type));
    // The element is closed even so, to keep the document well formed. It holds just the type,
    // which read() refuses by the same test.
    if (!isStorable(m_Type)) {
        logError("Save of this grid type is not yet implemented!");
        writer->writeEndElement();
        return;
    }
    writer->writeStartElement("sphere");
    writer->writeTextElement("distance", toText(m_Distance));
    writer->writeTextElement("combinedRadius", toText(m_CombinedRadius));
    writer->writeTextElement("offset", toText(m_Offset));
    writer->writeTextElement("parallel", QString::number(m_Parallel));
    writer->writeTextElement("indentationPlaneName", getIndentationPlaneName());
    writer->writeStartElement("shield");
    for (const auto& [name, angle] : ShieldAngles)
        writer->writeTextElement(name, toText(m_Info.*angle));
    writeVector(*writer, "sphereDirection", m_Info.sphereDirection);
    writer->writeEndElement();
    // Noted only when false, since read() otherwise goes by the angles: a grid that is not
    // symmetric, with angles from -1 to 1, would come back as symmetric.
    if (!m_IsSymmetric)
        writer->writeTextElement("symmetric", "0");
    writePoints(*writer, "positions", m_Positions);
    writePoints(*writer, "rotations", m_Rotations);
    writer->writeEndElement();
    writer->writeEndElement();
}

std::shared_ptr<Grid> Grid::load(QXmlStreamReader* reader)
{
    // The reader is not moved in this case.
    if (!reader->isStartElement() || reader->name() != QLatin1String("grid")) {
        warn("Current position is not a grid.");
        return nullptr;
    }
    // The Grid is built after its element has been read, so the reader stands at the end of it
    // even when this throws.
    try {
        return GridReader(*reader).read();
    } catch (const zeb::Exception&) {
        // It has logged itself: too many self angles.
        return nullptr;
    }
}

} // namespace zeb::indentation
