#pragma once

#include "kernel/main/parameter/abstractparameter.h"

#include <QPointer>
#include <QWidget>

#include <boost/function.hpp>

#include <list>
#include <utility>
#include <vector>

class QComboBox;

namespace zeb::main {

/// Edits one parameter. A new panel shows the default text of its parameter.
class ParameterPanel : public QWidget
{
    Q_OBJECT
public:
    explicit ParameterPanel(AbstractParameter* parameter);
    ~ParameterPanel() override;

    /// The panel that the parameter's factory makes, else one that suits its type.
    static ParameterPanel* create(AbstractParameter* parameter);

    /// Takes over what the user entered; false when it does not convert.
    virtual bool confirmParameter();
    /// Asks when a command that runs with it costs the user something; false when he does not want that.
    virtual bool mayRun();
    /// Writes it into the parameter.
    virtual void setParameter();
    /// The editor without its label.
    virtual QWidget* getEditorWidget() const;
    /// Shows the parameter's value.
    virtual void updateWidget();
    /// Shows its default text, as a new panel does.
    void showDefault();

    /// Something that the panel offers has changed; what the user entered stays.
    virtual void refresh();

    AbstractParameter* getParameter() const;
    /// As a text of the parameter; nothing is written yet.
    virtual QString getEnteredText() const;
    /// Tells the user what to enter when the text does not convert.
    virtual QString getErrorText() const;

signals:
    /// May come several times, also while a dialog of the panel is open.
    void editingFinished(AbstractParameter* parameter);
    /// With every change that the user makes.
    void edited();

protected:
    /// Fills the panel with the editor, which others may take out again.
    void setEditor(QWidget* editor);
    virtual void showText(const QString& text);

    AbstractParameter* mp_Parameter;
    QPointer<QWidget> mp_Editor;
};

/// Copies the texts when made and at updateWidget().
class ComboBoxParameterPanel : public ParameterPanel
{
    Q_OBJECT
public:
    /// What an entry shows, and what it stores.
    using Entries = std::vector<std::pair<QString, QString>>;

    ComboBoxParameterPanel(AbstractParameter* parameter, std::list<QString>& texts);
    ComboBoxParameterPanel(AbstractParameter* parameter, const Entries& entries);

    bool confirmParameter() override;
    void updateWidget() override;
    void refresh() override;
    QString getEnteredText() const override;
    QString getErrorText() const override;

protected:
    void showText(const QString& text) override;

private:
    ComboBoxParameterPanel(AbstractParameter* parameter, const boost::function<Entries()>& readEntries);
    void fill();

    boost::function<Entries()> m_ReadEntries;
    QComboBox* mp_ComboBox;
};

} // namespace zeb::main
