/*
 * Writes the fitting planes below a model into a text file, one line for each. The command finds
 * the model by name or by focus, depending on the selected parameter set, and exportPlanes() has
 * listPlanes() build the whole text before it touches the file. Places are written in scene
 * coordinates with the scene's scaling taken out again, with as many digits as the size of the
 * model calls for. The command registers itself when the program's static objects are initialised.
 */
#include "kernel/gui/zfiledialog.h"
#include "kernel/io/replacementfile.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_fittingtools/commands/fittingcommand.h"
#include "module_fittingtools/modulefittingtools.h"
#include "module_fittingtools/scenefittingplane.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/scenelocker.h"

#include <QTextStream>

#include <cmath>

using namespace zeb::main;
using namespace zeb::scene;
using zeb::fittingtools::ModuleFittingTools;
using zeb::log::logError;
using zeb::log::warn;
using zeb::scene::fittingtools::SceneFittingPlane;

namespace zeb::commands::fittingtools {

namespace {

QFileDialog* createSaveDialog()
{
    return new zeb::util::ZFileDialog(QFileDialog::AcceptSave, QObject::tr("Save plane informations"),
                                      {"Text File (*.txt)"});
}

/// With six digits, unless these would move a place by more than a hundred-thousandth of the model's size. They do far
/// from the origin, as in survey coordinates.
QString writeCoordinate(double coordinate, double modelSize)
{
    // QString::number() keeps six significant digits. With a model of size 100 the limit is 0.001:
    // 12.3456789 becomes 12.3457, which is about 0.00002 off and stays, whereas 1234567.8 becomes
    // 1.23457e+06, more than 2 off, and is written exactly.
    const QString text = QString::number(coordinate);
    const bool isNear = std::abs(text.toDouble() - coordinate) <= 1e-5 * modelSize;
    return isNear ? text : zeb::util::exactArgument(coordinate);
}

/// A line for each plane below the model: base and normal in the scene, without its scaling, and the name.
QString listPlanes(const SceneElement& model)
{
    // Both at once, because a model that comes or goes changes them together.
    const auto [placement, scaling] = [&model] {
        // Held only while both values are copied; the rest works on the copies.
        const SceneLocker lock(_GlobalScene().get(), SceneLocker::LOCK_SCENE);
        return std::pair(model.getCompleteTransformMatrix(), model.getScalingFactor());
    }();
    const double size = model.getBoundingBox(false).getSize().length();
    QString text;
    QTextStream stream(&text);
    for (const auto& element : model.findAllChildsOfType(SceneFittingPlane::TypeName, true)) {
        // The search by type name is what makes this cast valid.
        const auto& plane = static_cast<const SceneFittingPlane&>(*element);
        if (!plane.getReferenceElement()) {
            warn(QString("The plane '%1' has lost its model and is left out").arg(plane.getName()));
            continue;
        }
        // The matrix contains the scaling of the scene, so dividing by it leads back to the
        // model's own size. With a scaling of 0.1, a base that the matrix puts at 2 is written as
        // 20.
        const auto base = placement * plane.getPlaneBase() / scaling;
        // Only the direction matters here, and normalising removes whatever length the matrix has
        // left.
        const auto normal = (placement * plane.getPlaneNormal() / scaling).normalized();
        for (const double coordinate : {base[0], base[1], base[2]})
            stream << writeCoordinate(coordinate, size) << ' ';
        // The components lie between -1 and 1, so the six digits of the stream are enough, however
        // far the model is from the origin.
        for (const double component : {normal[0], normal[1], normal[2]})
            stream << component << ' ';
        // The name comes last, after exactly six numbers, so a reader can take the rest of the
        // line as the name even if it contains spaces.
        stream << plane.getName() << '\n';
    }
    return text;
}

void exportPlanes(const SceneElement& model, const QString& path)
{
    const QByteArray text = listPlanes(model).toLocal8Bit();
    // Also reached when planes exist but each has lost its model. The target file has not been
    // touched by then.
    if (text.isEmpty())
        return refuse(3000, "There are no planes to export");
    // A short write counts as a failure, just like a file that cannot be opened.
    if (!zeb::io::replaceFile(path, [&](QIODevice& file) { return file.write(text) == text.size(); }))
        return logError(QString("Couldn't open filename '%1' for write").arg(path));
    qConsole("Export of fitting planes for element '%s' done", qPrintable(model.getName()));
}

} // namespace

/// Writes the fitting planes of a model into a text file.
class ExportPlanes : public FittingCommand
{
public:
    static constexpr char CommandName[] = "exportplanes";

    ExportPlanes()
        : FittingCommand(new CommandDescriptor(QObject::tr("Exports the planeinformation to a text file"), CommandName),
                         new CommandGUIDescriptor(CommandGUIDescriptor::CONTEXTMENU, "scenetree", 150, CommandName,
                                                  QObject::tr("Export planes"),
                                                  new QIcon(":/module_fittingtools/image/fittoplanesave.png")))
    {
        m_MustFinish = true;
        ParameterSet named(Named, QString());
        named.addParameter(
            new Parameter<QString>("name", QObject::tr("The name of the scene element to extract all planes")));
        named.addParameter(createFileParameter());
        ParameterSet focused(Focused, QString());
        focused.addParameter(createFileParameter());
        getParameterSets() = {named, focused};
        // The menu entry works on the focused element, so its dialog asks for the file alone; the
        // set with a name is left to typed commands.
        getCommandGUIDescriptors().front()->useOnly({focused});
    }

    void execute() override
    {
        QString name, path;
        const ParameterSet* const set = getSelectedParameterSet();
        const bool isNamed = getSelectedID() == Named;
        // The variables are listed in the order in which the constructor added the parameters.
        if (isNamed ? !readParameters(set, name, path) : !readParameters(set, path))
            return refuse("Parameter failure");
        const auto element = isNamed ? _GlobalScene()->getSceneElement(name) : getFocusedElement();
        if (!element)
            return logError("No scenelement selected");
        // Checked apart from the null case, so that the log tells a missing element from one of
        // the wrong type.
        if (!asModel(element))
            return logError("Selected sceneelement isn't a model");
        exportPlanes(*element, path);
    }

private:
    enum SetID { Named = 0, Focused = 1 };

    // Each set gets a parameter object of its own, but both share one panel factory.
    AbstractParameter* createFileParameter()
    {
        return new Parameter<QString>("filename", QObject::tr("Filename to save the planeinformations"), QString(),
                                      true, &m_FilePanels);
    }

    // Initialised before the constructor's body runs, so the parameters created there get the
    // address of a finished object.
    FileParameterPanelFactory m_FilePanels{&createSaveDialog};
};

namespace {

// Nothing reads the value; initialising it is what registers the command.
const bool isRegistered = ModuleFittingTools::ModuleFittingToolsFactory::registerCommand<ExportPlanes>();

} // namespace

} // namespace zeb::commands::fittingtools
