/*
 * Checks how events reach the functions registered for them, how an event is held until it is
 * released, and how observed objects inform their observers, above all while registrations change
 * during a delivery or on another thread. An Owner registers functions under its own address,
 * fire() sends an event through EventManager, and a Counter or a local tells how often a function
 * was called. Where a function has to be caught in the middle of its run, a Signal tells that it
 * is inside.
 */
#include "kernel/events/eventhandler.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/event/zobservedclass.h"
#include "kernel/main/event/zobserver.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/tests/threads.h"
#include "kernel/util/zpointer.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QTimer>
#include <QWidget>

#include <gmock/gmock.h>

using namespace zeb::main;
using testing::ElementsAre;
using zeb::events::EventHandler;

namespace {

const unsigned long ALARM = EventHandler::addEvent("Test", "ALARM");
const unsigned long MOVED = EventHandler::addEvent("Test", "MOVED");
const unsigned long GONE = EventHandler::addEvent("Test", "GONE");

/// Registers functions under its own address and withdraws them with its end.
struct Owner
{
    // Has to wait for a function that is at work on another thread, because what it refers to may
    // go next; AnOwnerEndsAfterItsFunctionOnAnotherThread checks this.
    ~Owner() { EventManager::unregisterAllEventFunctionsOf(this); }

    void on(unsigned long id, const EventManager::Function& function, const void* sender = nullptr)
    {
        // EventManager takes the object over and deletes it with its last registration, as
        // SharesOneFunctionObjectBetweenRegistrations checks.
        EventManager::registerEventFunction(id, new EventManager::Function(function), this, sender);
    }
};

void fire(unsigned long id, const void* sender = nullptr)
{
    EventManager::fireEvent(Event(id, nullptr, sender));
}

struct Counter
{
    std::atomic<int> calls{0};
    EventManager::Function function()
    {
        return [this](const Event*) { ++calls; };
    }
};

} // namespace

TEST(EventHandler, NumbersPairsAndKnowsAnnouncedGroups)
{
    EXPECT_EQ(EventHandler::addEvent("Test", "ALARM"), ALARM);
    const unsigned long sameNameElsewhere = EventHandler::addEvent("Other", "ALARM");
    EXPECT_NE(sameNameElsewhere, ALARM);

    EventHandler::registerEventTypes("Test");
    EXPECT_TRUE(EventManager::isEventTypeRegistered(ALARM));
    EXPECT_FALSE(EventManager::isEventTypeRegistered(sameNameElsewhere));
    EventHandler::unregisterEventTypes("Test");
    EXPECT_FALSE(EventManager::isEventTypeRegistered(ALARM));
}

TEST(EventManager, CallsMatchingFunctionsInOrderOfRegistration)
{
    int sender = 0, stranger = 0, data = 42;
    std::vector<std::string> calls;
    Owner a, b;
    a.on(
        ALARM, [&](const Event* event) { calls.push_back("sender " + std::to_string(*(int*)event->getData())); },
        &sender);
    b.on(ALARM, [&](const Event*) { calls.push_back("any"); });
    b.on(MOVED, [&](const Event*) { calls.push_back("wrong event"); });
    b.on(
        ALARM, [&](const Event*) { calls.push_back("wrong sender"); }, &stranger);

    EventManager::fireEvent(Event(ALARM, &data, &sender));
    EXPECT_THAT(calls, ElementsAre("sender 42", "any"));

    EXPECT_TRUE(EventManager::isRegisteredFor(ALARM, &a, &sender));
    // The sender has to match exactly, here and when withdrawing: a's function is registered for
    // &sender, so asking without a sender finds nothing, and the withdrawal for nullptr on the
    // next line leaves it in place.
    EXPECT_FALSE(EventManager::isRegisteredFor(ALARM, &a));
    EventManager::unregisterEventFunction(ALARM, &a, nullptr);
    EXPECT_TRUE(EventManager::isRegisteredFor(ALARM, &a, &sender));
    EventManager::unregisterAllListenTo(&sender);
    EXPECT_FALSE(EventManager::isRegisteredFor(ALARM, &a, &sender));

    calls.clear();
    fire(ALARM, &sender);
    EXPECT_THAT(calls, ElementsAre("any"));
}

