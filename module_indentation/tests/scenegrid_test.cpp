// How a grid is shown while a job runs.

#include "kernel/main/event/zobserver.h"
#include "module_indentation/elements/scenegrid.h"
#include "module_indentation/elements/scenegridinfo.h"
#include "module_indentation/indentationevents.h"
#include "module_indentation/tests/fixtures.h"
#include "module_scene/tests/placement.h"
#include "module_scene/view/scenepanel.h"

#include <thread>

using namespace zeb::indentation;
using namespace zeb::indentation::fixtures;
using zeb::scene::fixtures::PlainElement;
using zeb::scene::indentation::SceneGrid;
using zeb::scene::indentation::SceneGridInfo;

namespace {

/// So many positions on a line, ten apart.
GridPointer makeGrid(int count, Grid::Points directions = {{0, 0, 1, 0}})
{
    Grid::Points positions;
    for (int i = 0; i < count; ++i)
        positions.emplace_back(10 * i, 0, 0, 1);
    return std::make_shared<Grid>(Grid::FullSphere, positions, directions, 0, true, Grid::ShieldInfo(), QString(), 10,
                                  30, 0);
}

// The event carries the address of the position within the grid's own list, not its value. Two
// grids with equal positions are therefore still told apart.
void fire(unsigned long event, const GridPointer& grid, std::size_t position)
{
    zeb::main::EventManager::fireEvent(zeb::main::Event(event, &grid->getPositions()[position], grid.get()));
}

// The count is atomic because the requests come from the threads that fire the events.
class RequestCounter : public zeb::util::ZObserver
{
public:
    void update(void*, void*) override { ++requests; }

    std::atomic<int> requests{0};
};

// The grid is not part of the scene until show() is called; tests that only ask for states set it
// directly and draw nothing.
struct SceneGridTest : JobTest
{
    void show(const GridPointer& shown, const zeb::math::Vector4& center = {})
    {
        grid->setGrid(shown, center);
        m_Scene->addElement(grid.get());
    }

    std::vector<int> getStates(int count) const
    {
        // In numbers, 1 follows a start, 2 a finish and 3 marks the current position; 0 is a
        // position with none of these.
        std::vector<int> states;
        for (int i = 0; i < count; ++i)
            states.push_back(grid->getState(i));
        return states;
    }

    /// 400 pixels for 166 scene units at the scale 1.
    QImage draw(double scale = 1, double turn = 0) const
    {
        // A new panel for each picture, so no view settings carry over from one to the next.
        zeb::gui::ScenePanel panel(m_Scene, nullptr);
        panel.resize(400, 400);
        panel.setTransformMatrix(Matrix4::createRotation({0, 1, 0, 0}, turn));
        panel.setScale(scale);
        return panel.grabFramebuffer();
    }

    const zeb::util::ZPointer<SceneGrid> grid = new SceneGrid("SceneGrid");
};

/// Around the pixels of a hue, of any brightness, above the marks in the lower corner.
QRect findHue(const QImage& image, const QColor& hue)
{
    // Starts out empty and stays so if no pixel fits, which the tests use to show that something
    // is not drawn. The limits leave out greys, pale mixtures and very dark pixels, whose hue says
    // little.
    QRect found;
    for (int y = 0; y < 300; ++y)
        for (int x = 0; x < image.width(); ++x)
            if (const QColor color = image.pixelColor(x, y);
                color.saturation() > 250 && color.value() > 100 && color.hue() == hue.hue())
                found |= QRect(x, y, 1, 1);
    return found;
}

} // namespace

