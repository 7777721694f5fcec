#include "kernel/main/threads/activity.h"

namespace zeb::main {

namespace {

thread_local Activity::Handle t_Current;

} // namespace

Activity::Activity(Kind kind, const void* subject, Handle outer)
    : m_Kind(kind)
    , mp_Subject(subject)
    , m_Outer(std::move(outer))
{
}

Activity::Activity(Handle outer, Handle adopted, bool awaited)
    : m_Outer(std::move(outer))
    , m_Adopted(std::move(adopted))
    , m_Awaited(awaited)
    , m_Ended(true)
{
}

Activity::Handle Activity::current()
{
    return t_Current;
}

bool Activity::isInside(Kind kind, const void* subject)
{
    return t_Current && t_Current->isPartOf(kind, subject);
}

bool Activity::isInsideCommand()
{
    return isInside(CommandRun, nullptr);
}

bool Activity::isPartOf(Kind kind, const void* subject) const
{
    for (const Activity* activity = this; activity; activity = activity->m_Outer.get()) {
        if (!activity->m_Ended && activity->m_Kind == kind && (!subject || activity->mp_Subject == subject))
            return true;
        const bool isCarried = kind == CommandRun || kind == ForStranger;
        const bool adoptedCounts = activity->m_Adopted && (isCarried || activity->m_Awaited);
        if (adoptedCounts && activity->m_Adopted->isPartOf(kind, subject))
            return true;
    }
    return false;
}

Activity::Scope::Scope(Kind kind, const void* subject)
    : m_Own(new Activity(kind, subject, t_Current))
{
    t_Current = m_Own;
}

Activity::Scope::~Scope()
{
    m_Own->m_Ended = true;
    t_Current = m_Own->m_Outer;
}

Activity::Adoption::Adoption(Handle other, bool awaited)
    : m_Former(t_Current)
{
    if (other)
        t_Current = Handle(new Activity(m_Former, std::move(other), awaited));
}

Activity::Adoption::~Adoption()
{
    t_Current = m_Former;
}

} // namespace zeb::main
