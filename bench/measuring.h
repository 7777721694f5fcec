#pragma once

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <chrono>
#include <fstream>
#include <string>

/// Time and memory.
namespace zeb::bench {

using Clock = std::chrono::steady_clock;

inline double secondsSince(Clock::time_point start)
{
    return std::chrono::duration<double>(Clock::now() - start).count();
}

template <class Work>
double secondsOf(const Work& work)
{
    const auto start = Clock::now();
    work();
    return secondsSince(start);
}

/// In KiB, from the system's own count.
inline long memory(const std::string& name)
{
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);) {
        if (line.rfind(name + ":", 0) == 0)
            return std::stol(line.substr(name.size() + 1));
    }
    return 0;
}

/// On the heap.
inline double getUsedBytes()
{
    const struct mallinfo2 info = mallinfo2();
    return double(info.uordblks + info.hblkhd);
}

/// A benchmark that tells its own time, so many times over.
template <class... FunctionAndArguments>
benchmark::internal::Benchmark* addTimed(const std::string& name, int iterations,
                                         const FunctionAndArguments&... functionAndArguments)
{
    return benchmark::RegisterBenchmark(name.c_str(), functionAndArguments...)
        ->Iterations(iterations)
        ->UseManualTime()
        ->Unit(benchmark::kMillisecond);
}

/// Takes the time of some work, and gives its ratio to that of a yardstick. Both answer their seconds, and take turns,
/// so that they meet the same load.
template <class Work, class Yardstick>
void compareSeconds(benchmark::State& state, const Work& work, const Yardstick& yardstick)
{
    double worked = 0, measured = 0;
    for (auto _ : state) {
        measured += yardstick();
        const double seconds = work();
        state.SetIterationTime(seconds);
        worked += seconds;
    }
    state.counters["ratio"] = worked / measured;
}

} // namespace zeb::bench
