#include "kernel/events/eventhandler.h"
#include "kernel/main/command/functioncommand.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/running/commandprocessor.h"

#include <benchmark/benchmark.h>

#include <vector>

using namespace zeb::main;
using zeb::events::EventHandler;

namespace {

const unsigned long HEARD = EventHandler::addEvent("Bench", "HEARD");
const unsigned long UNHEARD = EventHandler::addEvent("Bench", "UNHEARD");

/// Listens to itself, like an element of a report.
struct Element
{
    Element()
    {
        EventManager::registerEventFunction(HEARD, new EventManager::Function([this](const Event*) { ++calls; }), this,
                                            this);
    }
    ~Element() { EventManager::unregisterAllEventFunctionsOf(this); }

    std::size_t calls = 0;
};

/// Detection fires one event for each face: a million must take under 20 ms.
void fireWithoutListener(benchmark::State& state)
{
    const std::vector<Element> elements(state.range());
    for (auto _ : state)
        EventManager::fireEvent(Event(UNHEARD, nullptr, &elements));
}

/// Must cost the same however many listen to other senders, and so must the next.
void fireToOneOfMany(benchmark::State& state)
{
    const std::vector<Element> elements(state.range());
    for (auto _ : state)
        EventManager::fireEvent(Event(HEARD, nullptr, &elements[elements.size() / 2]));
}

void registerAndWithdraw(benchmark::State& state)
{
    const std::vector<Element> elements(state.range());
    for (auto _ : state)
        Element();
}

/// A calculation runs up to ten million of these.
void runStepsInline(benchmark::State& state)
{
    CommandProcessor processor;
    const auto run = [&processor](const boost::function<void()>& work) {
        processor.processCommand(new zeb::util::FunctionCommand(work, false, nullptr), Command::Inline);
    };
    run([&] {
        for (auto _ : state)
            run([] {});
    });
}

} // namespace

BENCHMARK(fireWithoutListener)->Arg(10)->Arg(100'000);
BENCHMARK(fireToOneOfMany)->Arg(10)->Arg(100'000);
BENCHMARK(registerAndWithdraw)->Arg(10)->Arg(100'000);
BENCHMARK(runStepsInline);

BENCHMARK_MAIN();
