#include "kernel/main/parameter/customdataobject.h"

#include <algorithm>

namespace zeb::util {

using zeb::main::AbstractParameter;
using zeb::main::ParameterSet;

namespace {

AbstractParameter* find(const std::map<QString, ParameterSet>& groups, const QString& name, const QString& group)
{
    const auto set = groups.find(group);
    if (set == groups.end())
        return nullptr;
    const auto& parameters = set->second.getParameterList();
    const auto found = std::find_if(parameters.begin(), parameters.end(), [&](const AbstractParameter* parameter) {
        return parameter->getParameterName() == name;
    });
    return found == parameters.end() ? nullptr : *found;
}

void add(std::map<QString, ParameterSet>& groups, AbstractParameter* parameter, const QString& group)
{
    groups.try_emplace(group, 0, group).first->second.addParameter(parameter);
}

} // namespace

CustomDataObject::CustomDataObject() = default;

CustomDataObject::CustomDataObject(const CustomDataObject&) {}

CustomDataObject::~CustomDataObject()
{
    for (auto* const groups : {&m_Groups, &m_HiddenGroups}) {
        for (auto& group : *groups)
            group.second.recycle();
    }
}

void CustomDataObject::addParameter(AbstractParameter* parameter, const QString& group)
{
    add(m_Groups, parameter, group);
}

AbstractParameter* CustomDataObject::getParameter(const QString& name, const QString& group) const
{
    return find(m_Groups, name, group);
}

AbstractParameter* CustomDataObject::getHiddenParameter(const QString& name, const QString& group) const
{
    return find(m_HiddenGroups, name, group);
}

void CustomDataObject::hideParameter(const QString& name, const QString& group)
{
    AbstractParameter* const parameter = find(m_Groups, name, group);
    if (!parameter)
        return;

    auto& visible = m_Groups.at(group).getParameterList();
    visible.erase(std::find(visible.begin(), visible.end(), parameter));
    if (visible.empty())
        m_Groups.erase(group);
    add(m_HiddenGroups, parameter, group);
}

std::deque<ParameterSet*> CustomDataObject::getParameterSets() const
{
    std::deque<ParameterSet*> sets;
    for (auto& group : m_Groups)
        sets.push_back(&group.second);
    return sets;
}

} // namespace zeb::util
