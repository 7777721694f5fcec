#include "module_diagram/report/script/script.h"

#include "kernel/log/warn.h"
#include "module_diagram/report/storage/reportreader.h"
#include "module_diagram/report/storage/reportwriting.h"

#include <QFile>
#include <QFileInfo>
#include <QScriptEngine>

using zeb::log::warn;

namespace zeb::diagram::report {

namespace {

const QLatin1String BuiltInFolder(":/module_diagram/scripts/");

bool isBuiltIn(const QString& name)
{
    return !name.contains('/') && !name.contains('\\') && QFileInfo(BuiltInFolder + name).isFile();
}

QString readBuiltIn(const QString& name)
{
    QFile file(BuiltInFolder + name);
    if (file.open(QIODevice::ReadOnly))
        return QString::fromUtf8(file.readAll());
    warn(QString("Could not open script %1 for reading").arg(name));
    return QString();
}

QString readSource(const ReportReader& reader, const QString& path)
{
    if (isBuiltIn(path))
        return readBuiltIn(path);
    if (const auto file = reader.openSource(path))
        return QString::fromUtf8(file->read(file->size()));
    warn(QString("Could not open external script file %1 for reading").arg(path));
    return QString();
}

int parseLevel(const QString& names)
{
    int level = 0;
    for (const QString& name : names.toLower().split('|')) {
        if (name == "afterload")
            level |= Script::AFTER_LOAD;
        else if (name == "afteradd")
            level |= Script::AFTER_ADD;
        else
            warn("Unknown script execution level: " + name);
    }
    return level;
}

} // namespace

Script::Script(const QString& code, int level)
    : m_Code(code)
    , m_Level(level)
{
}

Script& Script::operator+=(const QString& text)
{
    m_Code += text.trimmed();
    return *this;
}

bool Script::eval(QScriptEngine* engine) const
{
    engine->evaluate(m_Code);
    if (!engine->hasUncaughtException())
        return true;
    const QString line = QString::number(engine->uncaughtExceptionLineNumber());
    warn(QString("Uncaught exception in script code: %1; Line: %2").arg(engine->uncaughtException().toString(), line));
    // Or it would also end the script that has added this one's page.
    engine->clearExceptions();
    return false;
}

Script* Script::load(ReportReader& reader)
{
    const int level = reader.has("execute") ? parseLevel(reader.getText("execute")) : AFTER_LOAD;
    const QString source = reader.has("src") ? readSource(reader, reader.getText("src")) : QString();
    const std::optional<QString> content = reader.readContent();
    return content ? new Script(source + *content, level) : nullptr;
}

Script* Script::load(const QString& xml)
{
    ReportReader reader(xml.trimmed(), FileAccess::None);
    while (!reader.atEnd()) {
        if (reader.readNext() == QXmlStreamReader::StartElement && reader.name() == "script")
            return load(reader);
    }
    return nullptr;
}

Script* Script::loadFromResource(const QString& name)
{
    return new Script(isBuiltIn(name) ? readBuiltIn(name) : QString());
}

bool Script::save(QXmlStreamWriter& writer) const
{
    QStringList levels;
    if (m_Level & AFTER_LOAD)
        levels << "afterLoad";
    if (m_Level & AFTER_ADD)
        levels << "afterAdd";

    writer.writeStartElement("script");
    if (!levels.isEmpty())
        writer.writeAttribute("execute", levels.join('|'));
    writeContent(writer, m_Code);
    writer.writeEndElement();
    return true;
}

} // namespace zeb::diagram::report