TEST_F(SceneGridTest, StatesFollowTheEventsOfTheShownGridAlone)
{
    using namespace zeb::events;
    const GridPointer shown = makeGrid(4), other = makeGrid(4);
    grid->setGrid(shown);
    fire(POSITION_CALCULATION_STARTED, shown, 0);
    fire(POSITION_CALCULATION_FINISHED, shown, 1);
    fire(POSITION_CALCULATION_FINISHED, other, 2);
    // The shown grid as sender with a position of the other one: the address lies outside its
    // list, so position 2 has to stay at 0.
    zeb::main::EventManager::fireEvent(
        zeb::main::Event(POSITION_CALCULATION_FINISHED, &other->getPositions()[2], shown.get()));
    EXPECT_EQ(getStates(4), (std::vector<int>{1, 2, 0, 0}));
    fire(POSITION_CALCULATION_UNKNOWN, shown, 0);

    // Position 1 is finished when it becomes current, and goes back to 2 as soon as position 3
    // takes over.
    fire(POSITION_CURRENT, shown, 1);
    fire(POSITION_CURRENT, shown, 3);
    EXPECT_EQ(getStates(4), (std::vector<int>{0, 2, 0, 3}));
    // Naming the current position again must not make 3 the state to return to. The start then
    // shows as 1, but when position 1 takes over, position 3 falls back to 0, the state it had
    // before it was current.
    fire(POSITION_CURRENT, shown, 3);
    fire(POSITION_CALCULATION_STARTED, shown, 3);
    EXPECT_EQ(getStates(4), (std::vector<int>{0, 2, 0, 1}));
    fire(POSITION_CURRENT, shown, 1);
    EXPECT_EQ(getStates(4), (std::vector<int>{0, 3, 0, 0}));

    // Setting the same grid again keeps the states, while another grid begins with zeros and no
    // longer listens to events of the former.
    grid->setGrid(shown);
    EXPECT_EQ(getStates(4), (std::vector<int>{0, 3, 0, 0}));
    grid->setGrid(other);
    fire(POSITION_CALCULATION_FINISHED, shown, 0);
    EXPECT_EQ(getStates(4), (std::vector<int>{0, 0, 0, 0}));
}

TEST_F(SceneGridTest, ManyWorkersAskForOnePictureAtATime)
{
    const GridPointer shown = makeGrid(4000);
    show(shown);
    // Drawn once before counting, so that no request is still open when the workers begin.
    draw();
    RequestCounter counter;
    grid->attachObserver(&counter);
    const auto work = [&shown](int first) {
        // Eight workers in steps of eight share the positions without overlap: worker 3 takes 3,
        // 11, 19 and so on. A start thus always precedes the finish of the same position.
        for (int i = first; i < 4000; i += 8) {
            fire(zeb::events::POSITION_CALCULATION_STARTED, shown, i);
            fire(zeb::events::POSITION_CALCULATION_FINISHED, shown, i);
        }
    };
    const auto workAll = [&work] {
        std::vector<std::thread> workers;
        for (int i = 0; i < 8; ++i)
            workers.emplace_back(work, i);
        for (std::thread& worker : workers)
            worker.join();
    };
    workAll();
    // 8000 events, but one request, since no picture is drawn in between. The draw() below settles
    // it, and the next round may ask once more.
    EXPECT_EQ(counter.requests, 1);
    EXPECT_EQ(getStates(4000), std::vector<int>(4000, SceneGrid::Finished));
    draw();
    workAll();
    EXPECT_EQ(counter.requests, 2);
    // The counter is destroyed before the grid, which must not keep its address.
    grid->detachObserver(&counter);
}