TEST(EventManager, SharesOneFunctionObjectBetweenRegistrations)
{
    int calls = 0;
    auto life = std::make_shared<int>();
    const std::weak_ptr<int> alive = life;
    auto* function = new EventManager::Function([life, &calls](const Event*) { ++calls; });
    // From here the lambda has the last share, so alive expires in the moment the function object
    // is deleted.
    life.reset();

    Owner owner;
    // ALARM comes twice but counts once: the three events give three calls, and one withdrawal for
    // each number is enough to delete the function.
    for (const unsigned long id : {ALARM, MOVED, GONE, ALARM})
        EventManager::registerEventFunction(id, function, &owner, nullptr);
    for (const unsigned long id : {ALARM, MOVED, GONE})
        fire(id);
    EXPECT_EQ(calls, 3);

    EventManager::unregisterEventFunction(ALARM, &owner, nullptr);
    EventManager::unregisterEventFunction(MOVED, &owner, nullptr);
    EXPECT_FALSE(alive.expired());
    EventManager::unregisterEventFunction(GONE, &owner, nullptr);
    EXPECT_TRUE(alive.expired());
}

TEST(EventManager, KeepsAFunctionThatRegistersItselfAgainWhileItRuns)
{
    int calls = 0;
    Owner owner;
    EventManager::Function* function = nullptr;
    function = new EventManager::Function([&](const Event*) {
        ++calls;
        // Takes away the last registration of a function that is running and puts the same pointer
        // back. Deleting it in between would destroy the captures in use and leave the pointer
        // dangling.
        EventManager::unregisterAllEventFunctionsOf(&owner);
        EventManager::registerEventFunction(ALARM, function, &owner, nullptr);
    });
    EventManager::registerEventFunction(ALARM, function, &owner, nullptr);
    fire(ALARM);
    EXPECT_EQ(calls, 1);
    fire(ALARM);
    EXPECT_EQ(calls, 2);
}

TEST(EventManager, SkipsWhatIsWithdrawnDuringTheDelivery)
{
    const auto withdrawDuringDelivery = [] {
        Owner first, next;
        auto third = std::make_unique<Owner>();
        Counter withdrawn, added;
        bool isFirstCall = true;
        first.on(
            ALARM,
            [&](const Event*) {
                // The second event must not come here again, as the function withdraws its own
                // registration for &first below. The one added without a sender stays.
                EXPECT_TRUE(std::exchange(isFirstCall, false));
                first.on(ALARM, added.function());
                EventManager::unregisterEventFunction(ALARM, &first, &first);
                EventManager::unregisterAllEventFunctionsOf(&next);
                third.reset();
            },
            &first);
        next.on(ALARM, withdrawn.function(), &first);
        third->on(ALARM, withdrawn.function(), &first);

        fire(ALARM, &first);
        EXPECT_EQ(withdrawn.calls, 0);
        EXPECT_EQ(added.calls, 0) << "waits for the next event";
        fire(ALARM, &first);
        EXPECT_EQ(added.calls, 1);
    };
    withdrawDuringDelivery();

    Signal stop;
    Counter bystander;
    Owner owner;
    owner.on(MOVED, bystander.function());
    std::thread other([&] {
        while (!stop.isSet()) {
            // Registers and withdraws on this thread while the other one delivers the same event,
            // so the registrations change under both. The 300 events sent below reach bystander
            // through owner; those from here can only add to them, hence the comparison with at
            // least 300.
            Owner passing;
            passing.on(MOVED, bystander.function());
            fire(MOVED);
        }
    });
    for (int i = 0; i < 300; ++i) {
        withdrawDuringDelivery();
        fire(MOVED);
    }
    stop.set();
    other.join();
    EXPECT_GE(bystander.calls, 300);
}

