#pragma once

#include "kernel/gui/typedfield.h"

#include <QDialog>

class QComboBox;
class QGroupBox;
class QRadioButton;

namespace zeb::diagram::report {
class Page;
}

namespace zeb::diagram::report::gui {

/// Size, orientation and margins of a page, in the user's unit.
class PageSetupDialog : public QDialog
{
    Q_OBJECT
public:
    explicit PageSetupDialog(QWidget* parent = nullptr, Qt::WindowFlags flags = {});

    using QDialog::exec;
    /// False, and the page stays as it is, when the user cancels.
    bool exec(Page* page);

private slots:
    void orientationChanged();
    void sizeChanged();
    void pageSizeChanged(int index);

private:
    QGroupBox* createFormatBox();
    QGroupBox* createOrientationBox();
    QGroupBox* createMarginBox();
    QSizeF getSize() const;
    void showSize(const QSizeF& size);

    QComboBox* mp_Formats;
    zeb::gui::DecimalField* mp_Width;
    zeb::gui::DecimalField* mp_Height;
    QRadioButton* mp_Portrait;
    QRadioButton* mp_Landscape;
    zeb::gui::DecimalField* mp_Top;
    zeb::gui::DecimalField* mp_Left;
    zeb::gui::DecimalField* mp_Right;
    zeb::gui::DecimalField* mp_Bottom;
};

} // namespace zeb::diagram::report::gui
