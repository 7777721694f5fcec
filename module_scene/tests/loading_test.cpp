/*
 * Drives model loading from a file on disk to a placed element in the scene, and the search for a
 * free place on its own. Tests write small PLY files into a temporary directory, run the loadmodel
 * command on them and then look at the scene, the warnings, the log and the cameras. The importer
 * is shared by the whole program, so the fixture refreshes its plug-ins after each test to undo
 * what was registered. The ModelPlacement tests at the end need no program and work on bare boxes.
 */
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/running/startbyhand.h"
#include "mesh/tests/plyfile.h"
#include "mesh/tests/shapes.h"
#include "module_scene/commands/element/loadmodel.h"
#include "module_scene/elements/sceneboundingbox.h"
#include "module_scene/elements/scenesphere.h"
#include "module_scene/io/importer.h"
#include "module_scene/io/loader.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tests/placement.h"
#include "module_scene/tests/program.h"
#include "module_scene/tree/modelplacement.h"
#include "module_scene/tree/placedbox.h"
#include "module_scene/tree/scenelocker.h"
#include "module_scene/view/viewer.h"
#include "tests/support/userinput.h"

#include <QCheckBox>
#include <QDataStream>
#include <QDir>
#include <QTemporaryDir>

#include <cmath>
#include <limits>
#include <thread>

namespace zeb::scene {
namespace {

using namespace fixtures;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;
using zeb::io::scene::Importer;
using zeb::io::scene::Loader;
using zeb::main::ModuleManager;
using zeb::math::Box4;
using zeb::math::Matrix4;
using zeb::test::logOf;

namespace shapes = zeb::mesh::shapes;

// Takes the vertex count as 64 bits, because one test announces 4000000000 vertices, more than an
// int holds. The counts are just announced here; nothing checks that as much data follows.
QByteArray header(const char* format, qint64 vertices, int faces, const char* lengthType = "uchar")
{
    return QString("ply\nformat %1 1.0\nelement vertex %2\nproperty double x\nproperty double y\nproperty double z\n"
                   "element face %3\nproperty list %4 int vertex_indices\nend_header\n")
        .arg(format)
        .arg(vertices)
        .arg(faces)
        .arg(lengthType)
        .toLatin1();
}

// Writes the same values as bytes and as text in one pass and picks one of them at the end, so the
// formats cannot differ in content.
template <class Faces>
QByteArray plyFile(const char* format, const std::vector<shapes::Point>& points, const Faces& faces)
{
    QByteArray data;
    QDataStream stream(&data, QIODevice::WriteOnly);
    stream.setByteOrder(format == QString("binary_big_endian") ? QDataStream::BigEndian : QDataStream::LittleEndian);
    QByteArray text;
    // The type of the value decides how many bytes are streamed: 8 for a double, 1 for a quint8
    // and 4 for an int, which must match the property types in the header. The text form has six
    // significant digits.
    const auto add = [&](auto value) {
        stream << value;
        text += QByteArray::number(double(value)) + ' ';
    };
    for (const shapes::Point& point : points) {
        std::for_each(point.v, point.v + 3, add);
        text += '\n';
    }
    for (const auto& face : faces) {
        // The header declares the corner count as uchar, so a face may have at most 255 corners.
        add(quint8(face.size()));
        std::for_each(face.begin(), face.end(), add);
        text += '\n';
    }
    return header(format, qint64(points.size()), int(faces.size())) + (format == QString("ascii") ? text : data);
}

/// The box x 10…20, y −4…4, z 0…2 as 12 triangles that share no vertices.
QByteArray soupFile(const char* format = "ascii")
{
    const CMeshO soup = shapes::boxSoup();
    return plyFile(format, shapes::points(soup), shapes::triangles(soup));
}

QString notLoaded(const QString& file)
{
    return QString("Could not load mesh from file '%1'").arg(file);
}

struct LoadingTest : ProgramTest
{
    // Drops formats such as "watched" and brings back the regular plug-ins after a test that
    // refreshed from a directory of its own. Without it they would leak into the next test through
    // the shared importer.
    ~LoadingTest() override { importer->refreshPlugins(); }

