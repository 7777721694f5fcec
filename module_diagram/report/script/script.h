#pragma once

#include "kernel/util/zmemorymanaged.h"

#include <QString>

class QScriptEngine;
class QXmlStreamWriter;

namespace zeb::diagram::report {

class ReportReader;

/// The text of a script, and when it is to run.
class Script : public zeb::util::ZMemoryManaged<Script>
{
public:
    /// Bits; a script with none never runs.
    enum EXECUTELEVEL { AFTER_LOAD = 1, AFTER_ADD = 2 };

    explicit Script(const QString& code = QString(), int level = AFTER_LOAD);
    Script* clone() const { return new Script(*this); }

    QString getCode() const { return m_Code; }
    void setCode(const QString& code) { m_Code = code; }
    int getExecuteLevel() const { return m_Level; }
    /// Appends the trimmed text.
    Script& operator+=(const QString& text);

    /// False, with a warning, when it throws; the exception goes no further.
    bool eval(QScriptEngine* engine) const;

    /// Starts on the tag "script"; null when the input ends before it does.
    static Script* load(ReportReader& reader);
    /// The first script in the text, which may name no file; null when there is none.
    static Script* load(const QString& xml);
    /// A built-in script; its code is empty when there is none of that name.
    static Script* loadFromResource(const QString& name);
    bool save(QXmlStreamWriter& writer) const;

private:
    QString m_Code;
    int m_Level;
};

} // namespace zeb::diagram::report
