/*
 * Extends a file dialog for saving pictures with a choice of resolution and a line that tells the
 * resulting size and memory. Slider and number field hold the same value, and the field is the one
 * that is read. The size of the picture in inches limits the range, so that its longest side stays
 * within what a painter can reach.
 */
#include "module_diagram/gui/viewer/imagedialog.h"

#include "kernel/gui/typedfield.h"
#include "module_diagram/report/formexport.h"
#include "module_grab/imagefile.h"

#include <QGridLayout>
#include <QLabel>
#include <QSlider>

namespace zeb::diagram::report::gui {

namespace {

/// In pixels: a painter reaches no further.
constexpr double LongestSide = 32750;
/// As fine as print.
constexpr int UsualDpi = 300;

int findMaxDpi(const QSizeF& inches)
{
    // The last entry keeps a tiny or empty picture from dividing by zero or exceeding an int: the
    // quotient is then at most half the largest int.
    const double side = std::max({inches.width(), inches.height(), LongestSide / std::numeric_limits<int>::max() * 2});
    // A longest side of 10 inches allows 3275 DPI, one of 200 inches 163. Beyond 32750 inches the
    // quotient is cut to 0 and raised to 1.
    return std::max(1, int(LongestSide / side));
}

} // namespace

ImageDialog::ImageDialog(const QSizeF& inches, const QString& folderKey)
    : ZFileDialog(AcceptSave, tr("Save Image"),
                  QStringList{"SVG-File (*.svg)", "PDF-File (*.pdf)"} + zeb::grab::createImageFilters(), folderKey)
    , m_Inches(inches)
    , mp_Dpi(new zeb::gui::IntegerField)
    , mp_Label(new QLabel)
{
    // The cast needs the base dialog to be laid out in a grid.
    auto* const grid = static_cast<QGridLayout*>(layout());
    grid->addLayout(createDpiRow(), 5, 1);
    grid->addWidget(mp_Label, 6, 1);
    connect(mp_Dpi, qOverload<int>(&QSpinBox::valueChanged), this, &ImageDialog::updateLabel);
    // The field got its value before the connection was made, so the first text is set by hand.
    updateLabel();
}

int ImageDialog::getDpi() const
{
    return mp_Dpi->value();
}

QLayout* ImageDialog::createDpiRow()
{
    auto* const slider = new QSlider(Qt::Horizontal);
    mp_Dpi->setRange(1, findMaxDpi(m_Inches));
    slider->setRange(1, mp_Dpi->maximum());
    mp_Dpi->setToolTip(tr("Dots per inch, number of individual dots that can be placed in a line within the span of 1 "
                          "inch (2.54 cm)"));
    slider->setToolTip(mp_Dpi->toolTip());
    connect(slider, &QSlider::valueChanged, mp_Dpi, &QSpinBox::setValue);
    // The two connections do not chase each other, since setValue() emits nothing when the value
    // stays the same.
    connect(mp_Dpi, qOverload<int>(&QSpinBox::valueChanged), slider, &QSlider::setValue);
    mp_Dpi->setValue(UsualDpi); // or the most that there is

    auto* const row = new QHBoxLayout;
    row->addWidget(new QLabel(tr("DPI: ")));
    row->addWidget(slider);
    row->addWidget(mp_Dpi);
    return row;
}

void ImageDialog::updateLabel()
{
    // 10 x 5 inches at 300 DPI make 3000 x 1500 pixels. The shift by 20 below divides the estimate
    // by 1048576.
    const QSizeF pixels = m_Inches * getDpi();
    mp_Label->setText(tr("Imagesize: %1 x %2 Pixel; needed memory %3 MiB")
                          .arg(int(pixels.width()))
                          .arg(int(pixels.height()))
                          .arg(quint64(estimateImageMemory(m_Inches, getDpi())) >> 20));
}

} // namespace zeb::diagram::report::gui
