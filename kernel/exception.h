#pragma once

#include <QString>

#include <exception>

namespace zeb {

/// An error with a message for the log, where it is written as soon as the exception is made:
/// some callers only report that way and never throw.
class Exception : public std::exception
{
public:
    Exception();
    Exception(const QString& message, const char* source, int line, const char* function);

    const char* what() const noexcept override;
    QString getMessage() const;

private:
    QString m_Message;
    QByteArray m_What;
};

} // namespace zeb
