#pragma once

#include "module_diagram/report/storage/visitor.h"

#include <deque>
#include <functional>
#include <utility>

namespace zeb::diagram::report {

/// Positions count characters: from just behind an object's start tag to just behind its end tag.
class LoadVisitor : public Visitor
{
    Q_OBJECT
public:
    using Visitor::Visitor;

    /// Emits the signal of the object's kind, or keeps it while collecting.
    template <class T>
    void informLoaded(T* object, quint64 start, quint64 end)
    {
        const auto send = [=] {
            setPositions(start, end);
            signalLoaded(object);
        };
        if (m_IsCollecting)
            m_Collected.push_back(send);
        else
            send();
    }

    /// Holds the signals back until endCollection(); the objects must live that long.
    void startCollection()
    {
        m_Collected.clear();
        m_IsCollecting = true;
    }
    void endCollection()
    {
        m_IsCollecting = false;
        for (const auto& send : std::exchange(m_Collected, {}))
            send();
    }

signals:
    void defaultsLoaded(zeb::diagram::report::Defaults* defaults);
    void pageLoaded(zeb::diagram::report::Page* page);
    void elementLoaded(zeb::diagram::report::Element* element);
    void scriptLoaded(zeb::diagram::report::Script* script);

private:
    void signalLoaded(Defaults* defaults) { emit defaultsLoaded(defaults); }
    void signalLoaded(Page* page) { emit pageLoaded(page); }
    void signalLoaded(Element* element) { emit elementLoaded(element); }
    void signalLoaded(Script* script) { emit scriptLoaded(script); }

    std::deque<std::function<void()>> m_Collected;
    bool m_IsCollecting = false;
};

} // namespace zeb::diagram::report
