#pragma once

#include "kernel/events/eventhandler.h"
#include "kernel/main/event/event.h"

#include <QCoreApplication>
#include <QVariant>

/// What the modules did, in order; kept where every library finds it.
inline void note(const QString& line)
{
    qApp->setProperty("journal", qApp->property("journal").toStringList() << line);
}

inline QStringList takeJournal()
{
    const QStringList lines = qApp->property("journal").toStringList();
    qApp->setProperty("journal", QVariant());
    return lines;
}

/// Every library has its own copy of what follows.
const unsigned long GREETING = zeb::events::EventHandler::addEvent("Test", "GREETING");

struct Greeting : zeb::main::Event
{
    explicit Greeting(const QString& text)
        : Event(GREETING, nullptr, nullptr)
        , text(text)
    {
    }
    QString text;
};

struct Refusal
{
    virtual ~Refusal() = default;
    QString reason;
};
