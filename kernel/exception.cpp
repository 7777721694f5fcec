#include "kernel/exception.h"

namespace zeb {

Exception::Exception() = default;

Exception::Exception(const QString& message, zeb::log::Place place)
    : m_Message(message)
    , m_What(message.toLocal8Bit())
{
    if (!message.isEmpty())
        zeb::log::Logger::log({1000, nullptr, place}, "%s", m_What.constData());
}

/// Defined here, so that the type is one and the same in every library that throws or catches it.
Exception::~Exception() = default;

const char* Exception::what() const noexcept
{
    return m_What.constData();
}

QString Exception::getMessage() const
{
    return m_Message;
}

QString Exception::describeCurrent()
{
    try {
        throw;
    } catch (const Exception& exception) {
        return exception.getMessage();
    } catch (const std::exception& exception) {
        return QString::fromLocal8Bit(exception.what());
    } catch (...) {
        return "unknown exception";
    }
}

} // namespace zeb
