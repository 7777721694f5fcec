/*
 * Holds a number as the text that was typed, and steps it by its last shown decimal place. Typing
 * and an accepted step both emit edited(); setText() does not, since QLineEdit sends textEdited
 * for the user's changes alone. The function given by the owner judges the stepped text, both
 * before a step is taken and when the buttons are enabled.
 */
#include "kernel/gui/numberfield.h"

#include "kernel/gui/typednumber.h"
#include "kernel/gui/wheelguard.h"

#include <QLineEdit>

#include <cmath>

namespace zeb::gui {

namespace {

/// Beyond it a double has no exact decimal places to step.
constexpr int MaximumPlaces = 15;

/// Digits after the decimal point.
int countDecimalPlaces(const QString& number)
{
    const int point = number.indexOf('.');
    return point < 0 ? 0 : number.size() - point - 1;
}

} // namespace

NumberField::NumberField(const boost::function<bool(const QString&)>& isAccepted, QWidget* parent)
    : QAbstractSpinBox(parent)
    , m_IsAccepted(isAccepted)
{
    guardWheel(this);
    connect(lineEdit(), &QLineEdit::textEdited, this, &NumberField::edited);
    showDecimalPoint(lineEdit());
}

void NumberField::setText(const QString& text)
{
    lineEdit()->setText(text);
}

QString NumberField::getNumber() const
{
    return withDecimalPoint(text());
}

void NumberField::stepBy(int steps)
{
    const QString text = getSteppedText(steps);
    if (!m_IsAccepted(text))
        return;
    setText(text);
    selectAll();
    emit edited();
}

QAbstractSpinBox::StepEnabled NumberField::stepEnabled() const
{
    StepEnabled enabled = StepNone;
    if (m_IsAccepted(getSteppedText(1)))
        enabled |= StepUpEnabled;
    if (m_IsAccepted(getSteppedText(-1)))
        enabled |= StepDownEnabled;
    return enabled;
}

QString NumberField::getSteppedText(int steps) const
{
    const QString number = getNumber();
    const double value = number.toDouble();
    // Here a step is a tenth of the value: 2e-7 goes up to 2.2e-7.
    if (number.contains('e', Qt::CaseInsensitive) || countDecimalPlaces(number) > MaximumPlaces)
        return QString::number(value * (1 + 0.1 * steps), 'g', MaximumPlaces);

    const int places = countDecimalPlaces(number);
    // "1.50" goes up to "1.51" and keeps its two places. An empty field counts as 0 and goes up to
    // "1".
    return QString::number(value + steps * std::pow(10, -places), 'f', places);
}

} // namespace zeb::gui
