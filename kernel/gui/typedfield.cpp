/*
 * Tells a text that is still being typed from a finished number in a spin box. Edits go through
 * validate() and read(), and an acceptable text becomes the value, while m_Former holds the number
 * to fall back on. The modified flag of the line edit marks typing in progress: showValue() and
 * the valueChanged handler depend on it, and endTyping() clears it. The red colour follows
 * textChanged, which tellEndOfRed() emits where Qt stays silent.
 */
#include "kernel/gui/typedfield.h"

#include "kernel/gui/typednumber.h"
#include "kernel/log/warn.h"

#include <QFocusEvent>
#include <QLineEdit>
#include <QLocale>
#include <QToolTip>

#include <algorithm>
#include <limits>

namespace zeb::gui {

namespace {

constexpr int LeastPlaces = 2;
/// Nobody types more digits. A number that needs more was converted, and is shown with fewer.
constexpr int MostTypedDigits = 12;
constexpr int ConvertedDigits = 6;

double roundToDigits(double value, int digits)
{
    return QString::number(value, 'g', digits).toDouble();
}

QString toText(double value)
{
    // A value that survives rounding to 12 digits is shown as it is, such as 0.125. The result of
    // 25.4 / 3 does not survive it and appears as 8.46667.
    const double shown = roundToDigits(value, MostTypedDigits) == value ? value : roundToDigits(value, ConvertedDigits);
    QString text = QString::number(shown, 'f', QLocale::FloatingPointShortest);
    if (!text.contains('.'))
        text += '.';
    // This pads but never cuts: 5 has become "5." and ends as 5.00, while 0.125 keeps its three
    // places.
    return text.leftJustified(text.indexOf('.') + 1 + LeastPlaces, '0');
}

QString toText(int value)
{
    return QString::number(value);
}

// The second argument is there for its type alone, by which read() gets the overload for its kind
// of field.
std::optional<double> toValue(const QString& number, double)
{
    return readTypedNumber(number);
}

std::optional<int> toValue(const QString& number, int)
{
    bool isNumber = false;
    // A text such as 1,234 turns into 1.234, which is no integer, so it is refused instead of
    // being cut to 1.
    const int value = withDecimalPoint(number).toInt(&isNumber);
    return isNumber ? std::optional(value) : std::nullopt;
}

// From 1/3 a step of 1 leads to 1.333333, and 0.1 with a step of 0.2 gives 0.3.
double addSteps(double value, double steps)
{
    // As it is shown, and without the noise of the sum.
    return roundToDigits(toText(value).toDouble() + steps, MostTypedDigits);
}

int addSteps(int value, int steps)
{
    return value + steps;
}

} // namespace

template <class SpinBox>
TypedField<SpinBox>::TypedField(QWidget* parent)
    : SpinBox(parent)
    , m_Former(this->value())
{
    // Otherwise the spin box would round.
    if constexpr (std::is_same_v<SpinBox, QDoubleSpinBox>)
        this->setDecimals(std::numeric_limits<int>::max());
    QObject::connect(this, qOverload<Value>(&SpinBox::valueChanged), this, [this](Value value) {
        m_IsOvertaken = false;
        // While the user types, m_Former keeps the number from before. A number set by the program
        // leaves the text unmodified and so becomes the former one at once.
        if (!lineEdit()->isModified())
            m_Former = value;
        tellEndOfRed();
    });
    QObject::connect(lineEdit(), &QLineEdit::textChanged, this, [this] {
        if (m_IsRed == !this->hasAcceptableInput())
            return;
        m_IsRed = !m_IsRed;
        QPalette colors;
        if (m_IsRed)
            colors.setColor(QPalette::Text, "#bf3030");
        lineEdit()->setPalette(colors);
    });
}

template <class SpinBox>
void TypedField<SpinBox>::showValue(Value value)
{
    if (value == this->value() && !m_IsOvertaken)
        return;
    // Say 5 was shown, the user has typed 7, and 9 arrives: m_Former becomes 9 and the 7 stays. If
    // the field then loses the focus, endTyping() sets 9. If the user types another number first,
    // valueChanged clears m_IsOvertaken and the typed number wins.
    m_Former = value;
    // It may have changed, and back, while the user was typing.
    if (value == this->value())
        m_IsOvertaken = false;
    else if (lineEdit()->isModified())
        m_IsOvertaken = true;
    else
        this->setValue(value);
}

template <class SpinBox>
void TypedField<SpinBox>::stepBy(int steps)
{
    if (!this->hasAcceptableInput())
        return refuse();
    this->setValue(addSteps(this->value(), steps * this->singleStep()));
    endTyping();
    this->selectAll();
}

template <class SpinBox>
QValidator::State TypedField<SpinBox>::validate(QString& text, int& position) const
{
    if (isSpecial(text))
        return QValidator::Acceptable;
    const QString number = getNumber(text);
    // A part of the unit does not go alone.
    const QString unit = this->prefix() + this->suffix();
    // With the suffix " mm", deleting the last letter would leave "5 m", and Invalid makes Qt
    // reject that edit. Spaces may pass, since a unit can begin with one.
    if (std::any_of(number.begin(), number.end(), [&](QChar c) { return !c.isSpace() && unit.contains(c); }))
        return QValidator::Invalid;
    // Someone may type after the unit.
    const QString whole = this->prefix() + number + this->suffix();
    // A 2 typed at the end of "5 mm" gives "52 mm", and the cursor moves from 5 back to 2, just
    // before the unit.
    if (text != whole) {
        text = whole;
        position = std::clamp(position, this->prefix().size(), whole.size() - this->suffix().size());
    }
    // Intermediate lets an unreadable text stand in the field, where Invalid would reject the
    // edit.
    return read(number) ? QValidator::Acceptable : QValidator::Intermediate;
}

template <class SpinBox>
void TypedField<SpinBox>::fixup(QString& text) const
{
    // Qt calls this for a text that is not acceptable. read() recognises the text of m_Former, so
    // the number returns with all its digits.
    text = this->prefix() + textFromValue(m_Former) + this->suffix();
}

template <class SpinBox>
auto TypedField<SpinBox>::valueFromText(const QString& text) const -> Value
{
    return isSpecial(text) ? this->minimum() : read(getNumber(text)).value_or(m_Former);
}

template <class SpinBox>
QString TypedField<SpinBox>::textFromValue(Value value) const
{
    return toText(value);
}

template <class SpinBox>
void TypedField<SpinBox>::focusOutEvent(QFocusEvent* event)
{
    if (this->hasAcceptableInput()) {
        SpinBox::focusOutEvent(event);
        return endTyping();
    }
    const bool comesBack = event->reason() == Qt::PopupFocusReason || event->reason() == Qt::ActiveWindowFocusReason;
    // The base class may write the former number over an unacceptable text, so the text is saved,
    // and quoted by refuse(), before that call.
    const QString typed = lineEdit()->text();
    if (!comesBack)
        refuse();
    SpinBox::focusOutEvent(event);
    if (!comesBack)
        return endTyping();
    lineEdit()->setText(typed);
    // setText() clears this flag, and without it showValue() would write over the restored text.
    lineEdit()->setModified(true);
}

template <class SpinBox>
void TypedField<SpinBox>::keyPressEvent(QKeyEvent* event)
{
    const bool isReturn = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // A dialog would close with it.
    if (isReturn && !this->hasAcceptableInput())
        return refuse();
    SpinBox::keyPressEvent(event);
    if (isReturn)
        endTyping();
}

/// A text that stands for the minimum.
template <class SpinBox>
bool TypedField<SpinBox>::isSpecial(const QString& text) const
{
    // Without the first check an empty field would match a missing special text and count as the
    // minimum.
    return !text.isEmpty() && text == this->specialValueText();
}

template <class SpinBox>
QString TypedField<SpinBox>::getNumber(const QString& text) const
{
    QString number = text;
    // The unit goes wherever it stands and however often, so a number pasted together with its
    // unit does not end up with two.
    for (const QString& part : {this->prefix(), this->suffix()})
        if (!part.isEmpty())
            number.remove(part);
    return number;
}

// Known numbers come first: 1/3 is shown as 0.333333, and converting that text would lose the
// other digits. Only other numbers are checked against the range.
template <class SpinBox>
auto TypedField<SpinBox>::read(const QString& number) const -> std::optional<Value>
{
    // The text of a number can have fewer digits.
    for (const Value known : {this->value(), m_Former})
        if (number.trimmed() == toText(known))
            return known;
    const std::optional<Value> value = toValue(number, Value());
    return value && *value >= this->minimum() && *value <= this->maximum() ? value : std::nullopt;
}

// Explains the refusal but leaves the text alone; what becomes of it is up to the caller.
template <class SpinBox>
void TypedField<SpinBox>::refuse()
{
    const auto write = [](double limit) { return QString::number(limit, 'g', MostTypedDigits); };
    const QString reason = QObject::tr("\"%1\" is no number from %2 to %3.")
                               .arg(getNumber(lineEdit()->text()), write(this->minimum()), write(this->maximum()));
    zeb::log::warn(reason);
    QToolTip::showText(this->mapToGlobal(QPoint(0, this->height() / 2)), reason, this);
}

template <class SpinBox>
void TypedField<SpinBox>::endTyping()
{
    lineEdit()->setModified(false);
    // The valueChanged signal that this sets off also clears m_IsOvertaken.
    if (m_IsOvertaken)
        this->setValue(m_Former);
    // Read back from the field, because setValue() clamps to the range.
    m_Former = this->value();
    tellEndOfRed();
}

/// A spin box does not announce the texts that it writes itself.
template <class SpinBox>
void TypedField<SpinBox>::tellEndOfRed()
{
    if (m_IsRed && this->hasAcceptableInput())
        emit lineEdit()->textChanged(lineEdit()->text());
}

// The template's members are defined in this file, so a further kind of spin box needs its line
// here and in the header.
template class TypedField<QSpinBox>;
template class TypedField<QDoubleSpinBox>;

} // namespace zeb::gui
