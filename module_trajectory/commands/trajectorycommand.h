#pragma once

#include "kernel/main/command/command.h"
#include "module_scene/tree/pose.h"
#include "module_trajectory/search/walk.h"

namespace zeb::trajectory {
class RunGuard;
}

namespace zeb::commands::trajectory {

/// A command that moves a model or group along a path and hands the steps over as a new result. This is all
/// around the walk: the checks, the locks, undo and the ending. `Step` is a point or a triangle.
template <class Step>
class TrajectoryCommand : public zeb::main::Command
{
protected:
    /// Lengths are the user's.
    struct Arguments
    {
        QString name;
        double lambda = 0;
        std::vector<double> coordinates;
        /// 0 is none.
        int startNumber = 0;
    };

    enum Set { Plain = 0, WithStartNumber = 1 };

    /// `missingElement` is what it says about a name that no element has.
    TrajectoryCommand(zeb::main::CommandDescriptor* descriptor, const char* missingElement);

    /// The two sets: name, lambda, coordinates and `further`; and the same with the start number.
    void addParameterSets(const QString& setName, const QString& nameDescription,
                          const std::vector<zeb::main::AbstractParameter*>& further = {});

    // Each of these says why when it answers false or null.
    bool readArguments(Arguments& arguments) const;
    bool checkLambda(double lambda) const;
    zeb::collision::ElementHandle findElement(const QString& name) const;

    /// The whole run. Once it has begun it always ends with a path event, and then throws what the walk threw.
    void calculate(const Arguments& arguments);

private:
    using Undo = std::unique_ptr<zeb::scene::UndoOfMoves>;

    /// Where the models of the mover have to stand before the walk. One undo takes the way there back with the run.
    virtual zeb::scene::Poses getStart(zeb::scene::SceneElement& mover, const Arguments& arguments) = 0;
    virtual std::unique_ptr<zeb::trajectory::Walk<Step>> createWalk(zeb::trajectory::WalkRequest request,
                                                                    std::vector<zeb::math::Vector4> points) const = 0;
    virtual void logDuration(double seconds) const = 0;
    virtual void announce(const zeb::trajectory::WalkResult<Step>& result,
                          const zeb::scene::SceneElement& mover) const = 0;

    zeb::trajectory::WalkRequest createRequest(const zeb::collision::ElementHandle& mover, double lambda);
    void tell(const zeb::trajectory::WalkEnding& ending) const;
    void run(zeb::trajectory::RunGuard& guard, const zeb::trajectory::WalkRequest& request,
             zeb::trajectory::Walk<Step>& walk, int startNumber, Undo undo);

    const char* const m_MissingElement;
};

extern template class TrajectoryCommand<zeb::math::Vector4>;
extern template class TrajectoryCommand<zeb::trajectory::TrianglePointer>;

} // namespace zeb::commands::trajectory
