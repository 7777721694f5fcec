/*
 * Adds one selected point to a model in the global scene, from one of three parameter sets.
 * execute() lets readPlace() turn the chosen set into a Place; the readers log their own failures
 * and return nothing, so execute() then just stops. The checks that do not depend on the set
 * follow in execute(): the coordinates must fit a float and the name must lead to a model before a
 * SelectedPoint is made. The menu entry uses the set for the selected model, and focusChanged()
 * enables it when the focused element is a model.
 */
#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/commands/scenecommand.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/userlengths.h"

#include <cmath>
#include <limits>
#include <optional>

using namespace zeb::main;
using namespace zeb::scene;
using zeb::log::warn;
using zeb::util::ZPointer;

namespace zeb::commands::scene {

namespace {

/// Where a point is to go.
struct Place
{
    QString element;
    /// In scene coordinates.
    vcg::Point3<double> point;
    // Keeps this default for the two parameter sets that carry no face index.
    unsigned long face = SelectedPoint::NoFace;
};

// Returns nullopt_t, which converts to an empty optional, so that a reader can log and give up in
// a single return statement.
std::nullopt_t reject(const QString& text)
{
    warn(text);
    return std::nullopt;
}

// Gives false for null as well, so a caller that wants a separate message for a missing element
// has to test for that first.
bool isModel(const ZPointer<SceneElement>& element)
{
    return element && element->getTypeName() == SceneVCGModel::TypeName;
}

/// What is drawn must.
bool fitsSinglePrecision(const vcg::Point3<double>& point)
{
    // Written as "at most the maximum" so that NaN and both infinities fail too. The largest float
    // is about 3.4e38, so 1e39 is rejected although a double holds it.
    return std::all_of(std::begin(point.v), std::end(point.v),
                       [](double value) { return std::abs(value) <= std::numeric_limits<float>::max(); });
}

std::optional<Place> readOnNamedModel(const ParameterSet* set)
{
    Place place;
    if (!readParameters(set, place.element, place.point[0], place.point[1], place.point[2]))
        return reject(QObject::tr("Parameter failure"));
    return place;
}

/// These coordinates are lengths of the user.
std::optional<Place> readOnSelectedModel(const ParameterSet* set)
{
    // Kept apart from the final point because these numbers are in the user's unit until
    // toSceneLengths() has converted them.
    zeb::math::Vector3 lengths;
    if (!readParameters(set, lengths[0], lengths[1], lengths[2]))
        return reject(QObject::tr("Parameter failure"));
    // If several elements are selected, the first in the list gets the point. The test for an
    // empty list has to stand before front(), which is undefined on an empty list.
    const Scene::List selected = _GlobalScene()->getSelectedElements();
    if (selected.empty() || !isModel(selected.front()))
        return reject("Please select an model");
    const zeb::math::Vector3 point = toSceneLengths(*_GlobalScene(), lengths);
    return Place{selected.front()->getName(), {point[0], point[1], point[2]}};
}

std::optional<Place> readOnFace(const ParameterSet* set)
{
    QString name;
    // The parameter type admits an array of any length, while the indices 0 to 2 below need
    // exactly three entries. An array of two or four numbers is therefore rejected before it is
    // indexed.
    std::vector<double> point;
    unsigned int face = 0;
    if (!readParameters(set, name, point))
        return reject(QObject::tr("Parameter failure"));
    if (point.size() != 3)
        return reject("Invalid array");
    // The face index is the third parameter, hence position 2. It is read apart from the name and
    // the array, after the length of the array has been checked.
    if (!readParameter(set, 2, face))
        return reject(QObject::tr("Parameter failure"));
    return Place{name, {point[0], point[1], point[2]}, face};
}

// The unit is appended to the descriptions alone; the names x, y and z stay the same in both sets
// that use this.
void addCoordinates(ParameterSet& set, const QString& unit = QString())
{
    set.addParameter(new Parameter<double>("x", QObject::tr("x coordinate") + unit));
    set.addParameter(new Parameter<double>("y", QObject::tr("y coordinate") + unit));
    set.addParameter(new Parameter<double>("z", QObject::tr("z coordinate") + unit));
}

} // namespace

/// Puts a selected point on a model.
class SelectPoint : public SceneCommand
{
public:
    static constexpr char CommandName[] = "selectpoint";

    SelectPoint()
        : SceneCommand(new CommandDescriptor(QObject::tr("Adds a point to the scene"), CommandName), nullptr)
    {
        // The ID given to a set here is what getSelectedID() is compared with in readPlace(), so a
        // new set needs a value in SetID, an entry in the list below and a case there.
        ParameterSet onNamedModel(OnNamedModel, QString());
        onNamedModel.addParameter(new Parameter<QString>("name", QObject::tr("Element name")));
        addCoordinates(onNamedModel);
        ParameterSet onSelectedModel(OnSelectedModel, QString());
        addCoordinates(onSelectedModel, QObject::tr(", in mm"));
        ParameterSet onFace(OnFace, QString());
        onFace.addParameter(new Parameter<QString>("name", QObject::tr("Element name")));
        onFace.addParameter(new Parameter<std::vector<double>>("point", QObject::tr("Array with 3 elements [x,y,z]")));
        onFace.addParameter(new Parameter<unsigned int>("index", QObject::tr("face index")));
        getParameterSets() = {onNamedModel, onSelectedModel, onFace};

        auto* const entry =
            new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Scene"), 11, CommandName, "Add point",
                                     new QIcon(":/module_scene/image/addselectedpoint.png"));
        entry->setShortcut(QKeySequence("P"));
        // The entry has no way to ask for an element name or a face, so it is tied to the set that
        // takes the model from the selection.
        entry->useOnly({onSelectedModel});
        entry->enableQAction(false);
        getCommandGUIDescriptors().push_back(entry);
    }

    void execute() override
    {
        const std::optional<Place> place = readPlace();
        if (!place)
            return;
        // All three sets end in this lookup by name, even the one for the selected model, whose
        // reader has put the name of that model into the Place.
        const auto element = _GlobalScene()->getSceneElement(place->element);
        if (!fitsSinglePrecision(place->point)) {
            warn(QObject::tr("Parameter failure"));
        } else if (!element) {
            // Must come before the test for a model, which is false for null too and would report
            // a missing element as one of the wrong type.
            warn(QObject::tr("Sceneelement '%1' not found").arg(place->element));
        } else if (!isModel(element)) {
            refuse(4000, QObject::tr("Sceneelement is not a model"));
        } else {
            _GlobalScene()->addSelectedPoint(new SelectedPoint(element.get(), place->point, place->face));
        }
    }

protected:
    // front() is the menu entry that the constructor has pushed. With no focused element isModel()
    // is false and the entry is disabled.
    void focusChanged() override { getCommandGUIDescriptors().front()->enableQAction(isModel(getFocusedElement())); }

private:
    enum SetID { OnNamedModel = 0, OnSelectedModel = 1, OnFace = 2 };

    std::optional<Place> readPlace() const
    {
        switch (getSelectedID()) {
        case OnNamedModel:
            return readOnNamedModel(getSelectedParameterSet());
        case OnSelectedModel:
            return readOnSelectedModel(getSelectedParameterSet());
        case OnFace:
            return readOnFace(getSelectedParameterSet());
        }
        // Reached when the ID matches none of the cases above.
        return reject("Invalid parameterset specified!");
    }
};

namespace {

// Initialising this constant registers the command as a side effect; the value itself is not read
// here.
const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<SelectPoint>();

} // namespace

} // namespace zeb::commands::scene
