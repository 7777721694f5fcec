#pragma once

#include "kernel/main/parameter/parameterset.h"

#include <deque>
#include <map>
#include <set>

namespace zeb::util {

/// Parameters in named groups. A copy starts without any.
class CustomDataObject
{
public:
    CustomDataObject();
    CustomDataObject(const CustomDataObject&);
    CustomDataObject& operator=(const CustomDataObject&) = delete;
    /// Frees parameters and their bound values.
    virtual ~CustomDataObject();

    /// Names may repeat in other groups.
    void addParameter(zeb::main::AbstractParameter* parameter, const QString& group);
    /// Null when there is none.
    zeb::main::AbstractParameter* getParameter(const QString& name, const QString& group) const;
    zeb::main::AbstractParameter* getHiddenParameter(const QString& name, const QString& group) const;
    void hideParameter(const QString& name, const QString& group);
    /// One per group, by group name; parameters in order of addition, hidden ones left out.
    std::deque<zeb::main::ParameterSet*> getParameterSets() const;

private:
    mutable std::map<QString, zeb::main::ParameterSet> m_Groups;
    std::map<QString, zeb::main::ParameterSet> m_HiddenGroups;
};

} // namespace zeb::util
