#pragma once

#include <QString>
#include <QWidget>

#include <deque>
#include <vector>

class QFormLayout;
class QLabel;

namespace zeb::main {

class AbstractParameter;
class ParameterPanel;

/// The editors of a parameter set below each other, with their names. What does not convert is
/// explained under its field.
class ParameterSetPanel : public QWidget
{
    Q_OBJECT
public:
    explicit ParameterSetPanel(const std::deque<AbstractParameter*>& parameters);

    /// Shows the values, or default texts where unset.
    void updateWidgets();
    /// Writes what the user entered into the parameters; false when a text does not convert, and
    /// nothing changed.
    bool confirm();
    /// One for each visible parameter.
    std::vector<QString> getEnteredTexts() const;

private:
    struct Row
    {
        ParameterPanel* panel;
        QLabel* hint;
    };

    void addRow(QFormLayout* form, AbstractParameter* parameter);
    static void showError(const Row& row);
    static void showDescription(const Row& row);

    std::vector<Row> m_Rows;
};

} // namespace zeb::main
