/*
 * Announces each loaded part of a report by a signal, at once or, between startCollection() and
 * endCollection(), later and in the order of arrival.
 */
#include "module_diagram/report/storage/loadvisitor.h"

#include <utility>

namespace zeb::diagram::report {

template <class T>
void LoadVisitor::report(void (LoadVisitor::*signal)(T*), T* object, quint64 start, quint64 end)
{
    // The positions are captured with the object and set just before its signal, so a delayed
    // signal does not come with those of a later object.
    const auto send = [=] {
        setPositions(start, end);
        emit(this->*signal)(object);
    };
    if (m_IsCollecting)
        m_Collected.push_back(send);
    else
        send();
}

void LoadVisitor::informLoaded(Defaults* defaults, quint64 start, quint64 end)
{
    report(&LoadVisitor::defaultsLoaded, defaults, start, end);
}

void LoadVisitor::informLoaded(Page* page, quint64 start, quint64 end)
{
    report(&LoadVisitor::pageLoaded, page, start, end);
}

void LoadVisitor::informLoaded(Element* element, quint64 start, quint64 end)
{
    report(&LoadVisitor::elementLoaded, element, start, end);
}

void LoadVisitor::informLoaded(Script* script, quint64 start, quint64 end)
{
    report(&LoadVisitor::scriptLoaded, script, start, end);
}

void LoadVisitor::startCollection()
{
    m_Collected.clear();
    m_IsCollecting = true;
}

void LoadVisitor::endCollection()
{
    m_IsCollecting = false;
    // The list is moved out first, so slots that report objects or start a new collection do not
    // disturb this loop.
    for (const auto& send : std::exchange(m_Collected, {}))
        send();
}

} // namespace zeb::diagram::report
