#include <QApplication>
#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <vector>

namespace {

/// Settings, data and files in the home directory of this program and of those that it starts stay
/// in this folder: tests neither see the user's own nor change them, nor each other's.
void moveHomeTo(const QTemporaryDir& folder)
{
    // Fonts and shaders would be prepared anew for every test.
    if (qEnvironmentVariableIsEmpty("XDG_CACHE_HOME"))
        qputenv("XDG_CACHE_HOME", qgetenv("HOME") + "/.cache");
    if (qEnvironmentVariableIsEmpty("XAUTHORITY"))
        qputenv("XAUTHORITY", qgetenv("HOME") + "/.Xauthority");
    qputenv("HOME", QFile::encodeName(folder.path()));
    qputenv("XDG_RUNTIME_DIR", QFile::encodeName(folder.path()));
    for (const char* variable : {"XDG_CONFIG_HOME", "XDG_DATA_HOME"})
        qunsetenv(variable);
}

} // namespace

int main(int argc, char** argv)
{
    // Neither this program nor those that it starts listen for jobs of others, or look for their programs. A test of
    // that takes it back, and a free port.
    qputenv("TAMSOR_ALONE", "1");
    // Static, since settings are written once more when the main thread ends.
    static const QTemporaryDir home(QDir::temp().filePath("tamsor-test-XXXXXX"));
    if (!home.isValid())
        qFatal("There is no folder for the test's files: %s", qPrintable(home.errorString()));
    moveHomeTo(home);

    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QCoreApplication::setOrganizationName("Tamsor");
    QCoreApplication::setApplicationName("Tamsor");
    testing::InitGoogleTest(&argc, argv);
    // Without any argument, a test that starts all modules would be greeted by the modal welcome window.
    char argument[] = "test";
    std::vector<char*> arguments(argv, argv + argc);
    arguments.insert(arguments.end(), {argument, nullptr});
    int count = argc + 1;
    QApplication application(count, arguments.data());
    return RUN_ALL_TESTS();
}
