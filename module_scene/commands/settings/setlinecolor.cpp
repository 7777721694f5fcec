/*
 * Gives a line in the global scene a new colour, made of red, green and blue as fractions from 0
 * to 1. execute() checks the parameter set, then the values, then the element, and a failure at
 * one of these steps logs a warning and leaves the line unchanged.
 */
#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/elements/linessceneelement.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scene.h"

#include <algorithm>

using namespace zeb::main;
using namespace zeb::scene;
using zeb::log::warn;

namespace zeb::commands::scene {

namespace {

/// Invalid unless all lie between 0 and 1; Qt would make a valid colour of an extended range.
QColor colorOfFractions(double red, double green, double blue)
{
    // The overload for a braced list returns copies, not references, so the two names stay valid
    // after the list is gone. For 0.5, 1.2 and 0 they are 0 and 1.2, and the result is an invalid
    // colour; 0 and 1 themselves are allowed.
    const auto [lowest, highest] = std::minmax({red, green, blue});
    return lowest >= 0 && highest <= 1 ? QColor::fromRgbF(red, green, blue, 1.0) : QColor();
}

} // namespace

class SetLineColor : public Command
{
public:
    static constexpr char CommandName[] = "setlinecolor";

    SetLineColor()
        : Command(new CommandDescriptor(QObject::tr("Sets the color of a line"), CommandName))
    {
        m_ExecutionMode = Application;
        ParameterSet set(0, QString());
        set.addParameter(new Parameter<QString>("name", QObject::tr("Name of the line")));
        set.addParameter(new Parameter<double>("red", QObject::tr("The red value of the color")));
        set.addParameter(new Parameter<double>("green", QObject::tr("The green value of the color")));
        set.addParameter(new Parameter<double>("blue", QObject::tr("The blue value of the color")));
        getParameterSets() = {set};
    }

    void execute() override
    {
        // The constructor offers a single set, with the ID 0.
        if (getSelectedID() != 0) {
            warn("Invalid parameterset specified!");
            return;
        }
        QString name;
        double red = 0, green = 0, blue = 0;
        if (!readParameters(getSelectedParameterSet(), name, red, green, blue)) {
            warn("Parameter failure");
            return;
        }
        // The order of the tests below matters: null has to be ruled out before the element is
        // asked for its type, and the type has to match before static_cast, which checks nothing
        // at run time.
        const auto element = _GlobalScene()->getSceneElement(name);
        if (!element)
            warn(QObject::tr("Element not found"));
        else if (element->getTypeName() != LinesSceneElement::TypeName)
            warn(QObject::tr("Given element isn't a Line!"));
        else
            static_cast<LinesSceneElement&>(*element).setColor(colorOfFractions(red, green, blue));
    }
};

namespace {

const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<SetLineColor>();

} // namespace

} // namespace zeb::commands::scene