TEST(EventManager, AnOwnerEndsAfterItsFunctionOnAnotherThread)
{
    Signal inside;
    std::atomic<bool> hasReturned = false;
    auto owner = std::make_unique<Owner>();
    owner->on(ALARM, [&](const Event*) {
        inside.set();
        giveOthersTime();
        hasReturned = true;
    });
    std::thread firer([] { fire(ALARM); });
    inside.await();
    // Begins while the function may still be in its pause. If the destructor didn't wait for it,
    // hasReturned could still be false.
    owner.reset();
    EXPECT_TRUE(hasReturned);
    firer.join();
}

TEST(EventManager, AnOwnerMayEndInAWorkerThatItsFunctionWaitsFor)
{
    auto owner = std::make_unique<Owner>();
    // The function waits for the application thread, where the destructor would in turn wait for
    // the function. In this case it has to return without that wait, or both stand still.
    owner->on(ALARM, [&](const Event*) { zeb::util::runOnApplicationThread([&] { owner.reset(); }); });
    runElsewhere([] { fire(ALARM); });
    EXPECT_FALSE(owner);
}

TEST(EventManager, MutesOneOwnerForOneSender)
{
    int muted = 0, heard = 0;
    Counter mine, theirs;
    Owner me, other;
    me.on(ALARM, mine.function());
    other.on(ALARM, theirs.function());

    EventManager::ignoreEvent(ALARM, &me, true, &muted);
    EventManager::ignoreEvent(ALARM, &me, true, &muted);
    fire(ALARM, &muted);
    EXPECT_EQ(mine.calls, 0);
    fire(ALARM, &heard);
    EXPECT_EQ(mine.calls, 1);
    EXPECT_EQ(theirs.calls, 2);
    EventManager::ignoreEvent(ALARM, &me, false, &muted);
    fire(ALARM, &muted);
    EXPECT_EQ(mine.calls, 2) << "a plain switch, not counted";

    EventManager::ignoreAllEventsFrom(&muted, true);
    fire(ALARM, &muted);
    EXPECT_EQ(theirs.calls, 3);
    EventManager::unregisterAllListenTo(&muted);
    fire(ALARM, &muted);
    EXPECT_EQ(theirs.calls, 4) << "the next object at this address is heard";
}

TEST(Event, IsHeldUntilEveryListenerHasItsRelease)
{
    // Has no listener that would release it, so wait() must come back by itself.
    Event unheld(ALARM, nullptr, nullptr, true);
    EventManager::fireEvent(unheld);
    unheld.wait();

    Event early(ALARM, nullptr, nullptr);
    early.release();
    early.wait();

    std::atomic<int> releases = 0;
    Owner listeners[3];
    std::vector<std::thread> answers;
    for (Owner& listener : listeners)
        listener.on(ALARM, [&](const Event* event) {
            // The listeners are called one after the other on this thread, each after the wait of
            // the one before it, so this reads 0, 1 and 2, and the number after the wait is one
            // more.
            const int before = releases;
            answers.emplace_back([&releases, event] {
                giveOthersTime();
                ++releases;
                event->release();
            });
            event->wait();
            EXPECT_EQ(releases, before + 1);
        });
    Event held(ALARM, nullptr, nullptr);
    held.enableWait();
    EventManager::fireEvent(held);
    held.wait();
    EXPECT_EQ(releases, 3);
    for (std::thread& answer : answers)
        answer.join();
}

TEST(Event, HoldsWithoutBeingFired)
{
    const Event event(ALARM, nullptr, nullptr, true);
    std::atomic<bool> released = false;
    std::thread answer([&] {
        giveOthersTime();
        released = true;
        event.release();
    });
    event.wait();
    EXPECT_TRUE(released);
    answer.join();
}

