#pragma once

#include <atomic>
#include <memory>

namespace zeb::main {

/// What a thread is doing for the host: the command runs and deliveries that it is part of and the
/// locks that it holds, innermost first. What has ended no longer counts.
///
/// An awaited worker takes its sender's activity along, so that inside it the application thread
/// counts as part of the sender's command and of the sender's deliveries. A command that is
/// started from inside another one carries the starter's activity to its own thread, where only
/// the command runs and the strangers count: the deliveries go on without it.
class Activity
{
public:
    /// ForStranger: works with what another machine has sent. Its texts stay out of the user's console, where they
    /// would look like those of the program.
    enum Kind { CommandRun, Delivery, Lock, ForStranger };
    using Handle = std::shared_ptr<const Activity>;

    /// The innermost activity of the calling thread; null outside any.
    static Handle current();
    /// Whether the calling thread is part of a run of, or a delivery to, this subject.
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
        Handle m_Own;
    };

    /// The calling thread also counts as part of another thread's activity, until the end of the
    /// scope; of its deliveries and locks only when that thread awaits this one.
    class Adoption
    {
    public:
        explicit Adoption(Handle other, bool awaited = false);
        ~Adoption();
        Adoption(const Adoption&) = delete;
        Adoption& operator=(const Adoption&) = delete;

    private:
        Handle m_Former;
    };

    /// Whether this activity is, or lies inside, one of this kind; a null subject means any.
    bool isPartOf(Kind kind, const void* subject) const;

private:
    Activity(Kind kind, const void* subject, Handle outer);
    Activity(Handle outer, Handle adopted, bool awaited);

    const Kind m_Kind = CommandRun;
    const void* const mp_Subject = nullptr;
    const Handle m_Outer;
    const Handle m_Adopted;
    const bool m_Awaited = false;
    mutable std::atomic<bool> m_Ended{false};
};

} // namespace zeb::main
