#pragma once

#include "module_diagram/report/storage/visitor.h"

#include <deque>
#include <functional>

namespace zeb::diagram::report {

/// Positions count characters: from just behind an object's start tag to just behind its end tag.
class LoadVisitor : public Visitor
{
    Q_OBJECT
public:
    using Visitor::Visitor;

    void informLoaded(Defaults* defaults, quint64 start, quint64 end);
    void informLoaded(Page* page, quint64 start, quint64 end);
    void informLoaded(Element* element, quint64 start, quint64 end);
    void informLoaded(Script* script, quint64 start, quint64 end);

    /// Holds the signals back until endCollection(); the objects must live that long.
    void startCollection();
    void endCollection();

signals:
    void defaultsLoaded(zeb::diagram::report::Defaults* defaults);
    void pageLoaded(zeb::diagram::report::Page* page);
    void elementLoaded(zeb::diagram::report::Element* element);
    void scriptLoaded(zeb::diagram::report::Script* script);

private:
    template <class T>
    void report(void (LoadVisitor::*signal)(T*), T* object, quint64 start, quint64 end);

    std::deque<std::function<void()>> m_Collected;
    bool m_IsCollecting = false;
};

} // namespace zeb::diagram::report
