#pragma once

#include <QAbstractSpinBox>

#include <boost/function.hpp>

namespace zeb::gui {

/// A spin box that keeps the digits exactly as they were typed, and may be empty or wrong. The keys and buttons change
/// the last decimal place that is shown.
class NumberField : public QAbstractSpinBox
{
    Q_OBJECT
public:
    /// Steps stop where the number is no longer accepted.
    explicit NumberField(const boost::function<bool(const QString&)>& isAccepted, QWidget* parent = nullptr);

    void setText(const QString& text);
    /// With a point, whatever was typed.
    QString getNumber() const;
    void stepBy(int steps) override;

signals:
    void edited();

protected:
    StepEnabled stepEnabled() const override;

private:
    QString getSteppedText(int steps) const;

    boost::function<bool(const QString&)> m_IsAccepted;
};

} // namespace zeb::gui
