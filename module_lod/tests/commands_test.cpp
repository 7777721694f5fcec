// Levels of detail in a program with all its modules.

#include "kernel/main/command/refuse.h"
#include "kernel/main/program.h"
#include "kernel/main/running/commandstep.h"
#include "mesh/tests/plyfile.h"
#include "mesh/tests/shapes.h"
#include "module_lod/commands/setlod.h"
#include "module_lod/defaultlevel.h"
#include "module_scene/tests/fixtures.h"
#include "module_scene/tests/models.h"
#include "tests/support/commandaction.h"
#include "tests/support/userinput.h"

#include <QDir>

using namespace zeb::main;
using namespace zeb::scene;
using fixtures::addModel;
namespace shapes = zeb::mesh::shapes;

namespace {

// Runs the tests of the suite in one shared program. What a test changes there would reach the
// next one, so the destructor sets the default level back to 1000 and empties the scene.
struct Lod : testing::Test
{
    static void SetUpTestSuite()
    {
        Overseer::setBatchMode();
        s_Program.emplace(QCoreApplication::applicationDirPath() + "/../bin/modules");
        // Unlike the hook of the default level, this one is not registered for the time before the
        // adding, so it records the faces a model shows with its level already applied.
        const auto count = [](SceneElement* model, void*) { s_FacesAtArrival.push_back(shownFaces(model->getName())); };
        _GlobalScene()->registerInitFunctionForElementType(SceneVCGModel::TypeName, count, nullptr);
    }
    static void TearDownTestSuite() { s_Program.reset(); }

    // The list is static and outlives a test, so each test starts by emptying it.
    Lod() { s_FacesAtArrival.clear(); }
    ~Lod() override
    {
        run("setdefaultlod(1000)");
        _GlobalScene()->cleanScene();
    }

    static void run(const QString& text) { EXPECT_TRUE(CommandStep().run(text)) << qPrintable(text); }

    /// Until the next frame, which frees a simplified mesh. No window shows the scene before something is loaded.
    static int shownFaces(const QString& name)
    {
        const auto model = _GlobalScene()->getSceneElement(name);
        const MeshModel* const mesh = model ? static_cast<SceneVCGModel&>(*model).getMeshModel() : nullptr;
        // The -1 stands for a missing element or mesh and cannot be mistaken for a face count.
        return mesh ? mesh->mp_Renderer->mesh()->fn : -1;
    }

    static inline std::optional<Program> s_Program;
    static inline std::vector<int> s_FacesAtArrival;
};

} // namespace

TEST_F(Lod, EveryLevelStartsFromTheLoadedMesh)
{
    const MeshModel& sphere = *addModel(shapes::sphere(40), "S")->getMeshModel();
    // Taken before the first run, to compare the loaded mesh bit by bit at the end.
    const std::string loaded = shapes::bitsOf(sphere.m_Mesh);
    // Cleared after the model was added, so the last check sees only what the runs of setlod do.
    _GlobalScene()->setChanged(false);
    // The sphere has 1280 faces. The second 0.5 would give 320 if it started from the copy of the
    // first, and the 1 after the 0 shows that the full mesh comes back from two faces.
    const std::pair<QString, int> cases[] = {{"0.5", 640}, {"0.5", 640}, {"1", 1280}, {"0", 2}, {"1", 1280}};
    for (const auto& [level, faces] : cases) {
        run(QString("setlod(S,%1)").arg(level));
        EXPECT_EQ(shownFaces("S"), faces) << qPrintable(level);
        EXPECT_EQ(sphere.isOriginalMeshActive(), level == "1") << qPrintable(level);
    }
    EXPECT_TRUE(shapes::bitsOf(sphere.m_Mesh) == loaded);
    EXPECT_FALSE(_GlobalScene()->isChanged());
}

TEST_F(Lod, BearsModelsWithNothingToRemove)
{
    // This model has no mesh at all, so setLevel() returns before it shows or simplifies anything.
    _GlobalScene()->addElement(new SceneVCGModel(nullptr, "empty"));
    _GlobalScene()->addElement(new SceneVCGModel(fixtures::makeTriangle(), "triangle"));
    run("setlod(empty,0.5)");
    run("setlod(triangle,0.5)");
    // Half of one face is raised to the target 2. The mesh is already below that, so its only face
    // stays.
    EXPECT_EQ(shownFaces("triangle"), 1);
}

