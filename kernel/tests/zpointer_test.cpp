/*
 * Tests the counted handles, the count inside their targets and the named values of an object.
 * Thing tracks its living instances in a global counter, which shows when a target is really
 * freed. The tests share that counter and expect it to be back at 0 at their end, so a leak in one
 * also fails those after it.
 */
#include "kernel/log/logger.h"
#include "kernel/util/zmemorymanaged.h"
#include "kernel/util/zpointer.h"

#include <gmock/gmock.h>

#include <map>
#include <thread>

using zeb::util::ZPointer;

namespace {

std::atomic<int> g_Alive{0};

struct Thing : zeb::util::ZMemoryManaged<Thing>
{
    Thing() { ++g_Alive; }
    // Copies must count as well, since the destructor subtracts for them too.
    Thing(const Thing& other)
        : ZMemoryManaged(other)
    {
        ++g_Alive;
    }
    ~Thing() override { --g_Alive; }

    // Reads the count by a detour: with two handles it goes 2, 3, 2 and returns 2. At least one
    // handle must exist, or the release would bring the count to 0 and delete the object.
    unsigned int count()
    {
        addReference();
        return releaseReference();
    }
};

// Can hold the last handle to another thing, as a list node does.
struct SpecialThing : Thing
{
    ZPointer<Thing> next;
};

} // namespace

TEST(ZPointer, CountsHandlesAndFreesWithTheLast)
{
    auto* thing = new SpecialThing;
    {
        ZPointer<SpecialThing> first(thing);
        const ZPointer<Thing> base = first;
        EXPECT_EQ(thing->count(), 2u);
        first = ZPointer<SpecialThing>();
        EXPECT_EQ(thing->count(), 1u);

        ZPointer<Thing> self = base;
        // An alias, so that the next line assigns the handle to itself.
        const ZPointer<Thing>& same = self;
        self = same;
        EXPECT_EQ(thing->count(), 2u);
        EXPECT_TRUE(self == base);

        const ZPointer<Thing> copy(new Thing(*thing));
        EXPECT_EQ(copy->count(), 1u) << "a copy starts uncounted";
        // Keys compare by address, so a different handle to the same target finds the entry of
        // base.
        std::map<ZPointer<Thing>, int> numbers{{base, 1}, {copy, 2}};
        EXPECT_EQ(numbers[self], 1);
        EXPECT_EQ(self < copy, self.get() < copy.get());
    }
    EXPECT_EQ(g_Alive, 0);
}

TEST(ZPointer, MayBeGivenATargetThatOnlyItsOldOneHolds)
{
    ZPointer<Thing> list(new SpecialThing);
    static_cast<SpecialThing*>(list.get())->next = new Thing;
    // The source handle lies inside the object that this assignment frees. The inner thing goes
    // from 1 to 2 with the temporary copy, then back to 1 when the old target dies along with its
    // member.
    list = static_cast<SpecialThing*>(list.get())->next;
    EXPECT_EQ(list->count(), 1u);
    EXPECT_EQ(g_Alive, 1);
    list = nullptr;
    EXPECT_EQ(g_Alive, 0);
}

TEST(ZPointer, CopiesMayComeAndGoOnSeveralThreads)
{
    std::vector<std::thread> threads;
    {
        // Each thread captures a handle of its own, so the thing survives the end of this block
        // and goes with the last of them.
        const ZPointer<Thing> handle(new Thing);
        for (int i = 0; i < 4; ++i)
            threads.emplace_back([handle] {
                for (int n = 0; n < 10000; ++n)
                    const ZPointer<Thing> copy = handle;
            });
    }
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(g_Alive, 0);
}

TEST(ZMemoryManaged, ReportsAnEndWithHandlesLeft)
{
    QStringList errors;
    zeb::log::Logger::setListener(
        [&](int level, const char*, const QString& message) { errors << QString("%1 %2").arg(level).arg(message); });
    {
        Thing thing;
        // Never released, so the destructor finds a count of 1 and reports it.
        thing.addReference();
    }
    // The listener refers to the local list and must be gone before that is.
    zeb::log::Logger::setListener({});
    ASSERT_EQ(errors.size(), 1);
    EXPECT_THAT(errors[0].toStdString(), testing::MatchesRegex("1000 Object 0x[0-9a-f]+ is still referenced \\(1\\) by "
                                                               "a smart-pointer - a double-free corruption will "
                                                               "occur!"));
}

TEST(ZObject, CarriesNamedValuesOfItsOwn)
{
    Thing thing;
    // A stored false has to stay distinct from a missing value, which is invalid.
    thing.setCustomData("visible", false);
    const Thing copy(thing);
    EXPECT_EQ(thing.getCustomData("visible"), QVariant(false));
    EXPECT_FALSE(copy.getCustomData("visible").isValid());
    thing.removeCustomData("visible");
    EXPECT_FALSE(thing.getCustomData("visible").isValid());
}
