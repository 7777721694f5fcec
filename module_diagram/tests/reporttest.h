/*
 * Base fixture for tests of report forms. It wraps fragments of XML into a page and a form, loads
 * them, and turns the result back into XML or an image for comparison. Small pictures and a sample
 * form with many kinds of elements are built in memory, and files go to a temporary folder.
 * Messages of the logger end up in a list that the tests examine.
 */
#pragma once

#include "module_diagram/diagramevents.h"
#include "module_diagram/report/elements/elementgroup.h"
#include "module_diagram/report/form.h"

#include <QBuffer>
#include <QTemporaryDir>

#include <gmock/gmock.h>

namespace zeb::test {

using namespace zeb::diagram::report;
using zeb::util::ZPointer;

/// Collects warnings, and has a folder for files.
class ReportTest : public testing::Test
{
protected:
    // The listener belongs to the logger as a whole and captures this object, so just one such
    // fixture may exist at a time.
    ReportTest()
    {
        zeb::log::Logger::setListener([this](int, const char*, const QString& text) { m_Warnings << text; });
    }
    // Has to take the listener back, or a later message would be written into the destroyed
    // fixture.
    ~ReportTest() override { zeb::log::Logger::setListener({}); }

    static QString inForm(const QString& content) { return "<form version='0.1'>" + content + "</form>"; }

    // A form that fails to load is reported but still returned, so the test goes on with whatever
    // it contains.
    static ZPointer<Form> load(const QString& content, FileAccess access = FileAccess::None)
    {
        const ZPointer<Form> form = new Form;
        EXPECT_TRUE(form->load(inForm(content), nullptr, access));
        return form;
    }

    static ZPointer<Form> loadPage(const QString& content, FileAccess access = FileAccess::None)
    {
        return load("<page>" + content + "</page>", access);
    }

    // Needs at least one page. The result is a reference, so the form has to outlive its use.
    static const ElementList& elementsOf(const ZPointer<Form>& form) { return form->getPages().front()->getElements(); }

    static QString toXml(const ZPointer<Form>& form)
    {
        QString xml;
        EXPECT_TRUE(form->save(&xml, nullptr));
        return xml;
    }

    static QImage paint(const ZPointer<Form>& form, int dpi = 50)
    {
        QImage image = form->createImage(dpi, 0, 0);
        EXPECT_TRUE(form->save(&image, 0, 0));
        return image;
    }

    // 1000 dots per metre make one pixel one millimetre, so the default picture measures 30 by 15
    // mm.
    static QByteArray createPng(const QColor& color, const QSize& size = {30, 15})
    {
        QImage image(size, QImage::Format_RGB32);
        image.fill(color);
        image.setDotsPerMeterX(1000);
        image.setDotsPerMeterY(1000);
        QBuffer buffer;
        image.save(&buffer, "png");
        return buffer.data();
    }

    static QByteArray inSvg(const QByteArray& content)
    {
        return "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' width='40' "
               "height='20'>" +
               content + "</svg>";
    }

    /// An upright and a landscape page with every stored kind.
    static QString everything()
    {
        const QByteArray svg = inSvg("<circle cx='20' cy='10' r='9' fill='teal'/>");
        // The raw string keeps quotes and line ends as they are. Both arguments are filled in by
        // one call, which puts the same SVG into both places marked %2.
        return QString(R"(<defaults><text id="d">default</text></defaults>
            <script execute="afterLoad|afterAdd">var a = 1 &lt; 2;</script>
            <page margin="20"><script>b()</script>
            <text x="20" y="20"><![CDATA[<html><h1>Größe 𝜇</h1><p style="font: 13pt 'Times New Roman'">Zahn<ul><li>a</ul></html>]]></text>
            <group id="outer"><group><rect x="20" y="60" width="50" height="30" fillcolor="2147483903" linewidth="1"/>
            <ellipse x="50" y="70" width="50" height="30" fillcolor="orange"/></group>
            <text x="120" y="60" bgcolor="yellow">123.456</text></group>
            <rect x="5" y="5" width="9" height="9" fillcolor="red" visible="false"/>
            <line x1="20" y1="120" x2="90" y2="140" lineendp1="1" lineendp2="1" color="#804000"/>
            <triangle x1="120" y1="140" x2="150" y2="100" x3="170" y3="140" fillcolor="2147516416"/>
            <img x="20" y="160" width="60" border-left="2" border-top="1" border-style="dash line">%1</img>
            <svg x="100" y="160" width="80">%2</svg><svgdiagram x="100" y="210" width="80">%2</svgdiagram></page>
            <page pagewidth="297" pageheight="210"><rect x="1" y="1" width="295" height="208"/>
            <text x="260" y="195" width="30">987.654</text></page>)")
            .arg(QString(createPng(Qt::gray).toBase64()), QString(svg.toBase64()));
    }

    // Replaces a file of the same name. The data is complete for the reader because the file is
    // closed when the method returns, and the result is the full path.
    QString writeFile(const QString& name, const QByteArray& data) const
    {
        QFile file(m_Folder.filePath(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(data) == data.size());
        return file.fileName();
    }

    // Messages in the order of arrival; nothing clears them between two steps of a test.
    QStringList m_Warnings;
    // Deletes itself and its files together with the fixture.
    QTemporaryDir m_Folder;
};

} // namespace zeb::test
