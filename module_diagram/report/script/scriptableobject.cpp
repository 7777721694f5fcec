#include "module_diagram/report/script/scriptableobject.h"

#include "module_diagram/report/script/scriptobject.h"

namespace zeb::diagram::report {

QScriptValue ScriptableObject::getScriptValue(QScriptEngine* engine)
{
    if (!mp_Wrapper)
        mp_Wrapper = createScriptObject();
    return mp_Wrapper ? static_cast<ScriptWrapper*>(mp_Wrapper.data())->getOwnValue(engine) : engine->nullValue();
}

} // namespace zeb::diagram::report
