#pragma once

#include <QtGlobal>

#include <functional>

/// The state of the scene is stored and restored in the order of asking, however long a calculation keeps that waiting.
namespace zeb::main {

class Command;

/// For commands that store the state of the scene, or put a stored one in its place. Each run of the registered object
/// has a StatePlace from the moment at which it is started.
class StateCommand
{
public:
    virtual ~StateCommand();
};

/// A place in that order. The runs behind it wait until it has gone. So does what changes the scene without a place:
/// calculations, what stands behind a CalculationBarrier, and commands that run one after the other.
class StatePlace
{
public:
    /// Behind all others.
    explicit StatePlace(const Command& run);
    ~StatePlace();
    StatePlace(const StatePlace&) = delete;
    StatePlace& operator=(const StatePlace&) = delete;

    /// For a WaitPoint: whether the places before that of the calling run have gone, or all that there are now if it
    /// has none. What is asked for later keeps nobody waiting.
    static std::function<bool()> makeCondition();

    /// A run asks its user something. Until he has answered nobody waits for a place: a window that waits would take no
    /// answer.
    class Question
    {
    public:
        Question();
        ~Question();
        Question(const Question&) = delete;
        Question& operator=(const Question&) = delete;
    };

private:
    const Command& m_Run;
    quint64 m_Number = 0;
};

} // namespace zeb::main
