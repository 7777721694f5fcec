#include "kernel/main/parameter/typesolver.h"

#include "kernel/main/parameter/abstractparameter.h"

namespace zeb::main {

bool TypeSolver::solve(AbstractParameter* target, AbstractParameter* source)
{
    if (!target || !source || !source->hasValue())
        return false;

    if (target->getType() == source->getType()) {
        target->takeValue(source);
        target->disableDeleteOnSet();
        return true;
    }
    const QString text = source->toString();
    return target->isCastable(text) && target->castString(text) && target->hasValue();
}

} // namespace zeb::main
