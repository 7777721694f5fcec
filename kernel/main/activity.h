#pragma once

#include <memory>

namespace zeb::main {

/// What a thread is doing for the host: the command runs and event deliveries that it is part of,
/// innermost first.
///
/// An awaited worker takes its sender's activity along, so that inside it the application thread
/// counts as part of the sender's command and of the sender's event delivery. A command that is
/// started from inside another one carries the starter's activity to its own thread.
class Activity
{
public:
    enum Kind { CommandRun, EventDelivery };
    using Handle = std::shared_ptr<const Activity>;

    /// The innermost activity of the calling thread; null outside any.
    static Handle current();
    /// Whether the calling thread is part of a delivery to, or a run of, this subject.
    static bool isInside(Kind kind, const void* subject);
    /// Whether the calling thread is part of any command run.
    static bool isInsideCommand();

    /// The calling thread begins something, until the end of the scope.
    class Scope
    {
    public:
        Scope(Kind kind, const void* subject);
        ~Scope();
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

    private:
        Handle m_Former;
    };

    /// The calling thread also counts as part of another thread's activity, until the end of the scope.
    class Adoption
    {
    public:
        explicit Adoption(Handle ofSender);
        ~Adoption();
        Adoption(const Adoption&) = delete;
        Adoption& operator=(const Adoption&) = delete;

    private:
        Handle m_Former;
    };

    Kind kind() const { return m_Kind; }
    const void* subject() const { return mp_Subject; }

private:
    Activity(Kind kind, const void* subject, Handle outer, Handle adopted);

    Kind m_Kind;
    const void* mp_Subject;
    Handle m_Outer;
    Handle m_Adopted;
};

} // namespace zeb::main
