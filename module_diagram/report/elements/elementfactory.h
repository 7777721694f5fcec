#pragma once

#include <QString>

#include <map>

class QScriptEngine;
class QXmlStreamReader;

namespace zeb::diagram::report {

class Element;

/// The kinds of elements by their XML tags.
class ElementFactory
{
public:
    typedef Element* (*CreateFunction)();

    static ElementFactory* getInstance();

    /// False when the tag is taken. Not while another thread reads reports.
    bool registerElement(const QString& tag, CreateFunction create);

    /// A new element, which the caller owns; null for an unknown tag.
    Element* createElement(const QString& tag) const;
    /// For the start tag on which the reader stands.
    Element* createElement(const QXmlStreamReader& reader) const;

    /// Lets scripts write "new ScriptText()", and "new ScriptElement()" for a group.
    static void registerScriptConstructors(QScriptEngine* engine);

private:
    ElementFactory();

    std::map<QString, CreateFunction> m_Kinds;
};

} // namespace zeb::diagram::report
