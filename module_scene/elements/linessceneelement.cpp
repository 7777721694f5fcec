/*
 * Draws a line strip through a list of selected points and keeps its length up to date. An
 * observer attached to each point calls updateData() when the point reports a change, which sums
 * the length anew and fires an event. The points themselves are not copied, so drawGL() asks them
 * for their current places each time. Setters swap in the new value atomically and report only
 * real changes.
 */
#include "module_scene/elements/linessceneelement.h"

#include "kernel/log/warn.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/zobserver.h"
#include "module_scene/gl/glscopes.h"
#include "module_scene/gui/linessceneelementgui.h"
#include "module_scene/tree/sceneelementfactory.h"
#include "module_scene/tree/sceneevents.h"

#include <QCoreApplication>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

using zeb::log::warn;
using zeb::main::fire;

namespace zeb::scene {

/// A point whose element is gone gives no data and stays where it is.
class LinesSceneElement::PointObserver : public zeb::util::ZObserver
{
public:
    explicit PointObserver(LinesSceneElement* lines)
        : mp_Lines(lines)
    {
    }

    void update(void* data, void*) override
    {
        if (data)
            mp_Lines->updateData();
    }

private:
    // Not owned. The destructor of the lines detaches this observer from the points before both
    // go.
    LinesSceneElement* mp_Lines;
};

const QString LinesSceneElement::TypeName = "Lines";
const bool LinesSceneElement::m_Registered =
    SceneElementFactory::getInstance()->registerElement(TypeName, &LinesSceneElement::createElement);

LinesSceneElement::LinesSceneElement()
    : SceneElement(TypeName)
    , mp_PointObserver(new PointObserver(this))
{
    m_Focusable = false;
    m_Serializable = true;
    m_HasScalingFactor = true;
    m_HasCustomGUI = true;
}

LinesSceneElement::~LinesSceneElement()
{
    announceDeletion();
    // It only ever followed its points, so the undo steps need not go with it.
    m_Transformable = false;
    // A point may outlive the lines and would then notify an observer that is gone.
    for (const auto& point : getPoints())
        point->detachObserver(mp_PointObserver.get());
}

SceneElement* LinesSceneElement::createElement()
{
    return new LinesSceneElement;
}

QString LinesSceneElement::getCustomTitle()
{
    return QCoreApplication::translate("LinesSceneElement", "%1 [Lines]").arg(getName());
}

QWidget* LinesSceneElement::createCustomGUI()
{
    return (new zeb::gui::LinesSceneElementGUI(this))->getDockWidget();
}

void LinesSceneElement::setPoints(const PointList& points)
{
    // The old points are released before the new ones are attached. In the other order, a point in
    // both lists would lose its observer.
    for (const auto& point : m_Points.exchange(points))
        point->detachObserver(mp_PointObserver.get());
    for (const auto& point : points)
        point->attachObserver(mp_PointObserver.get());
    updateData();
}

void LinesSceneElement::updateData()
{
    const PointList points = getPoints();
    // The loop below needs two points, as std::next() must not step past the end of an empty list.
    // This path sets the length to 0 and fires no event.
    if (points.size() < 2) {
        m_Length = 0;
        warn(QString("Less than two points doesn't build a line! - %1").arg(points.size()));
        return;
    }
    double length = 0;
    // Both iterators advance together over neighbouring pairs. The points (0, 0, 0), (3, 4, 0) and
    // (3, 4, 2) give 5 + 2 = 7.
    for (auto from = points.begin(), to = std::next(from); to != points.end(); ++from, ++to)
        length += ((*to)->getTransformedPoint() - (*from)->getTransformedPoint()).length();
    m_Length = length;
    fire(zeb::events::LINESSCENEELEMENT_DATACHANGED, nullptr, this);
}

void LinesSceneElement::setColor(const QColor& color)
{
    if (!color.isValid())
        return warn("Invalid color");
    // exchange() returns the former colour, so setting the same one again marks no change and
    // fires nothing.
    if (m_Color.exchange(color) == color)
        return;
    setChanged(CHANGED_PROPERTY);
    fire(zeb::events::LINESSCENEELEMENT_COLORCHANGED, nullptr, this);
}

void LinesSceneElement::setWidth(double width)
{
    if (m_Width.exchange(width) != width)
        setChanged(CHANGED_PROPERTY);
}

void LinesSceneElement::drawGL()
{
    const PointList points = getPoints();
    // front() below needs at least one point. A single point passes, but a strip of one vertex
    // shows nothing.
    if (points.empty())
        return;
    usePlainColors();
    useLineWidth(m_Width);
    // Scaled before the move, so the place of the first point is scaled along with the distances
    // between the points.
    scaleBy(getScalingFactor());
    const Vector first = points.front()->getTransformedPoint();
    moveTo(first);
    setDrawingColor(getColor());
    glBegin(GL_LINE_STRIP);
    // Given relative to the first point, so that large coordinates do not lose their fine digits
    // in single precision. With x at 100000.01 and 100000.02, the vertices get 0 and 0.01. The
    // fourth component is not read.
    for (const auto& point : points)
        glVertex3dv((point->getTransformedPoint() - first).data());
    glEnd();
}

void LinesSceneElement::saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort)
{
    SceneElement::saveTo(writer, archive, abort);
    // Red is written as #ff0000, a form that the QColor constructor in loadFrom() understands.
    writer->writeTextElement("color", getColor().name());
    writer->writeTextElement("width", QString::number(getWidth()));
    writer->writeStartElement("points");
    for (const auto& point : getPoints())
        SelectedPoint::saveTo(point.get(), writer, abort);
    writer->writeEndElement();
}

void LinesSceneElement::loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                                 std::atomic<bool>& abort)
{
    SceneElement::loadFrom(reader, archive, scene, abort);
    if (reader->name() == QLatin1String("color")) {
        const QColor color(reader->readElementText());
        // Text that is no colour leaves the present one. The member is set directly, so loading
        // does not fire the colour event.
        if (color.isValid())
            m_Color = color;
    } else if (reader->name() == QLatin1String("width")) {
        m_Width = reader->readElementText().toFloat();
    } else if (reader->name() == QLatin1String("points")) {
        PointList points;
        // The reader enters on the start tag and moves token by token to the matching end tag.
        // atEnd() also becomes true on broken XML, which ends the loop there.
        while (!reader->atEnd() && !(reader->isEndElement() && reader->name() == QLatin1String("points"))) {
            reader->readNext();
            // Tokens that yield no point give null and are passed over.
            if (SelectedPoint* const point = SelectedPoint::loadFrom(reader, scene))
                points.emplace_back(point);
        }
        // Set once, after the whole list is read, so that the observers are attached and the
        // length is summed a single time.
        setPoints(points);
    }
}

} // namespace zeb::scene
