/*
 * Checks the export from the colouring of regions up to the finished file. The Recoloring tests
 * call recolor() directly on a copy of a plate, a grid of 10 by 10 squares with 121 vertices and
 * 200 faces. Most Export tests build a small scene, run the savemodel command as a user would, and
 * read the PLY file back to count vertices, faces and colours. They share the exporter singleton,
 * whose plug-ins must be scanned before a file can be saved.
 */
#include "mesh/operations.h"
#include "mesh/ply.h"
#include "mesh/tests/shapes.h"
#include "module_collision/tests/fixtures.h"
#include "module_export/io/exporter.h"
#include "module_export/io/recoloring.h"
#include "module_export/io/saver.h"
#include "module_export/moduleexport.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"
#include "module_trajectory/moduletrajectory.h"

using namespace testing;
using namespace zeb::collision::fixtures;
using namespace zeb::io::scene;
using namespace zeb::scene;
using vcg::Color4b;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace {

// The trajectory module comes along because one test puts models into a trajectory group.
const auto* const g_Modules = zeb::test::joinModules<zeb::trajectory::ModuleTrajectory, zeb::xport::ModuleExport>();

// Color4b compares all four components, so the last one has to match as well.
constexpr Color4b Base{10, 20, 30, 0}, Red{200, 0, 0, 0}, Blue{0, 0, 200, 0};

/// The faces of a plate: its squares from (x, y) on.
std::vector<int> block(int x, int y, int side)
{
    // Each square has two faces, numbered row by row. For block(4, 4, 2) row 4 gives 2 * 44 = 88
    // to 91 and row 5 gives 108 to 111, eight faces in ascending order, so that the result can be
    // compared directly with facesIn().
    std::vector<int> faces;
    for (int row = y; row < y + side; ++row)
        for (int face = 2 * (10 * row + x); face < 2 * (10 * row + x + side); ++face)
            faces.push_back(face);
    return faces;
}

ColoredRegion region(Color4b color, const std::vector<int>& faces)
{
    return {color, {faces.begin(), faces.end()}};
}

// Needs a mesh with face colours enabled and without deleted faces, since it takes the first fn
// entries as they come.
std::vector<int> facesIn(const CMeshO& mesh, Color4b color)
{
    std::vector<int> faces;
    for (int i = 0; i < mesh.fn; ++i)
        if (mesh.faceColor(i) == color)
            faces.push_back(i);
    return faces;
}

int countVerticesIn(const CMeshO& mesh, Color4b color)
{
    return std::count_if(mesh.vert.begin(), mesh.vert.end(), [&](const CVertexO& v) { return v.C() == color; });
}

// Gives each test a mesh of its own to recolour, with just the adjacency that it asks for.
CMeshO copyOfPlate(int adjacency)
{
    CMeshO mesh;
    zeb::mesh::append(mesh, makePlate("plate")->getMeshModel()->m_Mesh);
    zeb::mesh::updateAdjacency(mesh, adjacency);
    return mesh;
}

class Export : public ContactTest
{
protected:
    static void SetUpTestSuite()
    {
        // The path is relative to the test program, so the working directory does not matter.
        Exporter::getInstance()->refreshPlugins(QCoreApplication::applicationDirPath() + "/../bin/plugins/io");
    }

    // The switches follow the file name in the command: the first asks for the mesh, the second
    // for the contacts.
    CMeshO saved(const QString& selection, const QString& switches)
    {
        run("selectsceneelements([" + selection + "])");
        run(QString("savemodel(%1,%2)").arg(path("out.ply"), switches));
        const QByteArray file = QFile::encodeName(path("out.ply"));
        CMeshO mesh;
        int mask = zeb::mesh::readPlyHeader(file).mask;
        // Face colours are an optional component that has to be enabled before the faces are read.
        // It is enabled only if the header lists them, so tests can ask isEnabled() whether the
        // file had any.
        if (mask & vcg::tri::io::Mask::IOM_FACECOLOR)
            mesh.enable(CMeshO::FaceColor);
        // The message is evaluated only when the check fails. After a good read the console text
        // is still there for the test.
        EXPECT_EQ(zeb::mesh::readPly(mesh, file, mask, {}), 0) << takeConsole();
        // Otherwise a later save that wrote nothing could pass with this file.
        QFile::remove(path("out.ply"));
        return mesh;
    }

    /// "A" with one red region in its only step.
    void addContact(const std::vector<int>& faces)
    {
        m_A = addPlate("A");
        m_A->setModelColor(QColor(Base.r, Base.g, Base.b));
        addStep(groupsOf(m_A), faces);
        stepOf(m_A, 0)[0]->setColor(QColor(Red.r, Red.g, Red.b));
        m_Handler->syncTimeT();
    }
};

} // namespace