TEST_F(SceneGridTest, MarkersHaveTheColorsOfTheirStatesAndStandWhereTheirPositionsDo)
{
    using namespace zeb::events;
    const GridPointer shown = makeGrid(5, {{0, 1, 0, 0}});
    show(shown, {0, 10, 0, 1});
    fire(POSITION_CALCULATION_STARTED, shown, 1);
    fire(POSITION_CALCULATION_FINISHED, shown, 2);
    fire(POSITION_CURRENT, shown, 4);
    const QImage image = draw();
    // Red is the started position 1, green the finished 2 and blue the current 4. With 400 pixels
    // for 166 units, a unit is about 2.4 pixels: x = 10, 20 and 40 lie some 24, 48 and 97 pixels
    // right of the middle at 200.
    const QRect red = findHue(image, Qt::red), green = findHue(image, Qt::green), blue = findHue(image, Qt::blue);
    EXPECT_NEAR(red.center().x(), 200 + 24, 1);
    EXPECT_NEAR(green.center().x(), 200 + 48, 1);
    EXPECT_NEAR(blue.center().x(), 200 + 97, 1);
    // Rows count downwards, so 97 pixels less means about 40 units up: 10 for the center and 30
    // along the direction.
    EXPECT_NEAR(findHue(image, Qt::cyan).center().y(), 200 - 97, 1);

    // Five times the scale would make a marker of fixed scene size about 120 pixels wide, and the
    // turn would make a flat one narrower.
    const QRect zoomed = findHue(draw(5, 1), Qt::red);
    // 24 pixels, and a quarter more for being nearer.
    EXPECT_NEAR(zoomed.width(), 30, 2) << "faces the viewer from every side";
    EXPECT_NEAR(zoomed.height(), 30, 2);

    // The two switches are independent: hiding the positions leaves the directions in the picture.
    grid->setPositionsVisible(false);
    EXPECT_TRUE(findHue(draw(), Qt::red).isEmpty());
    EXPECT_FALSE(findHue(draw(), Qt::cyan).isEmpty());
    grid->setDirectionsVisible(false);
    EXPECT_TRUE(findHue(draw(), Qt::cyan).isEmpty());
    // Drawing without a grid has to work too; there is nothing to compare, it just must not crash.
    grid->setGrid(nullptr);
    draw();
}

TEST_F(SceneGridTest, DrawingPutsTheOpenGLStateBack)
{
    /// Draws the grid as a part of itself.
    struct Probe : PlainElement
    {
        static std::vector<int> readState()
        {
            // Each of these queries yields a single integer, so one new element is room enough for
            // it.
            std::vector<int> state;
            for (const GLenum value :
                 {GL_LIGHTING, GL_DEPTH_TEST, GL_TEXTURE_2D, GL_BLEND, GL_BLEND_SRC, GL_TEXTURE_BINDING_2D,
                  GL_VERTEX_ARRAY, GL_COLOR_ARRAY, GL_MODELVIEW_STACK_DEPTH})
                glGetIntegerv(value, &state.emplace_back());
            return state;
        }
        // Called while the panel draws, when an OpenGL context is current; the body of the test
        // could not read the state.
        void drawGL() override
        {
            before = readState();
            grid->drawGL();
            after = readState();
        }

        zeb::util::ZPointer<SceneGrid> grid;
        std::vector<int> before, after;
    };
    show(makeGrid(3));
    const zeb::util::ZPointer<Probe> probe = new Probe;
    probe->grid = grid;
    m_Scene->addElement(probe.get());
    draw();
    // Two empty lists would be equal as well, so this makes sure that the probe was drawn at all.
    EXPECT_FALSE(probe->before.empty());
    EXPECT_EQ(probe->before, probe->after);
}

TEST_F(SceneGridTest, TheInfoMarksItsElementWithoutKeepingIt)
{
    const zeb::util::ZPointer<SceneGridInfo> info = new SceneGridInfo("SceneGridInfo");
    m_Scene->addElement(info.get());
    info->setCenter({0, 20, 0, 1});
    // A center alone draws nothing; the mark needs an element.
    EXPECT_TRUE(findHue(draw(), Qt::magenta).isEmpty());
    zeb::util::ZPointer<zeb::scene::SceneElement> marked = new PlainElement;
    marked->setTransformMatrix(Matrix4::createTranslation(20, 0, 0));
    info->setElement(marked.get());
    // The element is moved 20 units to the right and the center lies 20 up, which makes 48 pixels
    // either way.
    EXPECT_NEAR(findHue(draw(), Qt::yellow).center().x(), 200 + 48, 1);
    EXPECT_NEAR(findHue(draw(), Qt::magenta).center().y(), 200 - 48, 1);
    // Drops the only reference the test holds, and the element was never added to the scene. If
    // the info kept it alive, the yellow would still be there.
    marked = nullptr;
    EXPECT_TRUE(findHue(draw(), Qt::yellow).isEmpty());
}
