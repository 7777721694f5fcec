/*
 * Holds the pages, scripts and defaults of a report and moves them between memory and XML. The
 * loading functions empty the form and then run read, which checks the version and leaves the
 * children of the form tag to loadChild. Loaded, copied and added pages enter through appendPage,
 * so they get the background image and are announced by an event. The saving functions share write
 * and clear the modified marks after it has succeeded. Whether the form is modified depends on its
 * own flag and on those of its pages.
 */
#include "module_diagram/report/form.h"

#include "kernel/io/replacementfile.h"
#include "kernel/log/warn.h"
#include "kernel/main/event/fire.h"
#include "module_diagram/diagramevents.h"
#include "module_diagram/report/storage/loadvisitor.h"
#include "module_diagram/report/storage/pagecutter.h"
#include "module_diagram/report/storage/savevisitor.h"

#include <QBuffer>
#include <QFile>
#include <QXmlStreamWriter>

#include <algorithm>

using zeb::log::warn;
using zeb::main::EventManager;
using zeb::main::fire;
using zeb::util::ZPointer;

namespace zeb::diagram::report {

namespace {

const QLatin1String Version("0.1");

bool hasKnownVersion(const ReportReader& reader)
{
    const QString version = reader.getText("version");
    if (!reader.has("version"))
        warn("Version not specified!");
    else if (version != Version)
        warn("Version must be 0.1 but is: " + version);
    return version == Version;
}

// Known tags get their own message: they are valid in a form, but not at this depth.
void warnOfSkippedTag(const QStringRef& name)
{
    if (name == "page" || name == "script" || name == "defaults")
        warn("Wrong stack size, page-Tag must be on level 1");
    else
        warn("Ignoring tag: " + name.toString());
}

// Compares bare pointers, so a page is found by identity, not by content. The template serves
// constant and changeable lists alike.
template <class Pages>
auto locate(Pages& pages, const Page* page)
{
    return std::find_if(pages.begin(), pages.end(), [page](const auto& own) { return own.get() == page; });
}

} // namespace

Form::Form(const Form& other)
    : ZMemoryManaged(other)
    , Scriptable(other)
    , m_DataRecord(other.m_DataRecord)
    , m_Defaults(other.m_Defaults ? other.m_Defaults->clone() : nullptr)
{
    for (const auto& page : other.m_Pages)
        appendPage(page->clone());
    // Must come last, because appendPage has marked the copy as modified.
    m_IsModified = other.m_IsModified;
}

Form::~Form()
{
    // A listener left behind would be called on a form that no longer exists.
    EventManager::unregisterAllListenTo(this);
}

void Form::reset()
{
    // The background image is not dropped here, so pages that are loaded afterwards receive it in
    // appendPage.
    m_Pages.clear();
    m_Defaults = nullptr;
    m_DataRecord = nullptr;
    clearScripts();
    m_IsModified = false;
}

bool Form::hasPage(const Page* page) const
{
    return locate(m_Pages, page) != m_Pages.end();
}

void Form::addPage(Page* page)
{
    if (!hasPage(page))
        appendPage(page);
}

void Form::appendPage(Page* page)
{
    // Set before the event, so that listeners see the page complete.
    page->setBackgroundImage(m_BackgroundImage);
    m_Pages.push_back(page);
    m_IsModified = true;
    fire(zeb::events::PAGE_ADDED, page, this);
}

void Form::removePage(const Page* page)
{
    const auto found = locate(m_Pages, page);
    if (found == m_Pages.end())
        return;
    // Keeps the page alive after it has left the list, since the event below still hands it out.
    const ZPointer<Page> removed = *found;
    m_Pages.erase(found);
    m_IsModified = true;
    fire(zeb::events::PAGE_REMOVED, page, this);
}

ZPointer<Element> Form::findElement(const Element* element) const
{
    for (const auto& page : m_Pages) {
        if (page->hasElement(element))
            return page->findElement(element);
    }
    return nullptr;
}

ZPointer<Page> Form::findPageFor(const ZPointer<Element>& element) const
{
    for (const auto& page : m_Pages) {
        if (page->hasElement(element.get()))
            return page;
    }
    return nullptr;
}

Defaults* Form::getDefaults()
{
    if (!m_Defaults)
        m_Defaults = new Defaults;
    return m_Defaults.get();
}

void Form::setBackgroundImage(const QImage& image)
{
    m_BackgroundImage = image;
    for (const auto& page : m_Pages)
        page->setBackgroundImage(image);
}

void Form::setModified(bool modified) const
{
    // Setting the flag leaves the pages alone. Clearing it has to reach them too, or isModified
    // would still find a marked page.
    m_IsModified = modified;
    if (modified)
        return;
    for (const auto& page : m_Pages)
        page->setModified(false);
}

bool Form::isModified() const
{
    return m_IsModified ||
           std::any_of(m_Pages.begin(), m_Pages.end(), [](const auto& page) { return page->isModified(); });
}

bool Form::load(QIODevice* device, LoadVisitor* visitor, FileAccess access)
{
    reset();
    ReportReader reader(device, access);
    // The old content is already gone when the device turns out not to be readable.
    return device->isReadable() && read(reader, visitor);
}

bool Form::load(const QString& xml, LoadVisitor* visitor, FileAccess access)
{
    reset();
    ReportReader reader(xml, access);
    return read(reader, visitor);
}

bool Form::loadDocument(const QByteArray& xml)
{
    reset();
    // The frame is the report without what stands on the pages. Reading it creates the pages, and
    // each then receives its piece as stored text, to be read later.
    if (const std::optional<CutReport> cut = cutIntoPages(xml)) {
        ReportReader reader(cut->frame, FileAccess::None);
        if (!read(reader, nullptr))
            return false;
        for (std::size_t i = 0; i < m_Pages.size() && i < cut->pages.size(); ++i)
            m_Pages[i]->setStored(cut->pages[i]);
        // Otherwise the tag of a page stands where there can be none.
        if (m_Pages.size() == cut->pages.size())
            return true;
        // The pieces could not be matched to the pages, for instance three pieces for two pages.
        // What the frame has brought is dropped, or the full reading below would add its pages to
        // it.
        reset();
    }
    ReportReader reader(xml, FileAccess::None);
    return read(reader, nullptr);
}

bool Form::loadFromFile(const QString& path, bool runScripts)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly) || !load(&file, nullptr, FileAccess::RegularFiles))
        return false;
    if (runScripts)
        executeScripts();
    // Reading has cleared the marks already; this clears those that the scripts have set.
    setModified(false);
    return true;
}

