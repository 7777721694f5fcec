#pragma once

#include <QObject>

namespace zeb::diagram::report {

class Defaults;
class Element;
class Page;
class Script;

/// Learns where the objects of a form stand in its XML. Members of groups are not reported.
class Visitor : public QObject
{
    Q_OBJECT
public:
    using QObject::QObject;

    /// Where the object begins and ends whose signal is being delivered.
    quint64 getStartPosition() const { return m_Start; }
    quint64 getEndPosition() const { return m_End; }

protected:
    void setPositions(quint64 start, quint64 end)
    {
        m_Start = start;
        m_End = end;
    }

private:
    quint64 m_Start = 0;
    quint64 m_End = 0;
};

} // namespace zeb::diagram::report
