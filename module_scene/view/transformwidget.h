#pragma once

#include "kernel/main/parameter/parameterset.h"

namespace zeb::gui {

/// Sliders for how fast the mouse moves elements: a row for each parameter of the set.
class TransformWidget : public QWidget
{
    Q_OBJECT
public:
    /// The set has the speeds of the wheel, of the left and right buttons together, of the right and
    /// of the middle one, and outlives the widget.
    explicit TransformWidget(zeb::main::ParameterSet* set);
};

} // namespace zeb::gui
