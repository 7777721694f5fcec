#pragma once

#include "module_indentation/search/findings.h"
#include "module_indentation/search/positionqueue.h"

namespace zeb::indentation {

class HostList;

/// Has other machines help with a job that runs here, while it lives. The run never waits for them: what they need is
/// prepared beside it.
class JobSharing
{
public:
    /// On the thread of the run, whose locks are held. All must outlive it.
    JobSharing(const GridJob& job, HostList& hosts, PositionQueue& queue, Findings& findings);
    ~JobSharing();
    JobSharing(const JobSharing&) = delete;
    JobSharing& operator=(const JobSharing&) = delete;

    /// Ends the help and the queue, after which the findings are complete. Machines that are at work get a second for
    /// their last words, unless it is to be at once.
    void end(bool atOnce);

private:
    class Organizer;

    PositionQueue& m_Queue;
    /// Null when no machine helps.
    std::unique_ptr<Organizer> mp_Organizer;
};

} // namespace zeb::indentation