bool Form::read(ReportReader& reader, LoadVisitor* visitor)
{
    while (!reader.atEnd()) {
        if (reader.readNext() != QXmlStreamReader::StartElement || reader.name() != "form")
            continue;
        if (!hasKnownVersion(reader)) {
            // An unknown version leaves an empty form, whereas an error in the XML keeps what was
            // read before it.
            reset();
            return false;
        }
        loadPages(reader, visitor);
    }
    if (reader.hasError()) {
        warn(reader.errorString());
        return false;
    }
    // Needed because appendPage marks the form with each page it takes in.
    setModified(false);
    return true;
}

void Form::loadPages(ReportReader& reader, LoadVisitor* visitor)
{
    reader.readChildren([&] { return loadChild(reader, visitor); }, [&] { warnOfSkippedTag(reader.name()); });
}

bool Form::loadChild(ReportReader& reader, LoadVisitor* visitor)
{
    // Taken before the child is read, because the reader has moved on to its end by the time the
    // visitor is informed.
    const qint64 start = reader.characterOffset();
    if (reader.name() == "script") {
        loadScript(reader, visitor);
    } else if (reader.name() == "page") {
        appendPage(Page::load(reader, visitor));
        if (visitor)
            visitor->informLoaded(m_Pages.back().get(), start, reader.characterOffset());
    } else if (reader.name() == "defaults") {
        m_Defaults = Defaults::load(reader, visitor);
        if (visitor)
            visitor->informLoaded(m_Defaults.get(), start, reader.characterOffset());
    } else {
        warnOfSkippedTag(reader.name());
        return false;
    }
    return true;
}

bool Form::save(QIODevice* device, SaveVisitor* visitor) const
{
    if (!write(device, visitor))
        return false;
    setModified(false);
    return true;
}

bool Form::save(QString* xml, SaveVisitor* visitor) const
{
    QBuffer buffer;
    buffer.open(QIODevice::ReadWrite);
    // The visitor needs the device that is written to, and here that is a local buffer. It is
    // taken away again below, whether or not saving worked, so that no pointer to the buffer
    // remains.
    if (visitor)
        visitor->setDevice(&buffer);
    const bool isSaved = save(&buffer, visitor);
    if (visitor)
        visitor->setDevice(nullptr);
    // After a failure the caller's string keeps its old content.
    if (isSaved)
        *xml = QString::fromUtf8(buffer.data());
    return isSaved;
}

bool Form::saveToFile(const QString& path) const
{
    // Uses write and not save, which would clear the modified marks before the old file has been
    // replaced. If the replacing fails, the form still counts as modified.
    if (!zeb::io::replaceFile(path, [this](QIODevice& file) { return write(&file, nullptr); }))
        return false;
    setModified(false);
    return true;
}

bool Form::write(QIODevice* device, SaveVisitor* visitor) const
{
    if (!device->isWritable())
        return false;
    QXmlStreamWriter writer(device);
    writer.setAutoFormatting(true);
    // A negative number makes Qt indent with tabs, here one for each level.
    writer.setAutoFormattingIndent(-1);
    writer.writeStartDocument();
    writer.writeStartElement("form");
    writer.writeAttribute("version", Version);
    // Defaults and scripts come before the pages. The first part that fails ends the writing, and
    // what the device has received by then is incomplete.
    if ((m_Defaults && !m_Defaults->save(writer, visitor)) || !saveScripts(writer, visitor))
        return false;
    for (const auto& page : m_Pages) {
        if (!page->save(writer, visitor))
            return false;
    }
    // Also closes the form element, which is still open.
    writer.writeEndDocument();
    // The writer remembers a failed write to the device, so one question at the end covers the
    // whole output.
    return !writer.hasError();
}

} // namespace zeb::diagram::report
