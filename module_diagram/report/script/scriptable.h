#pragma once

#include "kernel/util/zpointer.h"
#include "module_diagram/report/script/script.h"
#include "module_diagram/report/script/scriptableobject.h"

#include <vector>

namespace zeb::diagram::report {

class LoadVisitor;
class SaveVisitor;

/// An object of a report that carries scripts. A copy has its own.
class Scriptable : public ScriptableObject
{
public:
    Scriptable() = default;
    Scriptable(const Scriptable& other);

    void addScript(const zeb::util::ZPointer<Script>& script) { m_Scripts.push_back(script); }
    const std::vector<zeb::util::ZPointer<Script>>& getScripts() const { return m_Scripts; }

    /// Runs the scripts of this level with the object as "this", after those of its children.
    void executeScripts(QScriptEngine* engine, int level);

protected:
    virtual void callChildScripts(QScriptEngine*, int /*level*/) {}
    void clearScripts() { m_Scripts.clear(); }
    /// Adds the script on whose start tag the reader stands. Visitors may be null.
    void loadScript(ReportReader& reader, LoadVisitor* visitor);
    bool saveScripts(QXmlStreamWriter& writer, SaveVisitor* visitor) const;

private:
    std::vector<zeb::util::ZPointer<Script>> m_Scripts;
};

} // namespace zeb::diagram::report
