#pragma once

#include <QAbstractSpinBox>

#include <boost/function.hpp>

namespace zeb::gui {

/// A spin box that keeps the number exactly as it was typed, and may be empty or wrong while the
/// user is editing. The keys and buttons change the last decimal place that is shown.
class NumberField : public QAbstractSpinBox
{
    Q_OBJECT
public:
    /// Steps stop where the number is no longer accepted.
    explicit NumberField(const boost::function<bool(const QString&)>& isAccepted, QWidget* parent = nullptr);

    void setText(const QString& text);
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
