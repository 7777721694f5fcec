/*
 * Builds forms from short pieces of XML, changes them through their elements and parameters, and
 * compares what is written back, painted or measured. The fixture's helpers load a piece, hand out
 * its elements and turn the form into XML again, so a round trip passes through both loading and
 * saving. Warnings gather in m_Warnings, which some tests compare as well.
 */
#include "kernel/main/parameter/customdataobject.h"
#include "module_diagram/report/elements/elementimage.h"
#include "module_diagram/report/elements/elementtext.h"
#include "module_diagram/report/elements/elementtriangle.h"
#include "module_diagram/report/simplepage.h"
#include "module_diagram/report/storage/formvalidator.h"
#include "module_diagram/report/storage/loadvisitor.h"
#include "module_diagram/report/storage/savevisitor.h"
#include "module_diagram/tests/reporttest.h"
#include "tests/support/listener.h"

#include <QTextDocument>

using namespace zeb::test;
using testing::HasSubstr;

namespace {

using FormTest = ReportTest;

QRectF boxOf(const Element* element)
{
    return {element->getPosition(), element->getSize()};
}

TEST_F(FormTest, WritesWhatItRead)
{
    // The second string has to occur in the written form. The line's box reaches 5.2 beyond its
    // ends: x is 10 - 5.2 = 4.8, the width 30 + 10.4 = 40.4. A missing width reaches to the right
    // margin, 210 - 40 - 30 = 140, but at x 180 nothing is left and none is written. Values such
    // as nan, inf and 2e6 are dropped.
    const std::pair<const char*, const char*> cases[] = {
        {"<page margin='20'/>", R"(<page pagewidth="210" pageheight="297" margin="20"/>)"},
        {"<page margin='15' margin-left='0'/>", R"(margin-top="15" margin-right="15" margin-bottom="15"/>)"},
        {"<defaults><rect/></defaults>",
         R"(<rect border-style="solid line" border-color="#000000" name="Rectangle" linewidth="0.4" color="#000000"/>)"},
        {"<page><line x1='10' y1='20' x2='40' y2='5'/></page>", R"(<line x="4.8" y="-0.2" width="40.4" height="25.4")"},
        {"<page margin='20'><rect x='30'/></page>", R"(<rect x="30" width="140" b)"},
        {"<page margin='20'><rect x='180'/></page>", R"(<rect x="180" b)"},
        {"<page><rect x='nan' y='2e6' width='5' height='inf' linewidth='1e9'/></page>", R"(<rect width="5" b)"},
        {"<page><rect><a><b/></a></rect><rect> </rect><img/><ellipse/></page>", "297\">\n\t\t<ellipse"}};
    for (const auto& [content, expected] : cases)
        EXPECT_THAT(toXml(load(content)).toStdString(), HasSubstr(expected));
    EXPECT_EQ(m_Warnings, QStringList("Could not save null-image!"));
}

TEST_F(FormTest, EveryKindValidatesAndSurvivesLoadingAndCopying)
{
    const auto form = load(everything());
    EXPECT_FALSE(form->isModified());
    const QString xml = toXml(form);
    FormValidator validator;
    EXPECT_TRUE(validator.validate(xml)) << qPrintable(validator.getMessage());

    const QString path = writeFile("a.reportx", "old");
    const ZPointer<Form> loaded = new Form;
    ASSERT_TRUE(form->saveToFile(path) && loaded->loadFromFile(path));
    EXPECT_EQ(toXml(loaded).toStdString(), xml.toStdString());
    EXPECT_EQ(toXml(form->clone()), xml);
    EXPECT_EQ(paint(form->clone()), paint(form));
    EXPECT_EQ(loaded->getScripts().front()->getExecuteLevel(), Script::AFTER_LOAD | Script::AFTER_ADD);
    EXPECT_TRUE(m_Warnings.isEmpty());

    EXPECT_FALSE(validator.validate(inForm("<page>\n\n<rect x='a'/></page>")));
    EXPECT_EQ(validator.getLine(), 3);
    // Pages that were found to be valid are not checked again.
    const auto pages = [](const char* x) {
        return QString("<page><rect x='1.5'/></page>\n").repeated(5) + "<page><rect x='" + x + "'/></page>";
    };
    EXPECT_TRUE(validator.validate(inForm(pages("22.75"))));
    for (const char* const x : {"1..5", "", "&"}) {
        EXPECT_FALSE(validator.validate(inForm(pages(x)))) << x;
        EXPECT_EQ(validator.getLine(), 6);
    }
    // The same pages are wrong inside defaults, so an earlier success must not count in another
    // place.
    EXPECT_FALSE(validator.validate(inForm("<defaults>" + pages("22.75") + "</defaults>")));
}

TEST_F(FormTest, FailuresAreTold)
{
    const ZPointer<Form> form = new Form;
    EXPECT_FALSE(form->load("<form version='0.2'/>", nullptr));
    EXPECT_EQ(m_Warnings, QStringList("Version must be 0.1 but is: 0.2"));
    // The form is never closed, so load fails, yet the two pages read before the end stay. The
    // page inside the unknown element does not count.
    EXPECT_FALSE(form->load("<form version='0.1'><a><page/></a><page/><page/>", nullptr));
    EXPECT_EQ(form->getPages().size(), 2u);
    EXPECT_FALSE(form->load(inForm("<page>" + QString("<a/>").repeated(500'000) + "</page>"), nullptr));

    // Every write to /dev/full fails for want of space; without buffering the error shows up in
    // save and not at closing.
    QFile full("/dev/full");
    ASSERT_TRUE(full.open(QIODevice::WriteOnly | QIODevice::Unbuffered));
    EXPECT_FALSE(form->save(&full, nullptr));
    EXPECT_FALSE(form->saveToFile(m_Folder.filePath("missing/a.reportx")));
    // A failed save must not clear the modified flag, or changes could be lost.
    EXPECT_TRUE(form->isModified());
}

TEST_F(FormTest, VisitorsFindElementsBehindTextThatIsNotAscii)
{
    // Letters that make positions differ by unit: the text takes 12 bytes in UTF-8 but 8
    // characters of a QString, the last sign alone four against two.
    const auto form = loadPage("<text>größe 𝜇</text><rect/>");
    SaveVisitor saver;
    int end = 0;
    // Overwritten with each element, so end is left at the last one, the rect, whose '/>' is the
    // last in the text.
    QObject::connect(&saver, &SaveVisitor::elementSaved, [&] {
        end = saver.toCharacterPosition(saver.getEndPosition());
        EXPECT_EQ(saver.getXmlString().size(), end);
    });
    QString xml;
    ASSERT_TRUE(form->save(&xml, &saver));
    EXPECT_EQ(end, xml.lastIndexOf("/>") + 2);

    LoadVisitor loader;
    quint64 loadedEnd = 0;
    QObject::connect(&loader, &LoadVisitor::elementLoaded, [&] { loadedEnd = loader.getEndPosition(); });
    ASSERT_TRUE(form->load(xml, &loader));
    EXPECT_EQ(int(loadedEnd), end);
}

TEST_F(FormTest, GroupsFollowTheirMembers)
{
    const auto form = loadPage("<group><rect x='10' y='10' width='20' height='5'/>"
                               "<rect id='b' x='40' y='30' width='10' height='10'/></group>");
    auto* const group = static_cast<ElementGroup*>(elementsOf(form)[0]);
    EXPECT_EQ(boxOf(group), QRectF(10, 10, 40, 30));
    // A vertical tab is not allowed in XML 1.0, so it has to be left out on writing.
    group->getElements()[0]->setName("pasted\vname");
    EXPECT_THAT(toXml(form).toStdString(), HasSubstr("name=\"pastedname\""));
    group->setPosition(20, 20);
    const auto member = group->findElement("b");
    EXPECT_EQ(member->getPosition(), QPointF(50, 40));

    form->setModified(false);
    member->setX(60);
    EXPECT_TRUE(form->isModified());
    // The copy lies exactly on its original, so the box is widened by b's move to 60 alone, to 60
    // + 10 - 20 = 50.
    group->addElement(group->getElements()[0]->clone());
    EXPECT_EQ(boxOf(group), QRectF(20, 20, 50, 30));
    // Adding b to the page takes it out of the group, which shrinks to the two rects that are
    // left.
    form->getPages().front()->addElement(member.get());
    EXPECT_EQ(boxOf(group), QRectF(20, 20, 20, 5));
}

TEST_F(FormTest, WhatAGroupOffersIsStored)
{
    const auto form = loadPage("<group><rect x='10' y='10' width='20' height='5'/>"
                               "<rect x='40' y='30' width='10' height='10'/></group>");
    const auto listParameters = [](const ZPointer<Form>& of) {
        std::vector<zeb::main::AbstractParameter*> all;
        for (const auto* const set : elementsOf(of)[0]->getParameters().getParameterSets())
            all.insert(all.end(), set->getParameterList().begin(), set->getParameterList().end());
        return all;
    };
    // One text serves for parameters of different kinds; each has to come back from storage with
    // the value it made of it.
    for (zeb::main::AbstractParameter* const each : listParameters(form))
        each->castString("70");
    const ZPointer<Form> stored = new Form;
    ASSERT_TRUE(stored->load(toXml(form), nullptr));
    EXPECT_EQ(boxOf(elementsOf(stored)[0]), QRectF(70, 70, 70, 70));
    // Compared by index, which relies on both forms listing their parameters in the same order.
    const auto before = listParameters(form), after = listParameters(stored);
    for (std::size_t i = 0; i < before.size(); ++i)
        EXPECT_EQ(after[i]->toString(), before[i]->toString()) << qPrintable(before[i]->getParameterName());

    auto* const group = static_cast<ElementGroup*>(elementsOf(form)[0]);
    group->setWidth(5);
    EXPECT_EQ(boxOf(group), QRectF(70, 70, 70, 70)) << "its members cannot lose that much";
    // The member now reaches from 70 to 160, so the group becomes 90 wide.
    group->getElements()[0]->getParameters().getParameter("width", "Geometry")->castString("90");
    EXPECT_EQ(boxOf(group), QRectF(70, 70, 90, 70));
}

TEST_F(FormTest, APictureIsStoredAsItCame)
{
    const auto write = [](const char* format, int quality, QRgb color) {
        QImage image(40, 20, QImage::Format_RGB32);
        image.fill(color);
        QBuffer buffer;
        image.save(&buffer, format, quality);
        return buffer.data();
    };
    const QByteArray png = write("png", 100, 0xff102030), jpeg = write("jpg", 90, 0xff102030);
    const auto form = loadPage("<img>" + png.toBase64() + "</img><img>" + jpeg.toBase64() + "</img>");
    // Piece 0 lies before the first '<img', so picture n is in piece n + 1; its data is what
    // stands between the tag's '>' and the next '<'.
    const auto readStored = [&](int image) {
        return QByteArray::fromBase64(
            toXml(form).section("<img", image + 1, image + 1).section('>', 1, 1).section('<', 0, 0).toLatin1());
    };
    // A PNG keeps its bytes. The JPEG is stored as a PNG with the same pixels, so there the
    // pictures are compared and not the bytes.
    EXPECT_EQ(readStored(0), png);
    EXPECT_EQ(QImage::fromData(readStored(1), "png"), static_cast<ElementImage*>(elementsOf(form)[1])->getImage());

    static_cast<ElementImage*>(elementsOf(form)[0])->setImage(QImage::fromData(write("png", 100, 0xff405060)));
    EXPECT_EQ(QImage::fromData(readStored(0)).pixel(0, 0), 0xff405060);
}

TEST_F(FormTest, SectionsFollowThePaper)
{
    const ZPointer<SimplePage> page = new SimplePage(210, 297);
    auto* const counter = new ElementText;
    counter->setPosition(20, 277);
    counter->setSize(170, 5);
    page->getFooter()->addElement(counter);
    page->setSize(SimplePage::A4, SimplePage::LANDSCAPE);
    // The footer's text keeps its 20 mm from the lower edge, 210 - 20 = 190, and its width grows
    // with the sheet: 297 - 40 = 257.
    EXPECT_EQ(boxOf(counter), QRectF(20, 190, 257, 5));
    EXPECT_EQ(boxOf(page->getContent()), QRectF(20, 20, 257, 130));
    EXPECT_NE(ZPointer<SimplePage>(page->clone())->getContent(), page->getContent());
}

TEST_F(FormTest, SizesFollowTheContent)
{
    QImage picture(300, 150, QImage::Format_Mono);
    picture.setDotsPerMeterX(11811);
    picture.setDotsPerMeterY(11811);
    ElementImage image;
    image.setImage(picture);
    // At 11811 dots per metre the picture is 25.4 by 12.7 mm, rounded to whole millimetres. Later
    // scaling uses the rounded ratio: 50 * 13 / 25 = 26, not 25.
    EXPECT_EQ(image.getSize(), QSizeF(25, 13));
    image.setWidth(50);
    EXPECT_EQ(image.getSize(), QSizeF(50, 26));

    ElementText text;
    text.setText("123.456");
    EXPECT_NEAR(text.getWidth(), 13, 0.1);
    const float line = text.getHeight();
    text.setWidth(15);
    text.setText("123.456 123.456");
    EXPECT_NEAR(text.getHeight(), 2 * line, 0.3);
    // Shrunk to one line first, so the growth has to come from saveChanges.
    text.setSize(15, line);
    const auto typed = text.getDocument();
    typed->setPlainText("1\n2\n3");
    text.saveChanges(typed.get());
    EXPECT_GT(text.getHeight(), 2.5 * line);

    ElementTriangle triangle;
    triangle.setP2({10, 10});
    triangle.setSize(20, 30);
    EXPECT_NEAR(triangle.getHeight(), 30, 1e-4);
}

TEST_F(FormTest, ParametersAreTheElementsValues)
{
    const auto form = loadPage("<line x2='10'/>");
    Element* const line = elementsOf(form)[0];
    int changes = 0;
    const Listener listener(
        zeb::events::ELEMENT_CHANGED, [&](const auto*) { ++changes; }, line);
    auto* const x2 = line->getParameters().getParameter("x2", "Geometry");
    // 30 plus twice 5.2 gives a width of 40.4, and a text that is no number leaves that as it is.
    // Neither call raises ELEMENT_CHANGED, but setPosition does.
    x2->castString("30");
    x2->castString("no number");
    EXPECT_FLOAT_EQ(line->getWidth(), 40.4f);
    EXPECT_EQ(changes, 0);
    line->setPosition(line->getPosition() + QPointF(1, 0));
    EXPECT_EQ(changes, 1);
    EXPECT_FLOAT_EQ(x2->toString().toFloat(), 31);
    EXPECT_EQ(line->getParameters().getParameter("x", "Geometry"), nullptr);
}

} // namespace
