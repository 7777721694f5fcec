#pragma once

#include <QDoubleSpinBox>
#include <QSpinBox>

#include <algorithm>
#include <optional>

namespace zeb::gui {

/// A spin box that swallows nothing of what is typed or pasted. Numbers are read as withDecimalPoint() tells, kept with
/// all their digits, and shown with a point. What is no number, or out of the range, stays in red and changes nothing;
/// when the user leaves it so, the former number comes back.
template <class SpinBox>
class TypedField : public SpinBox
{
public:
    using Value = decltype(std::declval<SpinBox>().value());

    explicit TypedField(QWidget* parent = nullptr);

    /// Shows a number that has changed elsewhere. What the user is typing stays.
    void showValue(Value value);
    void stepBy(int steps) override;

    /// Tells of every change of the text. While it is not acceptable, a button that uses the number should be grey.
    using SpinBox::lineEdit;

protected:
    QValidator::State validate(QString& text, int& position) const override;
    void fixup(QString& text) const override;
    Value valueFromText(const QString& text) const override;
    QString textFromValue(Value value) const override;
    void focusOutEvent(QFocusEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    bool isSpecial(const QString& text) const;
    QString getNumber(const QString& text) const;
    std::optional<Value> read(const QString& number) const;
    void refuse();
    void endTyping();
    void tellEndOfRed();

    /// Before the user began to type, or newer.
    Value m_Former;
    /// The former number is newer than the one in the field.
    bool m_IsOvertaken = false;
    bool m_IsRed = false;
};

extern template class TypedField<QSpinBox>;
extern template class TypedField<QDoubleSpinBox>;

using IntegerField = TypedField<QSpinBox>;
using DecimalField = TypedField<QDoubleSpinBox>;

/// Whether none of them holds anything in red.
template <class Fields>
bool areRead(const Fields& fields)
{
    return std::all_of(std::begin(fields), std::end(fields), [](const auto* f) { return f->hasAcceptableInput(); });
}

} // namespace zeb::gui
