#pragma once

namespace zeb::main {

/// One undo step.
class Memento
{
public:
    virtual ~Memento();
    virtual void setState() = 0;
    /// A snapshot of the present state, for the way back; may be null.
    virtual Memento* clone() = 0;
};

} // namespace zeb::main