TEST(Event, WaitingApplicationThreadServesWorkersAndNothingElse)
{
    struct Clicked : QWidget
    {
        int clicks = 0;
        void mousePressEvent(QMouseEvent*) override { ++clicks; }
    } widget;
    QCoreApplication::postEvent(
        &widget, new QMouseEvent(QEvent::MouseButtonPress, {1, 1}, Qt::LeftButton, Qt::LeftButton, Qt::NoModifier));
    int timeouts = 0;
    QTimer::singleShot(0, [&] { ++timeouts; });

    bool workerRan = false;
    Owner listener;
    listener.on(ALARM, [&](const Event* event) {
        std::thread answer([&] {
            // Needs the application thread, which stands in event->wait(); the release comes after
            // it, so a wait that served no workers would hang. The click and the timer, queued
            // before, must stay there until processEvents().
            zeb::util::runOnApplicationThread([&] { workerRan = true; });
            event->release();
        });
        event->wait();
        answer.join();
    });
    Event held(ALARM, nullptr, nullptr, true);
    EventManager::fireEvent(held);
    held.wait();

    EXPECT_TRUE(workerRan);
    EXPECT_EQ(widget.clicks, 0);
    EXPECT_EQ(timeouts, 0);
    QCoreApplication::processEvents();
    EXPECT_EQ(widget.clicks, 1);
    EXPECT_EQ(timeouts, 1);
}

namespace {

struct Observed : zeb::util::ZObservedClass
{
};

struct Observer : zeb::util::ZObserver
{
    explicit Observer(std::function<void(void*, void*)> function)
        : onUpdate(std::move(function))
    {
    }
    void update(void* data, void* observed) override { onUpdate(data, observed); }

    std::function<void(void*, void*)> onUpdate;
};

} // namespace

TEST(ZObservedClass, InformsWhileObserversComeAndGo)
{
    Observed observed;
    int data = 0, updates = 0;
    Observer other([&](void*, void*) { ADD_FAILURE() << "is detached before its turn"; });
    Observer again([&](void* theData, void* theObserved) {
        ++updates;
        EXPECT_EQ(theData, &data);
        EXPECT_EQ(theObserved, &observed);
        // Detaching and attaching in its own update keeps the observer for the next round but must
        // not bring it a second turn in this one.
        observed.detachObserver(&again);
        observed.attachObserver(&again);
    });
    Observer* once = nullptr;
    once = new Observer([&](void*, void*) {
        ++updates;
        observed.detachObserver(&other);
        observed.detachObserver(once);
        // Has to be the last step, since it destroys the running lambda with its captures.
        delete once;
    });
    observed.attachObserver(once);
    observed.attachObserver(&other);
    observed.attachObserver(&again);
    // Attached twice but informed once: the first round counts one update by once and one by
    // again, which makes 2, and the second just one by again, which makes 3.
    observed.attachObserver(&again);

    observed.informObservers(&data);
    EXPECT_EQ(updates, 2);
    EXPECT_FALSE(observed.isAttached(&other));
    EXPECT_TRUE(observed.isAttached(&again));
    observed.informObservers(&data);
    EXPECT_EQ(updates, 3);
}

TEST(ZObservedClass, SurvivesTheLossOfItsLastHandle)
{
    zeb::util::ZPointer<Observed> handle(new Observed);
    // Drops the only handle while informObservers() is on its way through the observers, so the
    // object goes and next must get no turn.
    Observer last([&](void*, void*) { handle = nullptr; });
    Observer next([&](void*, void*) { ADD_FAILURE() << "the observed object is gone"; });
    handle->attachObserver(&last);
    handle->attachObserver(&next);
    handle->informObservers(nullptr);
    EXPECT_FALSE(handle);
}

TEST(ZObservedClass, DetachingWaitsForAnUpdateOnAnotherThread)
{
    Observed observed;
    Signal inside;
    std::atomic<bool> hasReturned = false;
    Observer observer([&](void*, void*) {
        inside.set();
        giveOthersTime();
        hasReturned = true;
    });
    observed.attachObserver(&observer);
    std::thread informer([&] { observed.informObservers(nullptr); });
    inside.await();
    // Has to wait for the update that is under way on the other thread; a caller may destroy the
    // observer right after detaching it.
    observed.detachObserver(&observer);
    EXPECT_TRUE(hasReturned);
    informer.join();
}
