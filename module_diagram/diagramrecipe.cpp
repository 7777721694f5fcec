/*
 * Takes a diagram of contacts apart into a recipe, and builds a similar one from a recipe on fresh
 * models. DiagramRecipe::of collects sources, colours and measure from the plain models, then
 * kind, decorations, scaling and range from the diagram as a whole. createDiagram goes the other
 * way: models from the collision groups, then scaling, diagram, range and axis units. The
 * diagram's own parameters stay outside the recipe; copyParameters carries them over once both
 * diagrams exist.
 */
#include "module_diagram/diagramrecipe.h"

#include "kernel/log/warn.h"
#include "kernel/main/parameter/parameterset.h"
#include "module_collision/handler.h"
#include "module_diagram/diagrams/decorators/xyaxis.h"
#include "module_diagram/diagrams/diagramtypes.h"
#include "module_diagram/models/multidiagramproxy.h"
#include "module_diagram/models/zebdiagrammodel.h"
#include "module_scene/tree/measuresystem.h"

using namespace zeb::diagram::model;
using zeb::collision::Handler;
using zeb::diagram::diagrams::Diagram;
using zeb::diagram::diagrams::XYAxis;
using zeb::log::warn;
using zeb::main::AbstractParameter;
using zeb::main::ParameterSet;

