#include "module_diagram/gui/editor/reporteditor.h"

#include "kernel/gui/zfiledialog.h"
#include "module_diagram/gui/editor/editablesceneview.h"
#include "module_diagram/gui/editor/formcode.h"
#include "module_diagram/gui/editor/pagesetupdialog.h"
#include "module_diagram/report/elements/elementdrawing.h"
#include "module_diagram/report/elements/elementimage.h"
#include "module_diagram/report/elements/elementline.h"
#include "module_diagram/report/elements/elementtext.h"
#include "module_diagram/report/elements/elementtriangle.h"
#include "module_diagram/report/formediting.h"

#include <QImageReader>
#include <QTabWidget>

using zeb::util::ZPointer;

namespace zeb::diagram::report::gui {

namespace {

Element* withDefaultShape(ElementShape* shape)
{
    shape->setLineWidth(1);
    shape->setSize(20, 20);
    return shape;
}

QStringList getImageFilters()
{
    QStringList patterns;
    QStringList filters;
    for (const QString format : QImageReader::supportedImageFormats()) {
        patterns << "*." + format;
        filters << ReportEditor::tr("%1-File (*.%2)").arg(format.toUpper(), format.toLower());
    }
    filters.prepend(ReportEditor::tr("All Images") + " (" + patterns.join(' ') + ')');
    return filters;
}

} // namespace

void ReportEditor::startPlacing(Element* element)
{
    mp_View->setNewElement(element);
    mp_Tabs->setCurrentIndex(DesignTab);
}

void ReportEditor::addText()
{
    auto* const text = new ElementText;
    text->setText("New Text");
    text->setStyle("font:12pt 'Arial';");
    startPlacing(text);
}

void ReportEditor::addImage()
{
    const QPointer<ReportEditor> self(this);
    zeb::util::ZFileDialog dialog;
    dialog.setWindowTitle(tr("Add Image"));
    dialog.setFileMode(QFileDialog::ExistingFile);
    dialog.setNameFilters(getImageFilters());
    QImage picture;
    if (dialog.exec() != QDialog::Accepted || !self || !picture.load(dialog.selectedFiles().value(0)))
        return;
    auto* const image = new ElementImage;
    image->setImage(picture);
    startPlacing(image);
}

void ReportEditor::addLine()
{
    startPlacing(withDefaultShape(new ElementLine));
}

void ReportEditor::addTriangle()
{
    auto* const triangle = new ElementTriangle;
    triangle->setP1({5, 0});
    triangle->setP2({10, 10});
    triangle->setP3({0, 10});
    startPlacing(withDefaultShape(triangle));
}

void ReportEditor::addRectangle()
{
    startPlacing(withDefaultShape(new ElementDrawing(ElementDrawing::RECTANGLE, "Rectangle")));
}

void ReportEditor::addCircle()
{
    startPlacing(withDefaultShape(new ElementDrawing(ElementDrawing::ELLIPSE, "Ellipse")));
}

void ReportEditor::addPage()
{
    mp_Code->takeTypedText();
    const ZPointer<Page> page = new Page(210, 297);
    page->setMargin(20);
    m_Form->addPage(page.get());
    // Or the next key would bring back the form without it.
    if (mp_Tabs->currentIndex() == CodeTab)
        mp_Code->updateText();
}

void ReportEditor::removePage(const Page* page)
{
    m_Form->removePage(page);
}

void ReportEditor::editPage(const Page* page)
{
    const ZPointer<Page> edited = const_cast<Page*>(page);
    PageSetupDialog().exec(edited.get());
}

void ReportEditor::groupElements(const QList<const Element*>& elements)
{
    makeGroup(*m_Form, elements);
}

void ReportEditor::ungroupElement(const Element* element)
{
    if (const ZPointer<ElementGroup> group = dynamic_cast<ElementGroup*>(const_cast<Element*>(element)))
        dissolveGroup(*m_Form, group.get());
}

} // namespace zeb::diagram::report::gui
