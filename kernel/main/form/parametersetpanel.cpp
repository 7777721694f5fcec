/*
 * Lays out the editors of a parameter set in a grid, each with its name on the left and a hint
 * below that holds either its description or an error. Parameters that are not visible get no row
 * and are set to their default texts. check() tests all rows and writes nothing itself;
 * setParameters() then writes the texts without reporting failures, so check() belongs before it.
 * getEnteredTexts() and followDefaults() exchange texts in row order, which lets a caller renew
 * defaults without losing the user's changes.
 */
#include "kernel/main/form/parametersetpanel.h"

#include "kernel/main/form/parameterpanel.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/parameter/checkedparameter.h"

#include <QGridLayout>
#include <QLabel>
#include <QRegularExpression>
#include <QScrollArea>
#include <QTimer>

namespace zeb::main {

namespace {

constexpr int GapBetweenRows = 8;
constexpr int GapAfterLabels = 12;

/// Check boxes and lists tell by themselves what hints such as "0=false, 1=true" tell whoever writes the command.
QString describe(const AbstractParameter& parameter)
{
    // Matches hints for exactly two choices, such as "(0=false, 1=true)", "off=0, on=1" or
    // "0(off), 1(on)". In "0=a, 1=blue, 2=c" the comma after the second choice rules out a match;
    // the possessive \w++ keeps the search from settling for "1=blu".
    static const QRegularExpression numbers("\\(?[01]=\\w++,\\s*[01]=\\w++\\)?:?(?!,)"
                                            "|\\w+=[01],\\s*\\w+=[01]"
                                            "|[01]\\([^)]*\\),?\\s*[01]\\([^)]*\\)");
    QString text = parameter.getParameterDescription();
    const ParameterPanelFactory* const editors = parameter.getParameterPanelFactory();
    const bool tellsItself = parameter.getType() == typeid(bool) || (editors && !editors->getChoices().isEmpty());
    if (!tellsItself || !text.contains(numbers))
        return text;
    text = text.remove(numbers).simplified();
    // The hint may have stood at the start: "0=false, 1=true: show the grid" leaves "show the
    // grid", which needs a new capital.
    return text.left(1).toUpper() + text.mid(1);
}

} // namespace

ParameterSetPanel::ParameterSetPanel(const std::deque<AbstractParameter*>& parameters)
{
    auto* const grid = new QGridLayout(this);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setHorizontalSpacing(GapAfterLabels);
    grid->setVerticalSpacing(2);
    grid->setColumnStretch(1, 1);
    for (AbstractParameter* parameter : parameters) {
        if (parameter->isVisible())
            addRow(grid, parameter);
        else
            m_HiddenParameters.push_back(parameter);
    }
    if (m_Rows.empty())
        grid->addWidget(new QLabel(tr("There is nothing to enter.")), 0, 0);
}

/// The panel itself stays behind, hidden: its editor takes part in the form.
void ParameterSetPanel::addRow(QGridLayout* grid, AbstractParameter* parameter)
{
    ParameterPanel* const panel = ParameterPanel::create(parameter);
    panel->setParent(this);
    panel->hide();
    QWidget* const editor = panel->getEditorWidget();

    auto* const label = new QLabel(parameter->getParameterName());
    label->setBuddy(editor);
    auto* const hint = new QLabel;
    hint->setWordWrap(true);
    hint->setContentsMargins(0, 0, 0, GapBetweenRows);

    // Each parameter takes two grid lines, editor and hint, so the next call starts below both.
    const int line = grid->rowCount();
    grid->addWidget(label, line, 0);
    grid->addWidget(editor, line, 1);
    grid->addWidget(hint, line + 1, 1);
    // Keeps the distance to the next field even when the hint is hidden.
    grid->setRowMinimumHeight(line + 1, GapBetweenRows);

    // The first editor receives the focus that is given to the whole panel.
    if (!focusProxy())
        setFocusProxy(editor);
    const Row row{panel, hint};
    m_Rows.push_back(row);
    showDescription(row);
    // The row is captured by value, because m_Rows may move its elements while it grows. An edit
    // replaces an error by the description until the next check().
    connect(panel, &ParameterPanel::edited, this, [row] { showDescription(row); });
    connect(panel, &ParameterPanel::editingFinished, panel, &ParameterPanel::confirmParameter);
}

void ParameterSetPanel::updateWidgets()
{
    for (const Row& row : m_Rows)
        row.panel->updateWidget();
}

bool ParameterSetPanel::check()
{
    // All rows are visited even after a fault, so that the user sees all errors at once, while the
    // focus goes to the first.
    const Row* firstWrong = nullptr;
    for (const Row& row : m_Rows) {
        const QString fault = findFault(*row.panel);
        if (fault.isEmpty()) {
            showDescription(row);
            continue;
        }
        showError(row, fault);
        if (!firstWrong)
            firstWrong = &row;
    }
    if (firstWrong) {
        firstWrong->panel->getEditorWidget()->setFocus();
        // Later, when its page is shown and the explanation has its place.
        QTimer::singleShot(0, this, [this, row = *firstWrong] { scrollTo(row); });
    }
    return !firstWrong;
}

void ParameterSetPanel::scrollTo(const Row& row) const
{
    // Goes through all scroll areas around the panel, since they may be nested. The lower end of
    // the hint is brought into view first and the top of the editor last, so the field wins when
    // there is no room for both.
    for (QWidget* around = parentWidget(); around; around = around->parentWidget()) {
        auto* const area = qobject_cast<QScrollArea*>(around);
        if (!area)
            continue;
        const auto getHeightOf = [area](const QWidget* widget, QPoint point) {
            return widget->mapTo(area->widget(), point).y();
        };
        area->ensureVisible(0, getHeightOf(row.hint, row.hint->rect().bottomLeft()), 0, 0);
        area->ensureVisible(0, getHeightOf(row.panel->getEditorWidget(), {}), 0, 0);
    }
}

void ParameterSetPanel::setParameters()
{
    // Done at each call, so a value set elsewhere on a hidden parameter is replaced too.
    for (AbstractParameter* parameter : m_HiddenParameters)
        parameter->castString(parameter->getDefaultParameterForDefaultGUI());
    for (const Row& row : m_Rows)
        row.panel->setParameter();
}

QStringList ParameterSetPanel::getEnteredTexts() const
{
    QStringList texts;
    for (const Row& row : m_Rows)
        texts.append(row.panel->getEnteredText());
    return texts;
}

QStringList ParameterSetPanel::followDefaults(const QStringList& shownTexts)
{
    QStringList texts;
    for (const Row& row : m_Rows) {
        // The size of the new list is the index of the current row. A missing text counts as
        // empty.
        const bool isUntouched = row.panel->getEnteredText() == shownTexts.value(texts.size());
        if (isUntouched)
            row.panel->showDefault();
        // If "5" was shown and the default is now "7", an untouched field changes to "7". A field
        // with the user's "6" keeps it, yet "7" is returned as its new basis. The untouched text
        // is read back from the editor, which may write the default differently, such as "0.5" for
        // "0.50".
        texts.append(isUntouched ? row.panel->getEnteredText()
                                 : row.panel->getParameter()->getDefaultParameterForDefaultGUI());
    }
    return texts;
}

QString ParameterSetPanel::findFault(ParameterPanel& panel)
{
    // Conversion comes first, so the parameter's own check sees only texts that convert. An empty
    // result means no fault, hence getErrorText() must not be empty.
    if (!panel.confirmParameter())
        return panel.getErrorText();
    const auto* const checked = dynamic_cast<const CheckedParameter*>(panel.getParameter());
    return checked ? checked->findFault(panel.getEnteredText()) : QString();
}

void ParameterSetPanel::showError(const Row& row, const QString& error)
{
    row.hint->setText(error);
    row.hint->setStyleSheet("color: #bf3030");
    row.hint->show();
}

void ParameterSetPanel::showDescription(const Row& row)
{
    const QString description = describe(*row.panel->getParameter());
    // A description that is empty, "noDesc" or just the name again would add nothing, so the hint
    // is hidden.
    const bool tellsMore =
        !QStringList{"", "noDesc", row.panel->getParameter()->getParameterName()}.contains(description);
    row.hint->setText(description);
    row.hint->setStyleSheet("color: #6b7484");
    row.hint->setVisible(tellsMore);
}

} // namespace zeb::main