namespace zeb::diagram {

namespace {

/// Kind and axis may both have a "Line width".
AbstractParameter* findInSet(Diagram& diagram, const QString& setName, const QString& name)
{
    if (ParameterSet* const set = diagram.getParameterSet(setName))
        for (AbstractParameter* parameter : set->getParameterList())
            if (parameter->getParameterName() == name)
                return parameter;
    return nullptr;
}

/// For the x axis and the y axis.
std::pair<QString, QString> getAxisUnits(int measure)
{
    // The units are read at the time of the call; a diagram keeps these texts until setAxisUnits
    // is called for it again.
    const zeb::util::MeasureSystem* const units = zeb::util::MeasureSystem::getInstance();
    switch (measure) {
    case ZebDiagramModel::AREA:
        return {QObject::tr("steps"), units->getMeasureQuadricExtension()};
    case ZebDiagramModel::FACES:
        return {QObject::tr("steps"), QObject::tr("triangles")};
    case ZebDiagramModel::PERIMETER:
        return {QObject::tr("steps"), units->getMeasureExtension()};
    case ZebDiagramModel::PERIMETER_AREA_QUOTIENT:
        // A length divided by an area leaves one over a length, so mm over qmm gives 1/mm.
        return {QObject::tr("steps"), "1/" + units->getMeasureExtension()};
    case ZebDiagramModel::HIERARCHY:
        return {QObject::tr("steps"), "Y"};
    default:
        return {"X", "Y"};
    }
}

// The kind must be one that findDiagramKind knows, because its entry is used without a test.
DiagramModel::Models createSourceModels(const DiagramRecipe& recipe)
{
    const bool hasColorPerModel = diagrams::findDiagramKind(recipe.kind)->hasColorPerModel;
    DiagramModel::Models models;
    for (const DiagramRecipe::Source& source : recipe.sources) {
        // A source without collision groups is skipped, so the models may be fewer than the
        // sources. The colour is taken from the source itself and not by position, and so still
        // fits its model.
        const auto groups = Handler::getInstance()->findCollisionGroups(source.model.lock().get());
        if (!groups)
            continue;
        auto* const model = new ZebDiagramModel(groups, recipe.measure);
        // The list takes ownership first; the plain pointer stays usable because the list holds
        // the model.
        models.emplace_back(model);
        if (hasColorPerModel)
            model->useSingleColor(source.color);
        else
            model->useGroupColors();
    }
    return models;
}

DiagramHandler::ModelPtr createModel(const DiagramRecipe& recipe)
{
    // Held until the function returns, so that the models of all sources are built during one
    // hold.
    const auto steps = Handler::getInstance()->holdSteps();
    const DiagramModel::Models models = createSourceModels(recipe);
    // A single model is used directly; the proxy is needed only to join two or more.
    if (models.size() < 2)
        return models.empty() ? nullptr : models.front();
    const DiagramHandler::ModelPtr proxy(new MultiDiagramProxy);
    for (const auto& model : models)
        proxy->addDiagramModel(model);
    return proxy;
}

} // namespace

std::optional<DiagramRecipe> DiagramRecipe::of(Diagram& diagram)
{
    DiagramRecipe recipe;
    const DiagramHandler::ModelPtr model = diagram.getModel();
    for (DiagramModel* part : model->getPlainModels()) {
        const auto* const contacts = dynamic_cast<ZebDiagramModel*>(part);
        const auto groups = contacts ? contacts->getCollisionGroups() : nullptr;
        if (!groups) {
            warn("unknown diagram type");
            continue;
        }
        // Only a model with one colour for everything has a colour to keep; otherwise the source
        // gets an invalid QColor.
        const auto* const single = dynamic_cast<const SingleModelColor*>(part->getModelColor().get());
        recipe.sources.push_back(
            {groups->getSceneElement()->getWeakHandle(), single ? single->getColor(0, 0).color() : QColor()});
        // Fitting planes are a parameter of the stereo plot.
        recipe.measure = std::min<int>(contacts->getSelectOption(), ZebDiagramModel::STEREOPLOT);
    }
    if (recipe.sources.empty())
        return std::nullopt;
    recipe.kind = diagram.getType();
    recipe.decorations = DiagramHandler::getInstance()->getOptions(&diagram);
    // Relative to the default: a norm maximum of twice DefaultNormMax gives 2, and a model without
    // scaling gives 1.
    recipe.factor = model->getUseScalling() ? model->getNormMax() / DiagramModel::DefaultNormMax : 1;
    // Has to come before the range is read below.
    diagram.updateRangeLimit();
    recipe.firstStep = int(diagram.getRangeFrom());
    // The diagram's range excludes its end, the recipe's includes it: 5 to 10 becomes steps 5 to
    // 9. An empty range, 5 to 5, becomes the single step 5.
    recipe.lastStep = diagram.isRangeToEnd() ? OpenEnd : std::max(recipe.firstStep, int(diagram.getRangeTo()) - 1);
    return recipe;
}

DiagramHandler::DiagramPtr DiagramRecipe::createDiagram() const
{
    const DiagramHandler::ModelPtr model = createModel(*this);
    if (!model)
        return nullptr;
    const DiagramHandler* const handler = DiagramHandler::getInstance();
    // Must come before the factor is set, since it resets the norm maximum to the default that the
    // factor refers to.
    handler->alignModelToDiagram(kind, model);
    model->setScallingFactor(float(factor));
    DiagramHandler::DiagramPtr diagram = handler->createDiagram(kind, decorations, model);
    // Back to an end that is excluded. OpenEnd is one below the largest int, so adding one does
    // not overflow.
    diagram->setRangeLimit(firstStep, lastStep + 1);
    setAxisUnits(*diagram, measure);
    return diagram;
}

void setAxisUnits(Diagram& diagram, int measure)
{
    const auto [x, y] = getAxisUnits(measure);
    for (const auto& [name, unit] :
         {std::pair(XYAxis::getXAxisUnitParameterName(), x), {XYAxis::getYAxisUnitParameterName(), y}}) {
        // Nothing is found in a diagram without axes, which then stays as it is.
        if (AbstractParameter* const parameter = diagram.findParameter(name)) {
            parameter->setDefaultParameterForDefaultGUI(unit);
            parameter->castString(unit);
        }
    }
}

void copyParameters(Diagram& from, Diagram& to)
{
    for (const ParameterSet* set : from.getParameterSets()) {
        for (AbstractParameter* source : set->getParameterList()) {
            // Values travel as text, so the two parameters need not be the same object or class.
            // Where the target lacks the parameter or the source has no value, the target keeps
            // what it has.
            AbstractParameter* const target = findInSet(to, set->getParameterSetName(), source->getParameterName());
            if (target && source->hasValue())
                target->castString(source->toString());
        }
    }
}

} // namespace zeb::diagram
