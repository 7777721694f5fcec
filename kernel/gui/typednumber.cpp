/*
 * Brings typed numbers into the form with a decimal point, for conversion or for display in a line
 * edit.
 */
#include "kernel/gui/typednumber.h"

#include <QLineEdit>
#include <QRegularExpression>

#include <cmath>

namespace zeb::gui {

QString withDecimalPoint(const QString& typed)
{
    // After the thousands comes the other sign, or theirs has come twice.
    static const QRegularExpression thousands(
        R"(^[+-]?[1-9]\d{0,2}([.,])\d{3}(?:(?:\1\d{3})*(?!\1)[.,]\d*|(?:\1\d{3})+)$)");
    QString number = typed.trimmed();
    // 1.234,5 loses its point here and becomes 1234.5 below. 1.234 does not match, so its point
    // stays the decimal one.
    if (const auto match = thousands.match(number); match.hasMatch())
        number.remove(match.captured(1));
    if (number.count('.') + number.count(',') == 1)
        number.replace(',', '.');
    return number;
}

std::optional<double> readTypedNumber(const QString& typed)
{
    bool isNumber = false;
    const double number = withDecimalPoint(typed).toDouble(&isNumber);
    return isNumber && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

void showDecimalPoint(QLineEdit* line)
{
    // An unchanged text is not set again, since setText() clears the undo history.
    QObject::connect(line, &QLineEdit::editingFinished, line, [line] {
        if (const QString number = withDecimalPoint(line->text()); number != line->text())
            line->setText(number);
    });
}

} // namespace zeb::gui
