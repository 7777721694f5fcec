#pragma once

#include "kernel/gui/qcolorframe.h"

#include <QHBoxLayout>
#include <QLabel>

namespace zeb::gui::fittingtools {

/// The label at the left, the colour at the right.
inline QLayout* createColorRow(const QString& label, QColorFrame* color)
{
    auto* const row = new QHBoxLayout;
    row->addWidget(new QLabel(label));
    row->addStretch();
    row->addWidget(color);
    return row;
}

} // namespace zeb::gui::fittingtools
