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
void addTimed(const std::string& name, int iterations, const FunctionAndArguments&... functionAndArguments)
{
    benchmark::RegisterBenchmark(name.c_str(), functionAndArguments...)
        ->Iterations(iterations)
        ->UseManualTime()
        ->Unit(benchmark::kMillisecond);
}

} // namespace zeb::bench