TEST(Recoloring, DoublesTheBorderOfEveryRegionWithoutMovingAFace)
{
    CMeshO mesh = copyOfPlate(CMeshO::FaceFace);
    const CMeshO plain = copyOfPlate(CMeshO::FaceFace);
    // They share a side; the first lies at the rim.
    recolor(mesh, Base, {region(Red, block(0, 0, 2)), region(Blue, block(2, 0, 4))});

    // The red block has 3 by 3 vertices, 8 of them on its border, and the blue one 5 by 5 with 16
    // on its border. Vertices on the common side are doubled for each region, and those at the rim
    // of the plate count as border too.
    EXPECT_EQ(mesh.vn, 121 + 8 + 16);
    EXPECT_EQ(facesIn(mesh, Red), block(0, 0, 2));
    EXPECT_EQ(facesIn(mesh, Blue), block(2, 0, 4));
    std::map<const CVertexO*, std::set<int>> colorsAround;
    for (int i = 0; i < mesh.fn; ++i) {
        for (int corner = 0; corner < 3; ++corner) {
            EXPECT_EQ(mesh.face[i].V(corner)->P(), plain.face[i].V(corner)->P());
            // The red component alone tells the colours apart: 10 for the base, 200 for red and 0
            // for blue.
            colorsAround[mesh.face[i].V(corner)].insert(mesh.faceColor(i).r);
            if (mesh.faceColor(i) != Blue) {
                EXPECT_EQ(mesh.face[i].V(corner)->C(), mesh.faceColor(i)) << i;
            }
        }
    }
    // No vertex may be shared by faces of different colours, or the colours would run into each
    // other.
    EXPECT_THAT(colorsAround, Each(Pair(_, SizeIs(1))));
    // A row has 11 vertices, so this is column 4 in row 2, the middle of the blue block, which
    // spans columns 2 to 6 and rows 0 to 4.
    EXPECT_EQ(mesh.vert[2 * 11 + 4].C(), Blue);
}

TEST(Recoloring, WithoutAdjacencyEveryVertexOfARegionIsDoubled)
{
    CMeshO mesh = copyOfPlate(CMeshO::VertexFace);
    recolor(mesh, Base, {region(Red, block(4, 4, 2))});
    // The same block has 8 border vertices, but without face-to-face adjacency the border is not
    // known, so the middle one is doubled too.
    EXPECT_EQ(mesh.vn, 121 + 9);
    EXPECT_EQ(countVerticesIn(mesh, Red), 9);
}

TEST_F(Export, ContactsAreBurntIntoACopyWhateverFacesAreSelected)
{
    addContact(block(4, 4, 2));
    // Face 88 belongs to the contact while 0 and 1 lie outside it, so an export that heeded the
    // selection would give other counts.
    m_A->addFaceSelection(std::vector<unsigned>{0, 1, 88});

    const CMeshO whole = saved("A", "1,1");
    EXPECT_EQ(whole.vn, 129);
    EXPECT_EQ(facesIn(whole, Red), block(4, 4, 2));
    EXPECT_THAT(facesIn(whole, Base), SizeIs(192));
    EXPECT_EQ(countVerticesIn(whole, Red), 8);
    EXPECT_EQ(countVerticesIn(whole, Base), 121);

    groupsOf(m_A).setOverlayColorTimeT(0, QColor(Blue.r, Blue.g, Blue.b));
    groupsOf(m_A).setUseOverlayColor(true);
    const CMeshO contacts = saved("A", "0,1");
    // Only the faces are reduced to the 8 of the contact; the vertices stay those of the whole
    // plate plus the 8 doubled ones.
    EXPECT_EQ(contacts.vn, 129);
    EXPECT_EQ(contacts.fn, 8);
    EXPECT_THAT(facesIn(contacts, Blue), SizeIs(8));

    const CMeshO plain = saved("A", "1,0");
    EXPECT_EQ(plain.vn, 121);
    EXPECT_FALSE(plain.isEnabled(CMeshO::FaceColor));
    EXPECT_EQ(countVerticesIn(plain, Color4b()), 121);
}

