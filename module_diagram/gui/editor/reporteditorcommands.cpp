/*
 * Puts new elements into the report and changes its pages and groups. The functions for elements
 * make one, give it its first values and pass it to startPlacing, which hands it to the view and
 * brings the design to the front. Where a dialog or a command runs in between, a new project can
 * delete the editor meanwhile, so a QPointer is tested before a member is touched again. The
 * element is made after that test, so no early return leaves one behind. Pages and groups are
 * changed directly in the form that getForm returns at that moment.
 */
#include "module_diagram/gui/editor/reporteditor.h"

#include "kernel/gui/zfiledialog.h"
#include "kernel/log/warn.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "module_diagram/diagrams/diagram.h"
#include "module_diagram/gui/editor/editablesceneview.h"
#include "module_diagram/gui/editor/formcode.h"
#include "module_diagram/gui/editor/pagesetupdialog.h"
#include "module_diagram/report/content/rasterimage.h"
#include "module_diagram/report/content/safesvg.h"
#include "module_diagram/report/elements/elementdrawing.h"
#include "module_diagram/report/elements/elementimage.h"
#include "module_diagram/report/elements/elementline.h"
#include "module_diagram/report/elements/elementsvgdiagram.h"
#include "module_diagram/report/elements/elementtext.h"
#include "module_diagram/report/elements/elementtriangle.h"
#include "module_diagram/report/formediting.h"
#include "module_grab/commands/grabimage.h"
#include "module_grab/imagefile.h"
#include "module_scene/view/viewer.h"

#include <QImageReader>
#include <QTabWidget>

using zeb::commands::grab::GrabImage;
using zeb::log::warn;
using zeb::util::ZPointer;

namespace zeb::diagram::report::gui {

namespace {

/// As wide as an upright A4 page at 600 dots an inch.
constexpr int GrabbedWidth = 4960;
// 600 dots an inch divided by 0.0254 metres an inch gives 23622.05. At this density 4960 dots are
// 0.21 m, the width of the page.
constexpr int GrabbedDotsPerMeter = 23622;

// Returns the base type so that the call can stand inside startPlacing.
Element* withDefaultShape(ElementShape* shape)
{
    shape->setLineWidth(1);
    shape->setSize(20, 20);
    return shape;
}

// For "png" the list gets "PNG-File (*.png)", and "*.png" joins the patterns of the entry for all
// images, which is put in front once the loop has gathered them.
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

/// Null for what is no picture, and for an SVG that refers to other files.
QImage readPicture(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return QImage();
    // Finding the format leaves the read position where it was, so both branches still read from
    // the start.
    if (!QImageReader::imageFormat(&file).startsWith("svg"))
        return readRasterImage(file);
    // The bytes are read once, so that the check and the drawing work on the same content even if
    // the file changes in between.
    const QByteArray svg = file.readAll();
    return loadSafeSvg(svg) ? QImage::fromData(svg) : QImage();
}

/// With the proportions of the view; null, with a warning, when it cannot be that large.
QImage createImageFor(QSize view)
{
    // A view of 1600 x 900 gives 0.5625 * 4960 = 2790 rows. The lower bound of 1 keeps a view
    // without width from dividing by zero.
    const qint64 height = float(view.height()) / std::max(1, view.width()) * GrabbedWidth;
    if (height <= 1) {
        warn(QString("Target picture (%1 x %2) size is to small!").arg(GrabbedWidth).arg(height));
        return QImage();
    }
    // If this gives a null image, the two setters below do nothing and the caller gets the null.
    QImage image = zeb::grab::allocateImage(GrabbedWidth, height);
    image.setDotsPerMeterX(GrabbedDotsPerMeter);
    image.setDotsPerMeterY(GrabbedDotsPerMeter);
    return image;
}

} // namespace

void ReportEditor::startPlacing(Element* element)
{
    // The view keeps the element until the mouse places it, which needs the tab with the view in
    // front.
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
    const QString file =
        zeb::util::ZFileDialog(QFileDialog::AcceptOpen, tr("Add Image"), getImageFilters()).askForFile();
    // The path is empty after a cancel. The editor is tested as well because the dialog runs an
    // event loop of its own.
    if (file.isEmpty() || !self)
        return;
    const QImage picture = readPicture(file);
    if (picture.isNull())
        return warn(tr("The image %1 cannot be read.").arg(file));
    auto* const image = new ElementImage;
    image->setImage(picture);
    startPlacing(image);
}

void ReportEditor::addGrabbedImage()
{
    zeb::gui::ScenePanel* const panel = zeb::gui::Viewer::getInstance()->getActivePanel();
    // Without an active view the picture stays null and the function ends quietly; for a view that
    // is too flat createImageFor has already warned.
    QImage picture = panel ? createImageFor(panel->getPictureSize()) : QImage();
    if (picture.isNull())
        return;
    const QPointer<ReportEditor> self(this);
    const auto camera = panel->getScaledTransformMatrix();
    // The command gets the addresses of two local variables, so it must be done with them before
    // this function returns. That is why it is run inline.
    zeb::main::Overseer::getCommandProcessor()->processCommand(new GrabImage(&picture, &camera, panel),
                                                               zeb::main::Command::Inline);
    if (!self)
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
    // The corners span a box of 10 x 10; the size of 20 x 20 is set after them.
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

void ReportEditor::addDiagram()
{
    const QPointer<ReportEditor> self(this);
    std::unique_ptr<diagrams::Diagram> diagram = askForDiagram();
    // If the editor went away during the dialog, the unique_ptr frees the diagram that was chosen.
    if (!diagram || !self)
        return;
    auto* const element = new ElementSvgDiagram;
    element->setDiagram(std::move(diagram));
    startPlacing(element);
}

void ReportEditor::addPage()
{
    // Reading typed code gives the editor another form. Done after addPage, it would drop the new
    // page together with the old form, so it comes first and getForm is called afterwards.
    mp_Code->takeTypedText();
    // An upright A4 page in millimetres.
    const ZPointer<Page> page = new Page(210, 297);
    page->setMargin(20);
    getForm()->addPage(page.get());
    // Or the next key would bring back the form without it.
    if (mp_Tabs->currentIndex() == CodeTab)
        mp_Code->updateText();
}

void ReportEditor::removePage(const Page* page)
{
    getForm()->removePage(page);
}

void ReportEditor::editPage(const Page* page)
{
    // The dialog changes the page itself, so the const has to go. No member is used after exec, so
    // the editor needs no test here.
    const ZPointer<Page> edited = const_cast<Page*>(page);
    PageSetupDialog().exec(edited.get());
}

void ReportEditor::groupElements(const QList<const Element*>& elements)
{
    makeGroup(*getForm(), elements);
}

void ReportEditor::ungroupElement(const Element* element)
{
    // For an element that is no group the cast gives null, and nothing happens.
    if (const ZPointer<ElementGroup> group = dynamic_cast<ElementGroup*>(const_cast<Element*>(element)))
        dissolveGroup(*getForm(), group.get());
}

} // namespace zeb::diagram::report::gui
