#pragma once

#include "module_indentation/search/findings.h"
#include "module_indentation/search/positionqueue.h"

namespace zeb::indentation {

/// Turns the answers of other machines into findings of a job that runs here. Any thread.
class ResultImport
{
public:
    /// On a thread that holds the run.
    explicit ResultImport(const GridJob& job);
    /// To be called when the project was written from which the other machines know the names, before they get it.
    void noteNames();
    QString getNameElsewhere(const ElementHandle& modelOrGroup) const;

    /// The job in a "Result"; null, with a message, when there is none, or it has other results than it announces.
    /// However large the answer is, it is left soon after the run has stopped to wait for it.
    JobPointer readJob(const QByteArray& answer, const std::function<bool()>& isStopped) const;
    /// What the job tells about the position that was sent: all of it, or nothing when anything in it is wrong, with a
    /// message.
    std::optional<std::vector<Finding>> importResults(GridJob& received, PositionQueue::Position sent) const;

private:
    zeb::history::NewNames getNewNames() const;
    std::optional<Finding> importResult(const GridJob::GridResultEntry& received, PositionQueue::Position sent) const;
    std::optional<std::uint32_t> findDirection(const GridJob::GridResultEntry& received) const;
    bool isComplete(const GridJob::GridResultEntry& received) const;

    const GridPointer m_Grid;
    const ElementHandle m_MovingElement;
    const ElementHandle m_Root;
    const zeb::scene::SceneElement::List m_Models;
    /// By which the other machines know the models and groups.
    std::vector<std::pair<QString, ElementHandle>> m_Names;
    /// The places of the directions, sorted by their components, and of equal ones the first one first.
    std::vector<std::uint32_t> m_Directions;
};

} // namespace zeb::indentation
