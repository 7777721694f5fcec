#pragma once

#include <QStringList>
#include <QWidget>

#include <deque>
#include <vector>

class QGridLayout;
class QLabel;

namespace zeb::main {

class AbstractParameter;
class ParameterPanel;

/// The editors of a parameter set below each other, with their names. What does not convert, or
/// would be refused, is explained under its field.
class ParameterSetPanel : public QWidget
{
    Q_OBJECT
public:
    explicit ParameterSetPanel(const std::deque<AbstractParameter*>& parameters);

    /// Shows the values, or default texts where unset.
    void updateWidgets();
    /// Explains what is wrong, and takes the user to the first such field.
    bool check();
    /// Writes what the user entered into the parameters; those that are not visible get their default texts.
    void setParameters();
    QStringList getEnteredTexts() const;
    /// Shows the default texts of today in all fields that still hold these texts. Returns the texts from which the
    /// user's changes count now.
    QStringList followDefaults(const QStringList& shownTexts);

private:
    struct Row
    {
        ParameterPanel* panel;
        QLabel* hint;
    };

    void addRow(QGridLayout* grid, AbstractParameter* parameter);
    /// Brings the field and what is said about it into sight.
    void scrollTo(const Row& row) const;
    /// Empty when nothing is wrong with what was entered.
    static QString findFault(ParameterPanel& panel);
    static void showError(const Row& row, const QString& error);
    static void showDescription(const Row& row);

    std::vector<AbstractParameter*> m_HiddenParameters;
    std::vector<Row> m_Rows;
};

} // namespace zeb::main