    QString write(const QString& name, const QByteArray& content = soupFile()) const
    {
        QFile file(directory.filePath(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(content);
        return file.fileName();
    }

    static void load(const QString& file, bool inPlace = false)
    {
        // Both values go in with one call of arg, so a file name such as 50%1.ply is not searched
        // for placeholders. The closing word inplace marks the 0 or 1 before it as that flag;
        // elsewhere the second argument is the name of the model.
        run(QString("loadmodel(%1,%2,inplace)").arg(zeb::util::quoteArgument(file), inPlace ? "1" : "0"));
    }

    std::unique_ptr<Loader> newLoader() const { return std::unique_ptr<Loader>(importer->getLoader("x.ply")); }

    /// Lets the next loads of "*.watched" use the PLY loader, and tells their progress.
    void watchProgress(std::function<void(int percent)> watcher)
    {
        // Static, so that the lambdas below can reach it without capturing anything. Each call
        // replaces the watcher, which often refers to locals of the calling test and must not be
        // used once those are gone.
        static std::function<void(int)> watch;
        watch = std::move(watcher);
        const auto create = [] {
            Loader* const loader = Importer::getInstance()->getLoader("x.ply");
            // Connected without a context object, so the watcher runs directly in the thread that
            // emits the signal, and the loader goes on when it returns. The tests for aborts and
            // exceptions rely on this.
            QObject::connect(loader, &Loader::progressChanged, [](int percent) { watch(percent); });
            return loader;
        };
        // Suffixes are listed in upper case whatever case they were registered in. A second
        // registration of the same suffix would be refused with a warning.
        if (importer->getLoadableFiles().count("WATCHED") == 0)
            importer->registerLoader(create, "watched", "Watched");
    }

    std::vector<QString> models() const { return namesOf(scene->getSceneElementsOfType(SceneVCGModel::TypeName)); }

    static std::vector<QString> pluginRecords()
    {
        std::vector<QString> identifiers;
        for (const auto* record :
             ModuleManager::getModule("Scene")->getInformationObject()->getAdditionalInformations())
            identifiers.push_back(record->identifier);
        return identifiers;
    }

    Importer* const importer = Importer::getInstance();
    const QTemporaryDir directory;
};

TEST_F(LoadingTest, AModelIsPreparedAndStandsWhereItWasHoweverItIsWritten)
{
    // Three formats times three ways to describe the box: 36 separate corners, 8 vertices with
    // quads, and 8 vertices with triangles. They must all end in the same mesh.
    for (const char* format : {"ascii", "binary_little_endian", "binary_big_endian"})
        for (const QByteArray& content : {soupFile(format), plyFile(format, shapes::BoxPoints, shapes::BoxQuads),
                                          plyFile(format, shapes::BoxPoints, shapes::boxTriangles())}) {
            // The first 80 characters reach past the format and the vertex count, which is enough
            // to tell the nine cases apart, except quads from triangles.
            SCOPED_TRACE(content.left(80).toStdString());
            // Empties the scene so that the name "box" is free again and the scale depends on this
            // model alone.
            scene->cleanScene();
            load(write("box.ply", content), true);
            EXPECT_THAT(takeWarnings(), IsEmpty());
            auto* const model = dynamic_cast<SceneVCGModel*>(find("box").get());
            ASSERT_TRUE(model);
            const CMeshO& mesh = model->getMeshModel()->m_Mesh;
            EXPECT_EQ(mesh.vn, 8);
            EXPECT_EQ(mesh.fn, 12);
            // The neighbours of faces and the corners of vertices must be linked already, as part
            // of the preparation.
            EXPECT_TRUE(mesh.face[0].neighbour(0).face && mesh.vert[0].firstCorner().face);
            EXPECT_FALSE(model->getMeshModel()->m_Loading);
            // The mesh is moved so that its centre lies at the origin: x 10…20 becomes -5…5 and z
            // 0…2 becomes -1…1. The centre taken away, (15, 0, 1), is kept as the preset centre.
            EXPECT_EQ(mesh.bbox.min, vcg::Point3<double>(-5, -4, -1));
            EXPECT_EQ(mesh.bbox.max, vcg::Point3<double>(5, 4, 1));
            EXPECT_EQ(mesh.vert[0].P(), mesh.bbox.min);
            EXPECT_EQ(model->getPreSetCenter(), zeb::math::Vector3(15, 0, 1));
            const Matrix4& transform = model->getTransformMatrix();
            // In place means that the removed centre returns as a translation, times the global
            // scale. The box has the diagonal √(100 + 64 + 4) ≈ 12.96, and 100 / 12.96 ≈ 7.715; 15
            // times that gives 115.73 for x, and 1 times that gives the z below.
            EXPECT_DOUBLE_EQ(transform(0, 3), 115.7275124715689);
            EXPECT_EQ(transform(1, 3), 0);
            EXPECT_DOUBLE_EQ(transform(2, 3), 7.715167498104595);
        }
    EXPECT_EQ(zeb::gui::Viewer::getInstance()->getNumberOfSceneWindows(), 1);
}

TEST_F(LoadingTest, TheLoaderTellsEveryStep)
{
    std::vector<int> percentages;
    watchProgress([&](int percent) { percentages.push_back(percent); });
    const std::string log = logOf([&] { load(write("box.watched")); });
    // The soup has 12 × 3 = 36 vertices and the box 8 corners, so 28 are duplicates.
    EXPECT_THAT(log, HasSubstr("Removed 28 duplicate and 0 unreferenced vertices"));
    EXPECT_THAT(log, HasSubstr("Bounding Box (10 x 8 x 2)"));
    EXPECT_THAT(log, HasSubstr("Moving to center (15, 0, 1)"));
    EXPECT_EQ(percentages.front(), 0);
    // Progress from 75 on belongs to the preparation and has fixed steps. What comes before
    // depends on the reading and is not pinned down, apart from the first 0.
    EXPECT_THAT(std::vector(std::find(percentages.begin(), percentages.end(), 75), percentages.end()),
                ElementsAre(75, 80, 83, 84, 85, 90, 93, 95, 97, 100));
}

TEST_F(LoadingTest, NormalsAndCornerColorsOfTheFileAreKept)
{
    // In the face line, the first 3 counts the indices 0 1 2 and the second 3 counts the colour
    // values 9 8 7. The vertex normals deliberately point along x, although the triangle lies in
    // the plane z = 0, so recalculated ones would be noticed.
    const QString file = write("colored.ply", "ply\nformat ascii 1.0\nelement vertex 3\nproperty float x\n"
                                              "property float y\nproperty float z\nproperty float nx\n"
                                              "property float ny\nproperty float nz\nelement face 1\n"
                                              "property list uchar int vertex_indices\n"
                                              "property list uchar uchar color\nend_header\n"
                                              "0 0 0 1 0 0\n1 0 0 1 0 0\n0 1 0 1 0 0\n3 0 1 2 3 9 8 7\n");
    const std::unique_ptr<MeshModel> model(newLoader()->loadMesh(file));
    ASSERT_TRUE(model && model->m_Mesh.isEnabled(CMeshO::FaceColor));
    EXPECT_EQ(model->m_Mesh.vert[0].N(), shapes::Point(1, 0, 0));
    EXPECT_EQ(model->m_Mesh.face[0].N(), shapes::Point(0, 0, 1));
    EXPECT_EQ(model->m_Mesh.faceColor(0), (vcg::Color4b{9, 8, 7, 255}));
}

TEST_F(LoadingTest, ModelsStandBehindEachOtherAndKeepTheirPlacesWhenTheScaleChanges)
{
    const QString file = write("box.ply");
    for (const char* name : {"first", "second", "third"})
        run(QString("loadmodel(%1,%2)").arg(file, name));
    // Each box is 2 deep, so its scaled depth plus a gap of 5 separates one centre from the next,
    // about 20.4 here.
    const double step = 2 * scene->getGlobalScalingFactor() + 5;
    EXPECT_EQ(find("first")->getCenter()[2], 0);
    EXPECT_DOUBLE_EQ(find("second")->getCenter()[2], step);
    EXPECT_DOUBLE_EQ(find("third")->getCenter()[2], 2 * step);

    // A box twice as large halves the global scale, and the places already taken shrink with it:
    // the third model goes from 2 × step to step. It is loaded in place, so it does not queue up
    // behind the others.
    std::vector<shapes::Point> doubled = shapes::BoxPoints;
    for (shapes::Point& point : doubled)
        point = point * 2.0;
    load(write("large.ply", plyFile("ascii", doubled, shapes::BoxQuads)), true);
    EXPECT_DOUBLE_EQ(find("third")->getCenter()[2], step);
}

TEST_F(LoadingTest, TheFirstModelIsInViewAndStaysThereWhenTheScaleChanges)
{
    // Puts the box far from the origin, so that a model loaded in place can be seen only if the
    // camera goes there.
    const auto writeBox = [this](const QString& name, double size) {
        CMeshO box = shapes::boxSoup();
        for (auto& vertex : box.vert)
            vertex.P() = vertex.P() * size + vcg::Point3<double>(5000, -800, 3000);
        return write(name, plyFile("ascii", shapes::points(box), shapes::triangles(box)));
    };
    auto* const viewer = zeb::gui::Viewer::getInstance();
    const auto window = viewer->createSceneWindow();
    const auto getCamera = [&] { return window->getPanel()->getCamera(); };
    const auto sees = [&](const char* name) { return getCamera().sees(getPlacedBox(*find(name)), 1); };

    load(write("near.ply"));
    // The camera must not be touched when the first model already lies in the picture.
    EXPECT_EQ(getCamera().getTransform(), Matrix4::createIdentity()) << "it was in view";
    scene->cleanScene();
    // A single point has no extent. The model loaded after it must still be brought into view,
    // although the scene is no longer empty.
    load(write("points.ply", header("ascii", 1, 0) + "0 0 0\n"));
    load(writeBox("small.ply", 1), true);
    EXPECT_TRUE(sees("small"));
    run("viewscene");
    EXPECT_TRUE(viewer->getActivePanel()->getCamera().sees(getPlacedBox(*find("small")), 1)) << "in a new window";
    load(writeBox("large.ply", 3), true);
    // Lets queued updates run before the camera is looked at.
    QCoreApplication::processEvents();
    EXPECT_TRUE(sees("small"));
    const auto getSize = [&](const char* name) { return getCamera().getSeenSize(getPlacedBox(*find(name))); };
    // Adding and removing the large box changes the scale each time. Going round three times with
    // a tolerance of 1e-9 shows that the small box keeps its apparent size and that no error adds
    // up.
    for (int i = 0; i < 3; ++i) {
        const double size = getSize("small");
        run("removesceneelement(large)");
        QCoreApplication::processEvents();
        EXPECT_TRUE(sees("small"));
        EXPECT_NEAR(getSize("small"), size, 1e-9);
        load(writeBox("large.ply", 3), true);
        QCoreApplication::processEvents();
        EXPECT_GT(getSize("large"), 0.5);
    }

    scene->cleanScene();
    // A camera zoomed far out would show the box as a speck, so being in the picture is not
    // enough: the load into the empty scene must also bring it close.
    zeb::scene::Camera far;
    far.zoom(0.01);
    window->getPanel()->setCamera(far);
    load(writeBox("small.ply", 1));
    EXPECT_GT(getSize("small"), 0.25);
    viewer->cleanUpWindows();
}

TEST_F(LoadingTest, ModelsThatComeInOneGoAreInViewTogether)
{
    QStringList files;
    for (const char* name : {"a", "b", "c", "d", "e"})
        files << write(QString(name) + ".ply");
    auto* const viewer = zeb::gui::Viewer::getInstance();
    zeb::gui::ScenePanel* const panel = viewer->createSceneWindow()->getPanel();
    const auto countSeen = [&] {
        // Works on a copy, so the slight change of zoom does not reach the panel.
        zeb::scene::Camera camera = panel->getCamera();
        camera.zoom(0.999); // they reach to the edge of the picture
        const auto boxes = getPlacedBoxes(scene->getSceneElementsOfType(SceneVCGModel::TypeName));
        return std::count_if(boxes.begin(), boxes.end(),
                             [&](const auto& box) { return camera.seesWhole(box, panel->getAspectRatio()); });
    };
    run("loadmodel([" + files.join(',') + "])");
    EXPECT_EQ(countSeen(), 5) << "of a list";
    scene->cleanScene();
    // Back to the default camera, so the second round cannot profit from the view that the first
    // one set up.
    panel->setCamera({});
    for (const QString& file : files)
        load(file);
    EXPECT_EQ(countSeen(), 5) << "one after the other";

    // Once the view has been changed from outside, further models must leave the camera exactly as
    // it is, even if they lie outside the picture.
    zeb::scene::Camera near = panel->getCamera();
    near.zoom(3);
    panel->setCamera(near);
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(zeb::main::mayStartByHand("loadmodel"));
        load(files[i]);
        EXPECT_TRUE(panel->getCamera() == near) << "one that comes to others";
    }
    viewer->cleanUpWindows();
}

TEST_F(LoadingTest, TheSelectionSphereAndBoxStayWhereTheyAreAmongTheModels)
{
    load(write("box.ply"), true);
    for (const char* line :
         {"addsphere", "translate(Sphere,50,0,0,1)", "translate(SphereDragger,70,0,0,1)", "addboundingbox",
          "translate(BoundingBox,0,30,0,1)", "translate(BoundingBoxDragger,1,2,3,0)"})
        run(line);
    // Divides by the global scale, which gives lengths in the units of the files. They must stay
    // the same when a load or a removal changes that scale. The result holds the radius and four
    // points of three coordinates, 13 numbers.
    const auto measure = [this] {
        const auto& sphere = static_cast<SceneSphere&>(*find("Sphere"));
        const Box4 box = static_cast<SceneBoundingBox&>(*find("BoundingBox")).getBox();
        std::vector<double> lengths{sphere.getRadius()};
        for (const auto& point :
             {sphere.getCenter(), box.getVertex(0), box.getVertex(4), find("BoundingBoxDragger")->getCenter()})
            lengths.insert(lengths.end(), point.data(), point.data() + 3);
        for (double& length : lengths)
            length /= scene->getGlobalScalingFactor();
        return lengths;
    };
    const std::vector<double> before = measure();
    // The sphere is moved to x = 50 and its dragger to x = 70, which makes the radius 20.
    EXPECT_NEAR(before.front(), 20, 1e-10);

    // This triangle of 60 × 80 has the diagonal 100, so the scale drops from about 7.7 to 1.
    load(write("large.ply", header("ascii", 3, 1) + "0 0 0\n60 0 0\n0 80 0\n3 0 1 2\n"));
    EXPECT_THAT(measure(), areNear(before));
    run("removesceneelement(large)");
    EXPECT_THAT(measure(), areNear(before));
}

TEST_F(LoadingTest, OnlyWhatStandsInTheWayCounts)
{
    const QString file = write("box.ply");
    run(QString("loadmodel(%1,moved)").arg(file));
    // At a scale of about 7.7 the boxes are 77 wide, so two centres 100 apart in x leave a gap
    // between them. The next box may therefore stand at z = 0.
    find("moved")->setTransformMatrix(Matrix4::createTranslation(100, 0, 0));
    load(file);
    EXPECT_EQ(find("box")->getCenter()[2], 0);
}

TEST_F(LoadingTest, AnyFileNameIsFine)
{
    // Covers characters with a meaning in commands or in string formatting. In 2024.05.03.ply just
    // the last suffix may be cut off.
    for (const QString name : {"a,b (2)", "50%1", "2024.05.03", "Zähne", "[x]"}) {
        load(write(name + ".ply"));
        ASSERT_TRUE(find(name)) << name.toStdString();
        run(QString("removesceneelement(%1)").arg(name));
        EXPECT_FALSE(find(name)) << name.toStdString();
    }
    // A line break cannot stay in the name of an element and becomes an underscore.
    load(write("two\nlines.ply"));
    EXPECT_THAT(models(), ElementsAre("two_lines"));
    EXPECT_THAT(takeWarnings(), IsEmpty());
}

TEST_F(LoadingTest, PointsAloneAreToldOf)
{
    load(write("points.ply", header("ascii", 3, 0) + "0 0 0\n1 0 0\n0 1 0\n"));
    EXPECT_EQ(takeWarnings().filter("holds points alone").size(), 1);
}

TEST_F(LoadingTest, ABrokenFileLeavesTheSceneAsItWas)
{
    const char* const binary = "binary_little_endian";
    const QByteArray triangle = header("ascii", 3, 1);
    // A null reason marks the case without a message from the reader: there the offending number
    // itself must show up in the log. 1e300 is a valid double, but its square overflows. In
    // "cut.ply" 20 bytes are missing, more than the 13 of one triangle. In "list.ply" the vertices
    // take 3 × 24 = 72 bytes; the next four, 0 0 0 0x80, read as a list length of 2147483648, one
    // more than an int holds.
    const std::pair<QString, const char*> cases[] = {
        {write("nan.ply", triangle + "nan 0 0\n1 0 0\n0 1 0\n3 0 1 2\n"), "Invalid value"},
        {write("huge.ply", header("ascii", 4000000000, 1)), "Mesh too large"},
        {write("index.ply", triangle + "0 0 0\n1 0 0\n0 1 0\n3 0 1 99\n"), "Vertex index out of range"},
        {write("cut.ply", soupFile(binary).chopped(20)), "Unexpected end of file"},
        {write("list.ply", header(binary, 3, 1, "uint") + QByteArray(75, 0) + "\x80"), "Unexpected end of file"},
        {directory.filePath("missing.ply"), "Can't open file"},
        {write("far.ply", triangle + "1e300 0 0\n1e300 1 0\n1e300 0 1\n3 0 1 2\n"), nullptr}};
    for (const auto& [file, reason] : cases) {
        // Copied by name into the capture, because C++17 does not let a lambda capture a
        // structured binding directly.
        const std::string log = logOf([file = file] { load(file, true); });
        EXPECT_THAT(log, HasSubstr(reason ? "loading failed with message: " + std::string(reason) : "1e+300"));
        EXPECT_THAT(takeWarnings(), Contains(notLoaded(file)));
        EXPECT_TRUE(scene->isClean());
    }
    // A sound file must load as usual afterwards, under its plain name, so the failures have left
    // nothing behind.
    load(write("box.ply"));
    EXPECT_THAT(models(), ElementsAre("box"));
}

TEST_F(LoadingTest, AnAbortAtAnyStepLeavesTheSceneAsItWas)
{
    const QString file = directory.filePath("sheet.watched");
    ASSERT_TRUE(zeb::mesh::writePlyFile(shapes::sheet(500), file.toStdString()));
    for (const int abortAt : {0, 30, 85, 100}) {
        int last = -1;
        watchProgress([&](int percent) {
            // Fires once, on the report that first reaches abortAt, since exchange returns the
            // previous percentage. Starting last at -1 makes this work for 0 as well.
            if (std::exchange(last, percent) < abortAt && percent >= abortAt)
                std::thread([] { ModuleManager::getCommand("loadmodel")->abort(); }).join();
        });
        load(file);
        // Aborts at 0 and 30 end the reading, so 75 is never reported. At 85 and 100 the reports
        // have passed 75 already, yet the finished mesh must still be thrown away.
        EXPECT_EQ(last < 75, abortAt < 75) << "reading stops, preparing does not";
        EXPECT_THAT(takeWarnings(), Contains(notLoaded(file)));
        EXPECT_TRUE(scene->isClean());
    }
    load(write("box.ply"));
    EXPECT_THAT(models(), ElementsAre("box"));
}

TEST_F(LoadingTest, AnExceptionWhileReadingOrPreparingIsAFailedLoad)
{
    const QString file = write("box.watched");
    // Both branches have type void, as a throw may stand in a conditional expression. 90 lies in
    // the preparation, so this checks the part after the reading.
    watchProgress([](int percent) { percent == 90 ? throw std::bad_alloc() : void(); });
    EXPECT_THAT(logOf([&] { load(file); }), HasSubstr("Error while loading PLY-File: std::bad_alloc"));
    // An int does not derive from std::exception, so the log can give no detail. It is thrown at
    // the very first report.
    watchProgress([](int) { throw 7; });
    EXPECT_THAT(logOf([&] { load(file); }), HasSubstr("Error while loading PLY-File!"));
    EXPECT_EQ(takeWarnings().count(notLoaded(file)), 2);
    EXPECT_TRUE(scene->isClean());
}

TEST_F(LoadingTest, OnlyAListOfFilesAsksWhenMemoryIsShort)
{
    // Two billion vertices still fit into an int, so the file is not refused as too large like the
    // one with four billion. The coordinates alone would take 48 GB, which brings up the question.
    // The file is only a header, so loading it fails in any case.
    const QString huge = write("huge.ply", header("ascii", 2000000000, 400000000));
    const QString list = QString("loadmodel([%1,%2,%3])").arg(write("first.ply"), huge, write("last.ply"));
    // No ends the whole list: the first model stays, and the last file is not tried either.
    EXPECT_EQ(test::answerBox(QMessageBox::No, [&] { run(list); }),
              "Continue loading?\n(Look at the console for more information.)");
    EXPECT_THAT(takeWarnings(), Contains("Loading aborted"));
    EXPECT_THAT(models(), ElementsAre("first"));

    scene->cleanScene();
    // Yes goes on: the huge file fails by itself and the last one still loads.
    test::answerBox(QMessageBox::Yes, [&] { run(list); });
    EXPECT_THAT(takeWarnings(), Contains(notLoaded(huge)));
    EXPECT_THAT(models(), ElementsAre("first", "last"));

    // Counts of elements with the same name add up, 10 + 5 = 15 vertices. "Vertex" and "faces" are
    // other names and must not be counted.
    const QString parts = write("parts.ply", "ply\nformat ascii 1.0\nelement vertex 10\nelement vertex 5\n"
                                             "element face 8\nelement Vertex 3\nelement faces 1\nend_header\n");
    EXPECT_THAT(logOf([&] { EXPECT_TRUE(newLoader()->checkMemory(parts)); }),
                testing::AllOf(HasSubstr("Vertex Count: 15,"), HasSubstr("Face Count: 8,")));
    // The question sends the user to the console.
    EXPECT_FALSE(newLoader()->checkMemory("missing.ply"));
    EXPECT_THAT(takeWarnings(), Contains("File missing.ply could not open for reading (Error: 1)"));
}

TEST_F(LoadingTest, TheDialogIssuesOneCommandForEachFile)
{
    const QStringList files{write("a.ply"), write("b,50%1.ply"), write("c.ply")};
    const auto openDialog = [] { actionOf("loadmodel")->trigger(); };
    test::UserCommands commands;
    // Forgets the remembered directory, so that the check after the rejected dialog cannot be met
    // by an earlier value.
    zebSettings()->remove("settings/modeldirectory");

    test::answer<QFileDialog>(openDialog, [&](QFileDialog& dialog) {
        EXPECT_EQ(dialog.windowTitle(), "Load model");
        EXPECT_THAT(dialog.nameFilters(), ElementsAre("All known types (*.ply)", "Stanford Triangle Format (*.ply)"));
        dialog.setDirectory(directory.path());
        dialog.reject();
    });
    EXPECT_THAT(commands.take(), IsEmpty());
    EXPECT_FALSE(zebSettings()->contains("settings/modeldirectory"));

    test::answer<QFileDialog>(openDialog, [&](QFileDialog& dialog) {
        dialog.setDirectory(directory.path());
        // The check box is reached through a property of the dialog; clicking it turns the flag in
        // the commands below into 1.
        dialog.property("in-place-widget").value<QCheckBox*>()->click();
        // Several files are given as quoted names in one line, which keeps the comma in the second
        // name from splitting it.
        dialog.findChild<QLineEdit*>("fileNameEdit")->setText(R"("a.ply" "b,50%1.ply" "c.ply")");
        // QFileDialog makes accept() protected, but it is public in QDialog. The call is virtual,
        // so the file dialog's own version still runs.
        static_cast<QDialog&>(dialog).accept();
    });
    EXPECT_SOON(models(), ElementsAre("a", "b,50%1", "c"));
    load(""); // has its turn after those
    // Just the name with a comma needs quotes in its command.
    EXPECT_THAT(commands.take(),
                ElementsAre("loadmodel(" + files[0] + ",1,inplace)", "loadmodel(\"" + files[1] + "\",1,inplace)",
                            "loadmodel(" + files[2] + ",1,inplace)"));
    EXPECT_EQ(zebSettings()->value("settings/modeldirectory"), directory.path());
}

TEST_F(LoadingTest, TheEntriesAreDisabledWhileTheStructureIsLocked)
{
    {
        // The inner block ends the lock, so the entry must be enabled again directly after it.
        const SceneLocker lock(scene.get(), SceneLocker::LOCK_STRUCTURE);
        EXPECT_FALSE(actionOf("loadmodel")->isEnabled());
    }
    EXPECT_TRUE(actionOf("loadmodel")->isEnabled());
}

TEST_F(LoadingTest, FormatsAreFoundBySuffixAfterEveryRefresh)
{
    // The second round runs after a refresh, which must neither lose the format nor list it twice.
    for (int i = 0; i < 2; ++i) {
        EXPECT_THAT(importer->getLoadableFiles(), ElementsAre(Pair("PLY", "Stanford Triangle Format")));
        EXPECT_TRUE(std::unique_ptr<Loader>(importer->getLoader("x.PlY")));
        // Dots in the directory or earlier in the name do not matter; the last suffix decides,
        // which also rules out the zip file below.
        EXPECT_TRUE(std::unique_ptr<Loader>(importer->getLoader("a.b/femur_2024.05.03.ply")));
        EXPECT_FALSE(importer->getLoader("scan.ply.zip"));
        importer->refreshPlugins();
    }
    EXPECT_THAT(pluginRecords(), ElementsAre("loader_ply"));
    EXPECT_FALSE(importer->registerLoader(nullptr, "ply", "Another"));
    EXPECT_THAT(takeWarnings(), ElementsAre("You could not register the same file extension twice!"));
}

TEST_F(LoadingTest, OnlyPlugInsThatAreUsableLeaveATrace)
{
    const QString built = QCoreApplication::applicationDirPath() + "/loader_plugins/";
    // Neither a symbolic link nor a hidden file may be loaded, although both lead to a usable
    // plug-in. The refusing one registers its format before it returns false, so that registration
    // has to be taken back.
    ASSERT_TRUE(QFile::link(built + "usable.so", directory.filePath("link.so")));
    ASSERT_TRUE(QFile::copy(built + "usable.so", directory.filePath(".hidden.so")));
    ASSERT_TRUE(QFile::copy(built + "refusing.so", directory.filePath("refusing.so")));
    write("broken.so", "This is no library.");
    importer->refreshPlugins(directory.path());
    EXPECT_THAT(importer->getLoadableFiles(), IsEmpty());
    EXPECT_THAT(pluginRecords(), IsEmpty());
    EXPECT_EQ(takeWarnings().filter("Couldn't load io plugin: 'broken' - ").size(), 1);

    // The same usable plug-in loads from here as a regular file, which shows that the empty result
    // above came from the way it was offered.
    importer->refreshPlugins(built);
    EXPECT_THAT(importer->getLoadableFiles(), ElementsAre(Pair("USABLE", "For tests")));
    EXPECT_THAT(pluginRecords(), ElementsAre("usable"));
}

TEST(ModelPlacement, TheSearchEndsWhereStepsAreLostInRounding)
{
    const Box4 cube({0, 0, 0, 1}, {2, 2, 2, 0});
    const Box4 tall({0, 0, 0, 1}, {2, 2, 0x1p100, 0});
    // The tall box reaches up to 2^99, where neighbouring doubles are 2^47 apart. Adding 1 + 5 to
    // get past it changes nothing, so the search must notice that it stands still instead of going
    // round forever.
    const Box4 atItsEnd({0, 0, 0x1p99, 1}, {2, 2, 2, 0});
    EXPECT_EQ(findFreePlace(cube, {atItsEnd, tall}), 0x1p99);
    // The box with NaN is no obstacle. The other cube is, and the place above it is 1 + 1 + 5 = 7:
    // two half heights and the gap.
    EXPECT_EQ(findFreePlace(cube, {Box4({0, 0, std::nan(""), 1}, {2, 2, 2, 0}), cube}), 7);
}

TEST(ModelPlacement, BoxesWithoutVolumeAreTestedLikeAllOthers)
{
    const auto box = [](double x, double y, double z) { return Box4({0, 0, 0, 1}, {x, y, z, 0}); };
    const Box4 cube = box(2, 2, 2);
    Matrix4 nothing;
    nothing(3, 3) = 1;
    Matrix4 ontoPlane = Matrix4::createIdentity();
    // Maps the y axis to (0.5, 0, 0.5), into the plane of the other two. The box then has three
    // edges of non-zero length but no volume.
    ontoPlane(1, 1) = 0;
    ontoPlane(0, 1) = ontoPlane(2, 1) = 0.5;
    // Flat in its own z, but turned by 90° about x it stands 8 high.
    const Box4 upright = box(8, 8, 0).transformed(Matrix4::createRotation({1, 0, 0, 0}, M_PI / 2));
    const Box4 boxes[] = {box(8, 0, 8),
                          box(0, 8, 8),
                          box(8, 8, 0),
                          upright,
                          box(8, 0, 0),
                          box(0, 0, 8),
                          box(0, 0, 0),
                          cube.transformed(nothing),
                          cube.transformed(ontoPlane)};
    for (const Box4& flat : boxes) {
        SCOPED_TRACE(&flat - boxes);
        EXPECT_TRUE(boundingBoxesIntersect(flat, cube));
        // The flat boxes reach at most 4 from the centre and the cube 1, so a shift of 6 along one
        // axis separates them. Both orders of arguments must agree.
        for (const Matrix4& away : {Matrix4::createTranslation(6, 0, 0), Matrix4::createTranslation(0, 6, 0),
                                    Matrix4::createTranslation(0, 0, 6)}) {
            ASSERT_FALSE(boundingBoxesIntersect(flat, cube.transformed(away)));
            ASSERT_FALSE(boundingBoxesIntersect(cube.transformed(away), flat));
        }
        // Half the height of the obstacle, half the cube and the gap of 5: a box 8 high gives 4 +
        // 1 + 5 = 10.
        EXPECT_EQ(findFreePlace(cube, {flat}), flat.getSize()[2] / 2 + 6);
    }
}

TEST(ModelPlacement, BoxesMeetWhenTheyTouchAndHoweverTheyAreTurned)
{
    const Box4 cube({0, 0, 0, 1}, {2, 2, 2, 0});
    const auto moved = [&](double x, double y, double z, double angle = 0) {
        // Turns the cube about its own centre first and then moves it, so the angle does not
        // affect where it ends up.
        return cube.transformed(Matrix4::createTranslation(x, y, z) *
                                Matrix4::createRotation({0, 0, 1, 0}, angle * M_PI / 180));
    };
    const double diagonal = std::sqrt(2.0);
    // Touching counts as meeting, so a distance of exactly 2 is a hit. Turned by 45° the cube
    // reaches √2 along x, which moves the limit to 1 + √2 ≈ 2.414. At (2.3, 2.3) the upright
    // bounding boxes still overlap, but along the diagonal the centres are 3.25 apart, more than
    // 2.414, so the cubes do not meet. Places that are not finite never meet anything.
    const std::pair<Box4, bool> cases[] = {{moved(0, 0, 0), true},
                                           {moved(2, 0, 0), true},
                                           {moved(2.001, 0, 0), false},
                                           {moved(1 + diagonal - 0.001, 0, 0, 45), true},
                                           {moved(1 + diagonal + 0.001, 0, 0, 45), false},
                                           {moved(2.3, 2.3, 0, 45), false},
                                           {moved(std::nan(""), 0, 0), false},
                                           {moved(std::numeric_limits<double>::infinity(), 0, 0), false}};
    for (const auto& [box, meets] : cases) {
        EXPECT_EQ(boundingBoxesIntersect(cube, box), meets) << &box - &cases[0].first;
        EXPECT_EQ(boundingBoxesIntersect(box, cube), meets);
    }
}

} // namespace
} // namespace zeb::scene
