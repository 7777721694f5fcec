/*
 * Turns the program's arguments into a choice of Qt platform and into command strings. The work
 * has two stages: choosePlatform() scans the raw arguments and sets environment variables, which
 * Qt reads when the QApplication is created; the constructor then parses properly and configures
 * the Overseer. The first stage has to judge by itself whether a display is needed, and even looks
 * into the script for that. The loading and script commands are only stored here, for the caller
 * to run.
 */
#include "kernel/main/commandline.h"

#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/programmdescription.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QFileInfo>

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <string_view>

namespace zeb::main {

namespace {

// The handler that was there before; messages that are not dropped go on to it.
QtMessageHandler g_QtsHandler = nullptr;

/// Windows that are never shown lack nothing. A command that needs OpenGL says so itself.
void dropComplaintsAboutTheDisplay(QtMsgType type, const QMessageLogContext& context, const QString& message)
{
    for (const char* start :
         {"QOpenGLWidget", "composeAndFlush", "This plugin does not support", "QStandardPaths: XDG_RUNTIME_DIR"})
        if (type == QtWarningMsg && message.startsWith(start))
            return;
    g_QtsHandler(type, context, message);
}

bool startsWith(std::string_view text, std::string_view start)
{
    // substr() cuts at the end of the text, so a text shorter than the start compares unequal
    // instead of reading too far.
    return text.substr(0, start.size()) == start;
}

/// Whether a command of the script draws images or videos, or may do so in another script. What can be read only once,
/// as a pipe, is left to the one who runs it.
bool mayGrab(const std::filesystem::path& script)
{
    std::error_code error;
    // A missing file or a failed query also ends here, and counts as a script that may draw.
    if (!std::filesystem::is_regular_file(script, error))
        return true;
    std::ifstream file(script);
    for (std::string line; std::getline(file, line);) {
        // Stopping at '#' keeps comments out: "  grabimage(1)" is compared from "grabimage", but
        // "# grab" from "#". The unsigned char matters, since isalnum() is undefined for negative
        // values.
        const auto isOfCommand = [](unsigned char c) { return c == '#' || std::isalnum(c); };
        const auto start = std::find_if(line.begin(), line.end(), isOfCommand) - line.begin();
        // On a blank line start equals the length, for which substr() still gives an empty view.
        const std::string_view command = std::string_view(line).substr(start);
        // A nested script is not opened, so calling one is enough for a yes.
        if (startsWith(command, "grab") || startsWith(command, "executescript"))
            return true;
    }
    return false;
}

/// Whether the script on the command line does.
bool mayGrab(int count, const char* const* arguments)
{
    constexpr std::string_view Option = "--script";
    // Starts at 1, past the program's name. Both spellings count, "--script file" and
    // "--script=file"; in the second the path begins at 8 + 1 = 9, behind the equals sign.
    for (int i = 1; i < count; ++i) {
        const std::string_view argument = arguments[i];
        if (argument == Option && i + 1 < count && mayGrab(arguments[i + 1]))
            return true;
        if (startsWith(argument, "--script=") && mayGrab(argument.substr(Option.size() + 1)))
            return true;
    }
    return false;
}

/// Whether the user only asks for the options or the version.
bool asksForHelp(int count, const char* const* arguments)
{
    constexpr std::string_view Options[] = {"-h", "--help", "--help-all", "-v", "--version"};
    // Comparing with string views compares the characters; two char pointers would only compare
    // addresses.
    return std::find_first_of(arguments, arguments + count, std::begin(Options), std::end(Options)) !=
           arguments + count;
}

QString quotedPath(const QString& file)
{
    // Made absolute now, so that the command still finds the file if the working directory changes
    // before it runs.
    return zeb::util::quoteArgument(QFileInfo(file).absoluteFilePath());
}

QString loadingCommand(const QString& file)
{
    // Whatever does not end in .zebproject, in upper or lower case, is loaded as a model.
    const bool isProject = file.endsWith(".zebproject", Qt::CaseInsensitive);
    return QString(isProject ? "loadproject(%1)" : "loadmodel(%1,0,inplace)").arg(quotedPath(file));
}

} // namespace

void CommandLine::choosePlatform(int count, const char* const* arguments)
{
    const bool hasX = !qEnvironmentVariableIsEmpty("DISPLAY");
    const bool hasWayland = !qEnvironmentVariableIsEmpty("WAYLAND_DISPLAY");
    const bool isBatch = std::find(arguments, arguments + count, std::string_view("--batch")) != arguments + count;
    // A run with windows needs a display; a batch run only if its script may draw. Asking for help
    // overrules both.
    const bool needsDisplay = !asksForHelp(count, arguments) && (!isBatch || mayGrab(count, arguments));
    // A platform that the user has set stays. Otherwise a batch run whose script only loads gets
    // "offscreen", even with a display at hand. The lists with a semicolon are tried in order, so
    // a display that cannot be reached leads to offscreen too. With X and windows nothing is set,
    // and Qt chooses.
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) {
        if (!needsDisplay || !(hasX || hasWayland))
            qputenv("QT_QPA_PLATFORM", "offscreen");
        else if (!hasX)
            qputenv("QT_QPA_PLATFORM", "wayland;offscreen");
        else if (isBatch)
            qputenv("QT_QPA_PLATFORM", "xcb;offscreen");
    }
    // Read again, because it may come from the user or from the lines above.
    const QByteArray platform = qgetenv("QT_QPA_PLATFORM");
    // It would still connect to the display, for OpenGL.
    if (platform == "offscreen" && !needsDisplay)
        qunsetenv("DISPLAY");
    // Matches lists such as "xcb;offscreen" too, where it is not yet known which platform Qt will
    // end up with.
    if (platform.endsWith("offscreen"))
        g_QtsHandler = qInstallMessageHandler(&dropComplaintsAboutTheDisplay);
}

CommandLine::CommandLine(const QStringList& arguments)
{
    const QCommandLineOption script("script", QObject::tr("Runs the command strings in this file."), "file");
    const QCommandLineOption batch("batch", QObject::tr("Shows no window, and ends when the work is done."));
    const QCommandLineOption settings("settings", QObject::tr("Keeps the settings in this file."), "file");

    // Must precede process(), which prints the version and exits when asked for it.
    QCoreApplication::setApplicationVersion(ProgrammDescription().getVersion());
    QCommandLineParser parser;
    parser.addOptions({script, batch, settings});
    parser.addHelpOption();
    parser.addVersionOption();
    parser.addPositionalArgument("file", QObject::tr("Projects and models to load."), "[file…]");
    // Exits on help, version or an unknown option, so nothing below has touched the Overseer by
    // then.
    parser.process(arguments);

    m_IsBatch = parser.isSet(batch);
    if (m_IsBatch)
        Overseer::setBatchMode();
    else if (QGuiApplication::platformName() == "offscreen")
        qWarning("%s, so no window can be seen. With --batch the program ends by itself.",
                 qgetenv("QT_QPA_PLATFORM").startsWith("wayland")
                     ? "The Wayland display cannot be used without the package qtwayland5"
                     : "There is no display");
    // As on a display without a desktop of its own, so that diagrams in reports look the same.
    if (QGuiApplication::platformName() == "offscreen")
        QApplication::setFont(QFont("Sans Serif", 9));
    if (parser.isSet(settings))
        Overseer::setSettingsFile(parser.value(settings));

    for (const QString& file : parser.positionalArguments())
        m_LoadingCommands.append(loadingCommand(file));
    if (parser.isSet(script))
        m_ScriptCommand = QString("executescript(%1)").arg(quotedPath(parser.value(script)));
}

} // namespace zeb::main
