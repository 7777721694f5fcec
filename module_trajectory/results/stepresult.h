#pragma once

#include "kernel/main/event/event.h"
#include "module_trajectory/results/trajectoryresult.h"

namespace zeb::trajectory {

/// All of a result as it was at one moment. The lists may differ in length.
template <class Step>
struct ResultSnapshot
{
    static constexpr bool HasPoints = std::is_same_v<Step, zeb::math::Vector4>;

    StepList<Step> steps;
    StepList<Poses> matrices;
    StepList<bool> isProperMotion;
    DeltaMap deltas;
    /// What moves along the points, or will in the next run; the advanced result has none.
    ElementHandle element;
    double lambda = DefaultLambda;
    unsigned long position = NoPosition;
    /// What the element was when the steps came.
    ElementHandle elementThen;

    std::size_t getNumberOfSteps() const { return HasPoints ? steps.size() : matrices.size(); }
    bool isEmpty() const { return steps.empty() && matrices.empty(); }
    /// Points without matrices are for whatever the user chooses.
    const ElementHandle& getMover() const { return matrices.empty() ? element : elementThen; }
};

/// A result whose steps are points or triangles.
template <class Step>
class StepResult : public TrajectoryResult
{
public:
    using Snapshot = ResultSnapshot<Step>;

    ~StepResult() override;
    StepResult(const StepResult&) = delete;
    StepResult& operator=(const StepResult&) = delete;

    /// All lists of one moment, so that they fit each other.
    Snapshot getSnapshot() const { return m_State.get(); }

    unsigned long getPointsEvent() const final;
    unsigned long getPositionEvent() const final;
    std::size_t getNumberOfSteps() const final { return getSnapshot().getNumberOfSteps(); }
    StepList<Poses> getMatrixMapList() const final { return getSnapshot().matrices; }
    StepList<bool> getIsProperMotion() const final { return getSnapshot().isProperMotion; }
    DeltaMap getDeltaMap() const final { return getSnapshot().deltas; }
    double getLambda() const final { return getSnapshot().lambda; }
    void setLambda(double lambda) final;
    unsigned long getPosition() const final { return getSnapshot().position; }
    bool haveModelsLeft() const final;
    void showPosition(unsigned long position) final;
    void rescale(double factor) final;

protected:
    StepResult();
    void empty(double lambda) final;

    /// Announced. The first step becomes the current one, and the scene is not moved.
    void setSteps(const StepList<Step>& steps, const StepList<Poses>& matrices, const DeltaMap& deltas,
                  const StepList<bool>& isProperMotion);

    /// Has the function change the state, and returns the former one. With that its handles end outside the lock.
    template <class Function>
    Snapshot change(const Function& function)
    {
        return m_State.with([&](Snapshot& state) {
            const Snapshot before = state;
            function(state);
            return before;
        });
    }

private:
    /// If there is such a step. Returns the former state.
    Snapshot storePosition(unsigned long position);
    void timestepDeleted(const zeb::main::Event* event);
    void allTimestepsDeleted(const zeb::main::Event* event);
    void positionChanged(const zeb::main::Event* event);

    zeb::util::Guarded<Snapshot> m_State;
};

extern template class StepResult<zeb::math::Vector4>;
extern template class StepResult<ResultTriangle>;

} // namespace zeb::trajectory
