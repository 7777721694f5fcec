/*
 * Checks undo and redo lists against a single integer, g_State, which plays the document. change()
 * stores a memento and then moves the integer on, undo and redo put values back, and the fixture
 * writes each list event down as a letter. takeNews() hands out the letters since the last call,
 * so a test sees both the states and the order of events.
 */
#include "kernel/events/globalevents.h"
#include "kernel/main/command/undoredomanager.h"
#include "kernel/main/event/eventmanager.h"

#include <gmock/gmock.h>

using namespace zeb::main;
using testing::ElementsAre;

namespace {

int g_State = 0;

struct State : Memento
{
    explicit State(int value = g_State)
        : value(value)
    {
    }
    void setState() override { g_State = value; }
    // Holds the g_State of this moment, not this object's value, so that a step can be reversed.
    Memento* clone() override { return new State; }

    int value;
};

void change(int state)
{
    // Must come before the assignment, since the memento reads g_State when it is made.
    UndoRedoManager::addMemento(new State);
    g_State = state;
}

/// The events of the undo and redo lists, by letters: U, R while there are steps, u, r after the last one.
class UndoRedo : public testing::Test
{
protected:
    UndoRedo()
    {
        note(zeb::events::UNDO_AVAILABLE, 'U');
        note(zeb::events::UNDO_NOT_AVAILABLE, 'u');
        note(zeb::events::REDO_AVAILABLE, 'R');
        note(zeb::events::REDO_NOT_AVAILABLE, 'r');
        g_State = 0;
    }
    ~UndoRedo() override
    {
        // The registered functions hold this object, so they go before clear() can cause further
        // events.
        EventManager::unregisterAllEventFunctionsOf(this);
        UndoRedoManager::clear();
    }

    std::string takeNews() { return std::exchange(m_News, {}); }

private:
    void note(unsigned long event, char letter)
    {
        EventManager::registerEventFunction(
            event, new EventManager::Function([this, letter](const Event*) { m_News += letter; }), this, nullptr);
    }

    std::string m_News;
};

} // namespace

TEST_F(UndoRedo, GivesTheStatesBackInTurn)
{
    change(1);
    change(2);
    EXPECT_EQ(takeNews(), "U");

    std::vector<int> states;
    for (const auto step : {&UndoRedoManager::undo, &UndoRedoManager::redo, &UndoRedoManager::undo,
                            &UndoRedoManager::undo, &UndoRedoManager::undo, &UndoRedoManager::redo}) {
        step();
        states.push_back(g_State);
    }
    // The fifth step finds nothing to undo, so the state stays 0 and no letter is added.
    EXPECT_THAT(states, ElementsAre(1, 2, 1, 0, 0, 1));
    EXPECT_EQ(takeNews(), "RrRuU");

    change(7);
    EXPECT_FALSE(UndoRedoManager::canRedo());
    EXPECT_EQ(takeNews(), "r");
}

TEST_F(UndoRedo, MayBeClearedByAStep)
{
    struct Clearing : State
    {
        void setState() override { UndoRedoManager::clear(); }
    };
    change(1);
    UndoRedoManager::addMemento(new Clearing);
    UndoRedoManager::undo();
    EXPECT_FALSE(UndoRedoManager::canUndo());
    EXPECT_FALSE(UndoRedoManager::canRedo());
    // No R appears, as the step emptied both lists itself.
    EXPECT_EQ(takeNews(), "Uu");
}

TEST_F(UndoRedo, HasNoWayBackWithoutASnapshot)
{
    struct OneWay : State
    {
        Memento* clone() override { return nullptr; }
    };
    UndoRedoManager::addMemento(new OneWay);
    g_State = 1;
    UndoRedoManager::undo();
    EXPECT_EQ(g_State, 0);
    EXPECT_FALSE(UndoRedoManager::canRedo());
}
