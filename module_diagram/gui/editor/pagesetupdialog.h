#pragma once

#include <QDialog>

class QComboBox;
class QDoubleSpinBox;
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
    QDoubleSpinBox* mp_Width;
    QDoubleSpinBox* mp_Height;
    QRadioButton* mp_Portrait;
    QRadioButton* mp_Landscape;
    QDoubleSpinBox* mp_Top;
    QDoubleSpinBox* mp_Left;
    QDoubleSpinBox* mp_Right;
    QDoubleSpinBox* mp_Bottom;
};

} // namespace zeb::diagram::report::gui
