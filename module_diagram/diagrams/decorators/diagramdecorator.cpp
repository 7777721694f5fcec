/*
 * Keeps a wrapper and its inner diagram in step. Model, parameters and layout are updated in both,
 * while range changes are worked out by the inner diagram alone and copied back.
 */
#include "module_diagram/diagrams/decorators/diagramdecorator.h"

namespace zeb::diagram::diagrams {

DiagramDecorator::DiagramDecorator(Diagram* inner, const QString& parameterSetName)
    : Diagram(inner->getModel(), parameterSetName)
    , mp_Inner(inner)
{
    copyRange(*mp_Inner);
}

void DiagramDecorator::setModel(const ModelPtr& model)
{
    Diagram::setModel(model);
    mp_Inner->setModel(model);
}

std::list<const std::type_info*> DiagramDecorator::getTypes() const
{
    std::list<const std::type_info*> types = mp_Inner->getTypes();
    // The dynamic type, so a chain of decorators is listed from the innermost diagram outwards.
    types.push_back(&typeid(*this));
    return types;
}

void DiagramDecorator::setRangeLimit(unsigned long from, unsigned long to)
{
    mp_Inner->setRangeLimit(from, to);
    copyRange(*mp_Inner);
}

void DiagramDecorator::updateRangeLimit()
{
    mp_Inner->updateRangeLimit();
    copyRange(*mp_Inner);
}

void DiagramDecorator::setRangeToEnd(bool toEnd)
{
    mp_Inner->setRangeToEnd(toEnd);
    copyRange(*mp_Inner);
}

std::deque<zeb::main::ParameterSet*> DiagramDecorator::getParameterSets()
{
    std::deque<zeb::main::ParameterSet*> sets = mp_Inner->getParameterSets();
    // Own set last: a search by name that takes the first match finds the inner diagram's first.
    sets.push_back(Diagram::getParameterSets().front());
    return sets;
}

void DiagramDecorator::updateParameters()
{
    Diagram::updateParameters();
    mp_Inner->updateParameters();
}

bool DiagramDecorator::saveSection(QXmlStreamWriter& writer) const
{
    // Kept in a variable so that both sections are written, the inner one first, even if one of
    // them fails.
    const bool isInnerSaved = mp_Inner->saveSection(writer);
    return Diagram::saveSection(writer) && isInnerSaved;
}

void DiagramDecorator::calculatePaintBaseValues()
{
    Diagram::calculatePaintBaseValues();
    mp_Inner->calculatePaintBaseValues();
}

} // namespace zeb::diagram::diagrams
