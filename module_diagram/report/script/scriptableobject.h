#pragma once

namespace zeb::diagram::report {

/// An object of a report that scripts can reach.
class ScriptableObject
{
public:
    ScriptableObject() = default;
    ScriptableObject(const ScriptableObject&) = default;
    ScriptableObject& operator=(const ScriptableObject&) = delete;
    virtual ~ScriptableObject() = default;
};

} // namespace zeb::diagram::report
