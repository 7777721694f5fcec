#pragma once

#include "module_diagram/report/datarecord.h"
#include "module_diagram/report/defaults.h"
#include "module_diagram/report/page.h"
#include "module_diagram/report/storage/reportreader.h"

#include <deque>
#include <functional>

class QPrinter;

namespace zeb::diagram::report {

/// Is told a percentage from time to time, and says whether to go on.
using Progress = std::function<bool(int)>;

/// A report: pages, scripts and default elements. Lengths are millimetres. It has no lock and needs no window, so any
/// one thread may build, load and save it. Visitors may be null.
class Form : public zeb::util::ZMemoryManaged<Form>, public Scriptable
{
public:
    Form() = default;
    /// Shares the data record; has no background image.
    Form(const Form& other);
    ~Form() override;
    Form* clone() const { return new Form(*this); }

    /// Drops pages, scripts, defaults and the data record, without an event.
    void reset();

    const std::deque<zeb::util::ZPointer<Page>>& getPages() const { return m_Pages; }
    bool hasPage(const Page* page) const;
    /// These fire PAGE_ADDED and PAGE_REMOVED, unless there is nothing to do.
    void addPage(Page* page);
    void removePage(const Page* page);
    /// Null unless the element stands directly on a page; see Element::getOutermost().
    zeb::util::ZPointer<Element> findElement(const Element* element) const;
    zeb::util::ZPointer<Page> findPageFor(const zeb::util::ZPointer<Element>& element) const;

    DataRecord* getDataRecord() const { return m_DataRecord.get(); }
    void setDataRecord(DataRecord* record) { m_DataRecord = record; }
    bool hasDefaults() const { return bool(m_Defaults); }
    /// Made when first asked for.
    Defaults* getDefaults();
    void setBackgroundImage(const QImage& image);

    /// False also clears the marks of pages and elements. Loading and saving do so when they succeed.
    void setModified(bool modified) const;
    bool isModified() const;

    /// Replace the content and run no script. What stood before an error in the XML stays.
    bool load(QIODevice* device, LoadVisitor* visitor, FileAccess access = FileAccess::None);
    bool load(const QString& xml, LoadVisitor* visitor, FileAccess access = FileAccess::None);
    /// For a document of a project, which opens no files. What stands on a page is read when somebody asks for it, so
    /// that a long one is there at once.
    bool loadDocument(const QByteArray& xml);
    /// A file that the user chose: it may name other files.
    bool loadFromFile(const QString& path, bool runScripts = false);
    /// Runs the "afterLoad" scripts of the pages and then its own, in a new engine on the application thread. A script
    /// may never end: not for a form from a stranger.
    void executeScripts();

    /// UTF-8. False also when the device did not take all of it.
    bool save(QIODevice* device, SaveVisitor* visitor) const;
    bool save(QString* xml, SaveVisitor* visitor) const;
    /// An old file is replaced only by a complete new one.
    bool saveToFile(const QString& path) const;

    // Output. Ranges of pages count from 1 and include both ends; 0 stands for the first or the last page, and a range
    // beyond the last page for all. Painting is handed to the application thread, and is false when it failed or there
    // is no page. goOn is told the percentage from time to time; when it says no, the rest is left out, and that is
    // false.

    /// The widest page and the sum of the heights; (-1, -1) without pages.
    QSizeF getMaxPageSize(int from, int to) const;
    /// Transparent, and large enough for the range; null when that is too large.
    QImage createImage(int dpi, int from, int to) const;
    /// Paints white sheets one below the other, at the device's resolution. An SVG generator also gets its size.
    bool save(QPaintDevice* device, int from, int to, const Progress& goOn = {}) const;

    /// Set up for all pages; the caller owns it.
    QPrinter* createPrinter() const;
    /// Prints the printer's range of pages. Paper: (true, true, false); PDF: (true, false, true).
    bool print(QPrinter* printer, bool adjustOrientation, bool usePageRect, bool usePagePaperSize,
               const Progress& goOn = {}) const;
    /// Sets the next sheet up for the page, and returns the pixels to paint it into.
    static QRectF newPageSetup(QPrinter* printer, const Page* page, bool adjustOrientation, bool usePageRect,
                               bool usePagePaperSize);

protected:
    ScriptWrapper* createScriptObject() override;
    void callChildScripts(QScriptEngine* engine, int level) override;

private:
    bool read(ReportReader& reader, LoadVisitor* visitor);
    void loadPages(ReportReader& reader, LoadVisitor* visitor);
    bool loadChild(ReportReader& reader, LoadVisitor* visitor);
    void appendPage(Page* page);
    bool write(QIODevice* device, SaveVisitor* visitor) const;

    std::deque<zeb::util::ZPointer<Page>> m_Pages;
    zeb::util::ZPointer<DataRecord> m_DataRecord;
    zeb::util::ZPointer<Defaults> m_Defaults;
    QImage m_BackgroundImage;
    mutable bool m_IsModified = false;
};

} // namespace zeb::diagram::report
