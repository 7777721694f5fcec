/*
 * Turns byte positions of a device that is still being written into positions in the text decoded
 * so far. Text and position each have a mark of their own, so a call decodes only the bytes
 * between its mark and the new place. setDevice() puts both marks back to 0.
 */
#include "module_diagram/report/storage/savevisitor.h"

#include <QIODevice>

namespace zeb::diagram::report {

void SaveVisitor::setDevice(QIODevice* device)
{
    mp_Device = device;
    m_Xml.clear();
    m_DecodedBytes = m_KnownByte = m_KnownCharacter = 0;
}

QString SaveVisitor::getXmlString()
{
    if (mp_Device) {
        m_Xml += decode(m_DecodedBytes, mp_Device->pos());
        m_DecodedBytes = mp_Device->pos();
    }
    return m_Xml;
}

int SaveVisitor::toCharacterPosition(quint64 position)
{
    const qint64 byte = position;
    // Going back subtracts: from byte 10 to byte 4, the characters in bytes 4 to 9 come off.
    m_KnownCharacter += byte >= m_KnownByte ? decode(m_KnownByte, byte).size() : -decode(byte, m_KnownByte).size();
    m_KnownByte = byte;
    return m_KnownCharacter;
}

/// Leaves the device where the writer needs it.
QString SaveVisitor::decode(qint64 start, qint64 end) const
{
    if (!mp_Device || mp_Device->isSequential())
        return QString();
    const qint64 written = mp_Device->pos();
    mp_Device->seek(start);
    const QByteArray bytes = mp_Device->read(end - start);
    mp_Device->seek(written);
    return QString::fromUtf8(bytes);
}

} // namespace zeb::diagram::report
