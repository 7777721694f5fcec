#pragma once

#include "kernel/main/abstractparameter.h"

#include <QWidget>

#include <list>

class QComboBox;

namespace zeb::main {

/// Edits one parameter.
class ParameterPanel : public QWidget
{
    Q_OBJECT
public:
    explicit ParameterPanel(AbstractParameter* parameter);
    ~ParameterPanel() override;

    /// Takes over what the user entered; false when it does not convert.
    virtual bool confirmParameter();
    /// Writes it into the parameter.
    virtual void setParameter();
    /// The editor without its label.
    virtual QWidget* getEditorWidget() const;
    /// Shows the parameter's value.
    virtual void updateWidget();

signals:
    /// May come several times, also while a dialog of the panel is open.
    void editingFinished(AbstractParameter* parameter);

protected:
    AbstractParameter* mp_Parameter;
    QWidget* mp_Editor;
};

/// Copies the texts when made and at updateWidget().
class ComboBoxParameterPanel : public ParameterPanel
{
    Q_OBJECT
public:
    ComboBoxParameterPanel(AbstractParameter* parameter, std::list<QString>& texts);

    bool confirmParameter() override;
    void setParameter() override;
    void updateWidget() override;

private:
    std::list<QString>& m_Texts;
    QComboBox* mp_ComboBox;
};

} // namespace zeb::main
