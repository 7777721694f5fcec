#pragma once

#include "kernel/log/logger.h"

#include <exception>

namespace zeb {

/// An error with a message for the log, where it is written as soon as the exception is made:
/// some callers only report that way and never throw.
class Exception : public std::exception
{
public:
    Exception();
    explicit Exception(const QString& message, zeb::log::Place place = zeb::log::Place());
    ~Exception() override;

    const char* what() const noexcept override;
    QString getMessage() const;

    /// The message of whatever is being caught; to be called in a catch block.
    static QString describeCurrent();

private:
    QString m_Message;
    QByteArray m_What;
};

} // namespace zeb
