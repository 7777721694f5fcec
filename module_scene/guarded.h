#pragma once

#include <QString>

#include <mutex>

namespace zeb::scene {

/// A text that one thread may change while others read it.
class GuardedText
{
public:
    explicit GuardedText(const QString& text = QString())
        : m_Text(text)
    {
    }

    QString get() const
    {
        const std::lock_guard<std::mutex> guard(m_Mutex);
        return m_Text;
    }

    /// Returns the former text.
    QString exchange(QString text)
    {
        const std::lock_guard<std::mutex> guard(m_Mutex);
        std::swap(m_Text, text);
        return text;
    }

private:
    mutable std::mutex m_Mutex;
    QString m_Text;
};

} // namespace zeb::scene