TEST_F(Lod, TheEntryIsForTheFocusedModel)
{
    auto* const plain = new fixtures::PlainElement;
    _GlobalScene()->addElement(plain);
    // Being in the scene is not enough, as the entry follows the focus.
    EXPECT_FALSE(zeb::test::actionOf("setlod")->isEnabled());
    _GlobalScene()->setFocus(addModel(shapes::sphere(40), "S"));
    EXPECT_TRUE(zeb::test::actionOf("setlod")->isEnabled());
    // Without a name the set for the focused element is used, and a quarter of 1280 faces is 320.
    run("setlod(0.25)");
    EXPECT_EQ(shownFaces("S"), 320);
    _GlobalScene()->setFocus(plain);
    EXPECT_FALSE(zeb::test::actionOf("setlod")->isEnabled());
}

TEST_F(Lod, RefusalsAreToldAndChangeNothing)
{
    _GlobalScene()->addElement(new fixtures::PlainElement);
    addModel(shapes::sphere(40), "S");
    // A level other than 1000 lets the last check notice a refused value that was stored, or a
    // fall back to full detail. It is set after S was added, so S keeps its full mesh.
    run("setdefaultlod(1)");
    const char* const fraction = "The fraction must be between 0 and 1";
    const char* const range = "The default level of detail may only be between 1-1000";
    // Each case fails at a different point of the run. The parameters are read before the element
    // is looked up, so "half" is a parameter failure even for Plain, whose type would be refused
    // next.
    const std::pair<const char*, const char*> cases[] = {
        {"setlod(nobody,0.5)", "name not found"},
        {"setlod(0.5)", "no model selected"},
        {"setlod(Plain,0.5)", "a level of detail for this element is not possible"},
        {"setlod(Plain,half)", "Parameter failure"},
        {"setlod(S,50)", fraction},
        {"setlod(S,-0.5)", fraction},
        {"setdefaultlod(half)", "Parameter failure"},
        {"setdefaultlod(0)", range},
        {"setdefaultlod(1001)", range}};
    for (const auto& [command, message] : cases) {
        // The count goes on from case to case, so only its growth by one is checked.
        const unsigned before = zeb::main::countRefusals();
        testing::internal::CaptureStdout();
        run(command);
        EXPECT_THAT(testing::internal::GetCapturedStdout(), testing::HasSubstr(message)) << command;
        EXPECT_EQ(zeb::main::countRefusals(), before + 1) << command;
    }
    EXPECT_EQ(zeb::lod::DefaultLevel.read(), 1);
}

TEST_F(Lod, AStoppedRunLeavesTheLoadedMesh)
{
    const MeshModel& sphere = *addModel(shapes::sphere(40), "S")->getMeshModel();
    // Puts a copy of 640 faces on show, so the checks below prove that the stopped run took it
    // away.
    run("setlod(S,0.5)");
    zeb::commands::lod::SetLod command;
    ASSERT_TRUE(command.setParameters({"S", "0.25"}));
    EXPECT_TRUE(command.isAbortable());
    // The abort comes before the run. setLevel() still returns to the loaded mesh, and the
    // callback in simplify() then answers false.
    command.abort();
    command.execute();
    EXPECT_TRUE(sphere.isOriginalMeshActive());
    EXPECT_EQ(shownFaces("S"), 1280);
}

TEST_F(Lod, NewModelsGetTheDefaultLevelAndAreSavedWhole)
{
    // The comma, the bracket and the quote test the quoting of the name in applyDefaultLevel().
    const QString odd = "a,b)\"c";
    const QString project = QDir::home().filePath("p.zebproject");
    addModel(shapes::sphere(40), "old");
    run("setdefaultlod(250)");
    addModel(shapes::sphere(40), odd);
    EXPECT_EQ(shownFaces("old"), 1280);

    run(QString("saveproject(%1)").arg(project));
    run("setdefaultlod(500)");
    run(QString("loadproject(%1)").arg(project));
    // The first two numbers are the arrivals of "old" at full detail and of the odd name at 250
    // per mill. After loading, both arrive with half of 1280 faces, so the project held the full
    // meshes; a saved copy of 320 faces would have given 160.
    EXPECT_THAT(s_FacesAtArrival, testing::ElementsAre(1280, 320, 640, 640));
}

TEST_F(Lod, AFileGetsTheDefaultLevel)
{
    const QString file = QDir::home().filePath("S.ply");
    ASSERT_TRUE(zeb::mesh::writePlyFile(shapes::sphere(40), file.toStdString()));
    run("setdefaultlod(250)");
    // The second round brings a model whose name is already taken. The level must reach the new
    // one and not the one in the scene.
    for (int sameName = 0; sameName < 2; ++sameName)
        run(QString("loadmodel(%1)").arg(file));
    EXPECT_THAT(s_FacesAtArrival, testing::ElementsAre(320, 320));
}
