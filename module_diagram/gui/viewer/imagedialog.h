#pragma once

#include "kernel/gui/zfiledialog.h"

class QLabel;
class QSpinBox;

namespace zeb::diagram::report::gui {

/// Asks for the file and the resolution of an image, and tells what it will take.
class ImageDialog : public zeb::util::ZFileDialog
{
    Q_OBJECT
public:
    /// Opens at 300 DPI, or the highest resolution that a picture of this size can have.
    ImageDialog(const QSizeF& inches, const QString& folderKey);

    int getDpi() const;

private:
    QLayout* createDpiRow();
    void updateLabel();

    QSizeF m_Inches;
    QSpinBox* mp_Dpi;
    QLabel* mp_Label;
};

} // namespace zeb::diagram::report::gui
