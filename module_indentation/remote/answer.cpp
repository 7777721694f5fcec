/*
 * Searches the placements of one position and writes the findings as XML, while a shared lower
 * bound of the size watches over both steps. As soon as the bound exceeds the largest answer, the
 * stop hook reports it and the work ends early.
 */
#include "module_indentation/remote/answer.h"

#include "kernel/log/logger.h"
#include "mesh/parallel.h"
#include "module_indentation/remote/protocol.h"

#include <QXmlStreamWriter>

namespace parallel = zeb::mesh::parallel;

namespace zeb::indentation {

namespace {

// What each takes at least, in bytes.
constexpr std::size_t SizeOfResult = 1 << 10;
constexpr std::size_t SizeOfFace = 15;

} // namespace

QByteArray createAnswer(const GridJob& job, const GridSearch& search, GridSearch::Hooks hooks)
{
    std::atomic<std::size_t> leastSize{0};
    const auto isFull = [&leastSize] { return leastSize > protocol::LargestAnswer; };
    // The former hook is copied into the new one before it is replaced, so a stop from outside
    // still counts.
    hooks.isStopped = [isFull, isStopped = hooks.isStopped] { return isFull() || isStopped(); };
    // A finding with 100 faces adds 1024 + 15 * 100 = 2524 bytes. The sum is atomic, as findings
    // may come from several threads.
    hooks.found = [&leastSize](const Finding& finding) { leastSize += SizeOfResult + SizeOfFace * finding.faces; };
    PositionQueue queue(1);
    Findings findings;
    search.run(job.getGrid(), queue, findings, hooks);

    const auto write = [&](QXmlStreamWriter* writer) {
        job.save(writer, findings.count(), [&](const auto& writeResult) {
            search.createResults(job.getGrid(), findings, [&](const GridJob::Result& result) {
                writeResult(result);
                // A writer that fails counts as a full answer, so the next line can end the
                // creation of further results.
                if (writer->hasError())
                    leastSize = SIZE_MAX;
                parallel::throwIfStopped();
            });
        });
    };
    QByteArray answer;
    parallel::runUnlessStopped(hooks.isStopped, [&] {
        parallel::throwIfStopped();
        // Not reached after a stop, which leaves the answer null.
        answer = protocol::writeElement(write, protocol::LargestAnswer);
    });
    if (isFull())
        zeb::log::Logger::log(3000, "There are more contacts at a position than an answer can carry");
    return answer;
}

} // namespace zeb::indentation
