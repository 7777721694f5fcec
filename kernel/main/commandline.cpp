#include "kernel/main/commandline.h"

#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/programmdescription.h"

#include <QCommandLineParser>
#include <QFileInfo>
#include <QGuiApplication>

#include <algorithm>

namespace zeb::main {

namespace {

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

QString quotedPath(const QString& file)
{
    return zeb::util::quoteArgument(QFileInfo(file).absoluteFilePath());
}

QString loadingCommand(const QString& file)
{
    const bool isProject = file.endsWith(".zebproject", Qt::CaseInsensitive);
    return QString(isProject ? "loadproject(%1)" : "loadmodel(%1,0,inplace)").arg(quotedPath(file));
}

} // namespace

void CommandLine::choosePlatform()
{
    if (qEnvironmentVariableIsEmpty("DISPLAY") && qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    if (qgetenv("QT_QPA_PLATFORM") == "offscreen")
        g_QtsHandler = qInstallMessageHandler(&dropComplaintsAboutTheDisplay);
}

CommandLine::CommandLine(const QStringList& arguments)
{
    const QCommandLineOption script("script", QObject::tr("Runs the command strings in this file."), "file");
    const QCommandLineOption batch("batch", QObject::tr("Shows no window, and ends when the work is done."));
    const QCommandLineOption settings("settings", QObject::tr("Keeps the settings in this file."), "file");

    QCoreApplication::setApplicationVersion(ProgrammDescription().getVersion());
    QCommandLineParser parser;
    parser.addOptions({script, batch, settings});
    parser.addHelpOption();
    parser.addVersionOption();
    parser.addPositionalArgument("file", QObject::tr("Projects and models to load."), "[file…]");
    parser.process(arguments);

    m_IsBatch = parser.isSet(batch);
    if (m_IsBatch)
        Overseer::setBatchMode();
    else if (QGuiApplication::platformName() == "offscreen")
        qWarning("There is no display, so no window can be seen. With --batch the program ends by itself.");
    if (parser.isSet(settings))
        Overseer::setSettingsFile(parser.value(settings));

    for (const QString& file : parser.positionalArguments())
        m_LoadingCommands.append(loadingCommand(file));
    if (parser.isSet(script))
        m_ScriptCommand = QString("executescript(%1)").arg(quotedPath(parser.value(script)));
}

} // namespace zeb::main
