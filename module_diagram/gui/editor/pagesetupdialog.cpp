/*
 * Lets the user edit the size, orientation and margins of a page, and writes them back only on OK.
 * The width and height fields hold the size; the format list and the orientation buttons are
 * worked out from them in sizeChanged. Choosing a format or turning the page goes the other way,
 * through showSize, which fills both fields and then calls sizeChanged. The fields show the user's
 * unit, while the page is read and written in millimetres.
 */
#include "module_diagram/gui/editor/pagesetupdialog.h"

#include "module_diagram/report/page.h"
#include "module_scene/tree/measuresystem.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

using zeb::gui::DecimalField;
using zeb::util::MeasureSystem;

namespace zeb::diagram::report::gui {

namespace {

// Both limits apply to the number in the field, in whatever unit that shows, as they are not
// converted.
constexpr double MaxSize = 10000;
constexpr double MaxMargin = 500;

/// Upright, in millimetres.
struct PaperFormat
{
    const char* name;
    float width;
    float height;
};

// The width must not exceed the height, since sizeChanged turns a landscape size upright before it
// looks for it here. The list box keeps this order.
constexpr PaperFormat Formats[] = {
    {"DIN A0", 841, 1189}, {"DIN A1", 594, 841},   {"DIN A2", 420, 594},      {"DIN A3", 297, 420},
    {"DIN A4", 210, 297},  {"DIN A5", 148, 210},   {"DIN A6", 105, 148},      {"DIN A7", 74, 105},
    {"DIN A8", 52, 74},    {"DIN A9", 37, 52},     {"DIN B0", 1000, 1414},    {"DIN B1", 707, 1000},
    {"DIN B2", 500, 707},  {"DIN B3", 353, 500},   {"DIN B4", 250, 353},      {"DIN B5", 176, 250},
    {"DIN B6", 125, 176},  {"DIN B7", 88, 125},    {"DIN B8", 62, 88},        {"DIN B9", 44, 62},
    {"DIN B10", 31, 44},   {"DIN lang", 110, 220}, {"Legal", 215.9f, 355.6f}, {"Letter", 215.9f, 279.4f}};

/// As precise as a page keeps it, so that its size can equal a format.
float measure(float millimetres)
{
    return MeasureSystem::getInstance()->measure(millimetres);
}

float readMillimetres(const DecimalField* field)
{
    return MeasureSystem::getInstance()->unmeasure(field->value());
}

// Returns the widget itself, so that it can be created and named within an initializer.
template <class Widget>
Widget* named(Widget* widget, const char* name)
{
    widget->setObjectName(name);
    return widget;
}

DecimalField* createLengthField(const char* name, double maximum, const QString& toolTip = {})
{
    auto* const field = named(new DecimalField, name);
    field->setRange(0, maximum);
    field->setToolTip(toolTip);
    field->setSuffix(' ' + MeasureSystem::getInstance()->getMeasureExtension());
    return field;
}

} // namespace

PageSetupDialog::PageSetupDialog(QWidget* parent, Qt::WindowFlags flags)
    : QDialog(parent, flags)
    , mp_Formats(named(new QComboBox, "cbPageSize"))
    , mp_Width(createLengthField("sbWidth", MaxSize))
    , mp_Height(createLengthField("sbHeight", MaxSize))
    , mp_Portrait(named(new QRadioButton(tr("Portrait")), "chkPortrait"))
    , mp_Landscape(named(new QRadioButton(tr("Landscape")), "chkLandscape"))
    , mp_Top(createLengthField("sbTop", MaxMargin, tr("Top")))
    , mp_Left(createLengthField("sbLeft", MaxMargin, tr("Left")))
    , mp_Right(createLengthField("sbRight", MaxMargin, tr("Right")))
    , mp_Bottom(createLengthField("sbBottom", MaxMargin, tr("Bottom")))
{
    setWindowTitle(tr("Dialog"));
    auto* const buttons = named(new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel), "buttonBox");
    auto* const grid = new QGridLayout(this);
    grid->addWidget(createFormatBox(), 0, 0, 1, 2);
    grid->addWidget(createOrientationBox(), 1, 0);
    grid->addWidget(createMarginBox(), 1, 1);
    grid->addWidget(buttons, 2, 0, 1, 2);
    resize(411, 260);

    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    // Connected only after createFormatBox has filled the list, because the first item added
    // already changes the current index.
    connect(mp_Formats, qOverload<int>(&QComboBox::currentIndexChanged), this, &PageSetupDialog::pageSizeChanged);
    // One button is enough: the two exclude each other, so every switch toggles this one once.
    // With both connected, the size would be turned twice and end as it began.
    connect(mp_Landscape, &QRadioButton::toggled, this, &PageSetupDialog::orientationChanged);
    const std::array lengths{mp_Width, mp_Height, mp_Top, mp_Left, mp_Right, mp_Bottom};
    // Each change of text checks all six fields again, since one that cannot be read is enough to
    // disable OK. The lambda holds a copy of the array, which is local to the constructor.
    for (const DecimalField* const length : lengths)
        connect(length->lineEdit(), &QLineEdit::textChanged, this,
                [=, ok = buttons->button(QDialogButtonBox::Ok)] { ok->setEnabled(zeb::gui::areRead(lengths)); });
    for (const DecimalField* const side : {mp_Width, mp_Height})
        connect(side, qOverload<double>(&QDoubleSpinBox::valueChanged), this, &PageSetupDialog::sizeChanged);
}

