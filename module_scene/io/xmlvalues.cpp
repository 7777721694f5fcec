#include "module_scene/io/xmlvalues.h"

namespace zeb::scene::xml {

void writeColor(QXmlStreamWriter& writer, const QColor& color)
{
    writer.writeAttribute("r", QString::number(color.red()));
    writer.writeAttribute("g", QString::number(color.green()));
    writer.writeAttribute("b", QString::number(color.blue()));
}

void writePoint(QXmlStreamWriter& writer, const Point& point, int digits, const Axes& names)
{
    for (int axis = 0; axis < 3; ++axis)
        writer.writeAttribute(names[axis], QString::number(point[axis], 'g', digits));
}

QColor readColor(const QXmlStreamAttributes& attributes)
{
    const auto read = [&](const char* name) { return std::clamp(attributes.value(name).toInt(), 0, 255); };
    return {read("r"), read("g"), read("b")};
}

double readNumber(const QXmlStreamAttributes& attributes, const QString& name)
{
    const double number = attributes.value(name).toDouble();
    return std::isfinite(number) ? number : 0;
}

Point readPoint(const QXmlStreamAttributes& attributes, const Axes& names)
{
    return {readNumber(attributes, names[0]), readNumber(attributes, names[1]), readNumber(attributes, names[2])};
}

double toSingle(const QStringRef& text)
{
    const float number = text.toFloat();
    return std::isfinite(number) ? number : 0;
}

void readList(QXmlStreamReader& reader, const char* item, const std::function<void(const QXmlStreamAttributes&)>& read,
              const bool& abort)
{
    const QString list = reader.name().toString();
    while (!reader.atEnd() && !__atomic_load_n(&abort, __ATOMIC_RELAXED)) {
        reader.readNext();
        if (reader.isEndElement() && reader.name() == list)
            return;
        if (reader.isStartElement() && reader.name() == QLatin1String(item))
            read(reader.attributes());
    }
}

} // namespace zeb::scene::xml
