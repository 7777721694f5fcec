#pragma once

#include "module_diagram/report/elements/elementtext.h"
#include "module_diagram/report/script/scriptobject.h"

namespace zeb::diagram::report {

class ScriptElement : public ScriptObject<Element>
{
    Q_OBJECT
public:
    using ScriptObject::ScriptObject;

public slots:
    QScriptValue clone() const { return toValue(m_Object->clone()); }
    QString id() const { return m_Object->getId(); }
    float x() const { return m_Object->getX(); }
    float y() const { return m_Object->getY(); }
    float width() const { return m_Object->getWidth(); }
    float height() const { return m_Object->getHeight(); }
    void setX(float x) { m_Object->setX(x); }
    void setY(float y) { m_Object->setY(y); }
    void setWidth(float width) { m_Object->setWidth(width); }
    void setHeight(float height) { m_Object->setHeight(height); }
    void setVisible(bool visible = true) { m_Object->setVisible(visible); }
};

class ScriptText : public ScriptElement
{
    Q_OBJECT
public:
    explicit ScriptText(ElementText* text);

public slots:
    void setText(const QString& text) { mp_Text->setText(text); }
    /// A whole HTML document.
    QString getText() const;
    void replace(const QString& search, const QString& value) { setText(getText().replace(search, value)); }

private:
    ElementText* mp_Text;
};

} // namespace zeb::diagram::report