QGroupBox* PageSetupDialog::createFormatBox()
{
    // The sizes go through the same conversion as those of a page, so that findData can find them
    // by comparison.
    for (const PaperFormat& format : Formats)
        mp_Formats->addItem(format.name, QSizeF(measure(format.width), measure(format.height)));
    // It has no size, so that choosing it changes nothing, and it must stay last, where
    // sizeChanged expects it.
    mp_Formats->addItem("Custom");

    auto* const box = new QGroupBox(tr("Pageformat"));
    auto* const grid = new QGridLayout(box);
    grid->addWidget(new QLabel(tr("Pagesize:")), 0, 0);
    grid->addWidget(mp_Formats, 0, 1, 1, 3);
    grid->addWidget(new QLabel(tr("Width:")), 1, 0);
    grid->addWidget(mp_Width, 1, 1);
    grid->addWidget(new QLabel(tr("Height:")), 1, 2, Qt::AlignRight);
    grid->addWidget(mp_Height, 1, 3);
    return box;
}

// The buttons exclude each other because they share this box as their parent.
QGroupBox* PageSetupDialog::createOrientationBox()
{
    auto* const box = new QGroupBox(tr("Orientation"));
    auto* const rows = new QVBoxLayout(box);
    rows->addWidget(mp_Portrait);
    rows->addWidget(mp_Landscape);
    return box;
}

// Four columns, with each field two wide, form a cross: top and bottom in the middle, left and
// right at the sides.
QGroupBox* PageSetupDialog::createMarginBox()
{
    auto* const box = new QGroupBox(tr("Margin"));
    auto* const grid = new QGridLayout(box);
    grid->addWidget(mp_Top, 0, 1, 1, 2);
    grid->addWidget(mp_Left, 1, 0, 1, 2);
    grid->addWidget(mp_Right, 1, 2, 1, 2);
    grid->addWidget(mp_Bottom, 2, 1, 1, 2);
    return box;
}

bool PageSetupDialog::exec(Page* page)
{
    mp_Top->setValue(measure(page->getMarginTop()));
    mp_Left->setValue(measure(page->getMarginLeft()));
    mp_Right->setValue(measure(page->getMarginRight()));
    mp_Bottom->setValue(measure(page->getMarginBottom()));
    showSize({measure(page->getPageWidth()), measure(page->getPageHeight())});
    // Calls the exec of QDialog, which the class brings in beside its own.
    if (exec() != Accepted)
        return false;
    page->setPageSize(readMillimetres(mp_Width), readMillimetres(mp_Height));
    // The order is top, right, bottom, left, unlike that of the lines above.
    page->setMargin(readMillimetres(mp_Top), readMillimetres(mp_Right), readMillimetres(mp_Bottom),
                    readMillimetres(mp_Left));
    return true;
}

// The cast brings the field's double to the precision of the formats: 215.9 as a double is not
// equal to 215.9f, and Letter would never be recognized.
QSizeF PageSetupDialog::getSize() const
{
    return {float(mp_Width->value()), float(mp_Height->value())};
}

void PageSetupDialog::showSize(const QSizeF& size)
{
    // Otherwise sizeChanged would run between the two calls: turning 210 x 297 would pass through
    // 297 x 297 and pick a wrong format for a moment.
    const QSignalBlocker width(mp_Width), height(mp_Height);
    mp_Width->setValue(size.width());
    mp_Height->setValue(size.height());
    sizeChanged();
}

// Works out the orientation and the format from the two fields. 297 x 210 is landscape, is looked
// up as 210 x 297 and gives DIN A4. A square counts as portrait, and a size that is not in the
// list selects the last entry.
void PageSetupDialog::sizeChanged()
{
    const QSizeF size = getSize();
    const bool isLandscape = size.width() > size.height();
    // Unblocked, the button would turn the page again and the list would overwrite the size just
    // read.
    const QSignalBlocker landscape(mp_Landscape), formats(mp_Formats);
    (isLandscape ? mp_Landscape : mp_Portrait)->setChecked(true);
    const int format = mp_Formats->findData(isLandscape ? size.transposed() : size);
    mp_Formats->setCurrentIndex(format >= 0 ? format : mp_Formats->count() - 1);
}

void PageSetupDialog::orientationChanged()
{
    showSize(getSize().transposed());
}

// Keeps the orientation: DIN A5 chosen in landscape gives 210 x 148. The entry without a size ends
// at the check.
void PageSetupDialog::pageSizeChanged(int index)
{
    const QSizeF size = mp_Formats->itemData(index).toSizeF();
    if (size.isValid())
        showSize(mp_Landscape->isChecked() ? size.transposed() : size);
}

} // namespace zeb::diagram::report::gui
