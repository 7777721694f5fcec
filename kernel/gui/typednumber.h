#pragma once

#include <QString>

#include <optional>

class QLineEdit;

namespace zeb::gui {

/// A number that a user has typed, as commands write it: 0,5 and 0.5 give 0.5. A single sign is the decimal one;
/// signs between thousands go where there is no other reading, as in 1.234,5 and 1,234,567. All else stays as it is.
QString withDecimalPoint(const QString& typed);

/// None unless it is a finite number.
std::optional<double> readTypedNumber(const QString& typed);

/// The number in the line gets its point when the user has typed it.
void showDecimalPoint(QLineEdit* line);

} // namespace zeb::gui
