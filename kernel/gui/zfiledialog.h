#pragma once

#include <QFileDialog>

namespace zeb::util {

/// The file dialog of all modules, used through QFileDialog's functions.
class ZFileDialog : public QFileDialog
{
    Q_OBJECT
public:
    explicit ZFileDialog(QWidget* parent = nullptr);
};

} // namespace zeb::util