TEST_F(Export, DeletedFacesDoNotShiftTheContacts)
{
    addContact({50, 51});
    CMeshO& mesh = m_A->getMeshModel()->m_Mesh;
    mesh.face[3].setFlags(FaceFlag::Deleted);
    // Setting the flag does not change the count of live faces, so it is lowered by hand.
    --mesh.fn;
    // The contact names faces 50 and 51 of the model. The file leaves out face 3, so they move
    // down by one there.
    EXPECT_THAT(facesIn(saved("A", "1,1"), Red), ElementsAre(49, 50));
}

TEST_F(Export, WithoutTimeStepTheMeshKeepsItsColoursAndHasNoContacts)
{
    addContact({0});
    m_Handler->deleteAllTimesteps();
    m_Handler->syncTimeT();
    EXPECT_FALSE(saved("A", "1,1").isEnabled(CMeshO::FaceColor));
    EXPECT_THAT(takeConsole(), HasSubstr("No collision informations found"));
    saved("A", "1,0");
    // Not through saved(), which would try to read a file that must not exist. The model is still
    // selected from the call before.
    run(QString("savemodel(%1,0,1)").arg(path("none.ply")));
    EXPECT_THAT(takeConsole(), HasSubstr("There are no contacts to save"));
    EXPECT_FALSE(QFile::exists(path("none.ply")));
}

TEST_F(Export, ModelsKeepTheirSizeWhenALargerOneComesMeanwhile)
{
    struct Collector : Saver
    {
        using Saver::mp_Mesh;
        // Writes nothing, as the test looks at the collected mesh in memory.
        bool save() override { return true; }
    } saver;
    saver.setOptions(Saver::MeshData);
    addPlates();
    saver.addMesh(m_A.get());
    const ModelHandle large(
        new SceneVCGModel(fixtures::makeMesh({{0, 0, 0}, {1000, 0, 0}, {0, 1000, 0}}, {{0, 1, 2}}), "Large"));
    // Coming between the two calls, it changes the scaling of the scene, which must not show in
    // either copy.
    m_Scene->addElement(large.get());
    saver.addMesh(m_B.get());
    saver.saveMesh("");
    ASSERT_EQ(saver.mp_Mesh->vn, 2 * 121);
    // The first two vertices of each plate are one unit apart in the model, and have to be so in
    // both copies.
    for (const int first : {0, 121})
        EXPECT_NEAR(saver.mp_Mesh->vert[first + 1].P()[0] - saver.mp_Mesh->vert[first].P()[0], 1, 1e-9);
}

TEST_F(Export, ModelsOfAGroupComeOnceAndFacesWithoutColourAreWhite)
{
    addPlates();
    const ModelHandle colored = addPlate("C", {100, 0, 0});
    colored->getMeshModel()->m_Mesh.enable(CMeshO::FaceColor);
    colored->getMeshModel()->m_Mesh.faceColor(0) = Red;
    run("selectsceneelements([A,B])");
    run("addtrajectorygroup");
    const QString group = m_Scene->getFirstSceneElementByType(SceneTrajectoryGroup::TypeName)->getName();

    const CMeshO mesh = saved("B,C," + group, "1,0");
    // B is selected by itself and through the group, yet counts once: B, C and A make three
    // plates, not four. The x coordinates 5, 100 and 0 below show that order.
    ASSERT_EQ(mesh.vn, 3 * 121);
    EXPECT_NEAR(mesh.vert[0].P()[0], 5, 1e-5);
    EXPECT_NEAR(mesh.vert[121].P()[0], 100, 1e-5);
    EXPECT_NEAR(mesh.vert[242].P()[0], 0, 1e-5);
    // C comes second, so its face 0 follows the 200 faces of B. The other 599 of the 600 faces
    // have no colour of their own.
    EXPECT_THAT(facesIn(mesh, Red), ElementsAre(200));
    EXPECT_THAT(facesIn(mesh, Color4b()), SizeIs(599));
}

TEST_F(Export, ASuffixIsRegisteredOnceAlsoAfterTheSecondScan)
{
    Exporter* const exporter = Exporter::getInstance();
    exporter->refreshPlugins(QCoreApplication::applicationDirPath() + "/../bin/plugins/io");
    // The suffix is refused, so the factory can do without a real saver.
    EXPECT_FALSE(exporter->registerSaver([]() -> Saver* { return nullptr; }, "ply", "Other"));
    EXPECT_THAT(takeConsole(), HasSubstr("You could not register the same file extension twice!"));
    EXPECT_THAT(exporter->getSaveableFiles(), ElementsAre(Pair("PLY", "Stanford Triangle Format")));
    EXPECT_THAT(*zeb::main::PluginLibraries::findInformations("Export"), SizeIs(1));
}
