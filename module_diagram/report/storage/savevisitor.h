#pragma once

#include "module_diagram/report/storage/visitor.h"

class QIODevice;

namespace zeb::diagram::report {

/// Positions count bytes. An object begins at the first "<" at or behind its start position, and ends before its end
/// position.
class SaveVisitor : public Visitor
{
    Q_OBJECT
public:
    using Visitor::Visitor;

    /// The readable device that is being written, or null.
    void setDevice(QIODevice* device);

    /// Emits the signal of the object's kind.
    template <class T>
    void informSaved(const T* object, quint64 start, quint64 end)
    {
        setPositions(start, end);
        signalSaved(object);
    }

    /// What is written so far. Decodes only what is new, so keep no copy from one signal to the next.
    QString getXmlString();
    /// The place in that text of a position in bytes.
    int toCharacterPosition(quint64 position);

signals:
    void defaultsSaved(const zeb::diagram::report::Defaults* defaults);
    void pageSaved(const zeb::diagram::report::Page* page);
    void elementSaved(const zeb::diagram::report::Element* element);
    void scriptSaved(const zeb::diagram::report::Script* script);

private:
    void signalSaved(const Defaults* defaults) { emit defaultsSaved(defaults); }
    void signalSaved(const Page* page) { emit pageSaved(page); }
    void signalSaved(const Element* element) { emit elementSaved(element); }
    void signalSaved(const Script* script) { emit scriptSaved(script); }
    QString decode(qint64 start, qint64 end) const;

    QIODevice* mp_Device = nullptr;
    QString m_Xml;
    qint64 m_DecodedBytes = 0;
    /// The position converted last, in bytes and in characters: the next one is near it.
    qint64 m_KnownByte = 0;
    int m_KnownCharacter = 0;
};

} // namespace zeb::diagram::report
