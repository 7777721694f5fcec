/*
 * Collects the named, coloured angles that a stereo plot draws, from collision groups or from
 * fitting planes, and prepares the models for the same choice. The find functions return fresh
 * entries. The show functions change the select option and the colours of the models; for fitting
 * planes they also set the texts and register the elements to be watched. All four start from
 * findGroupModels, which settles the models that take part.
 */
#include "module_diagram/diagrams/stereoentries.h"

#include "kernel/log/warn.h"
#include "module_diagram/diagrams/painting.h"
#include "module_diagram/models/zebdiagrammodel.h"
#include "module_diagram/scenereferenceplane.h"
#include "module_diagram/util/angles.h"
#include "module_fittingtools/scenefittingplane.h"

using namespace zeb::diagram::model;
using zeb::log::warn;
using zeb::util::diagram::Angles;

namespace zeb::diagram::diagrams {

namespace {

/// The plain models up to the first that is of another class.
std::vector<ZebDiagramModel*> findGroupModels(DiagramModel& model, zeb::log::Place caller = zeb::log::Place())
{
    std::vector<ZebDiagramModel*> found;
    for (DiagramModel* plain : model.getPlainModels()) {
        auto* const groupModel = dynamic_cast<ZebDiagramModel*>(plain);
        if (!groupModel) {
            warn("StereoPlotDiagram::doThePainting - model is not a zebdiagram model", caller);
            break;
        }
        found.push_back(groupModel);
    }
    return found;
}

/// Every layout asks again, and setting it would drop what the model has read.
void select(ZebDiagramModel& model, int option)
{
    if (model.getSelectOption() != option)
        model.setSelectOption(option);
}

void addRegions(StereoEntries& entries, const ZebDiagramModel& model, int step, const Angles& angles,
                bool isOneOfSeveral)
{
    const auto groups = model.getCollisionGroups();
    if (!groups)
        return;
    // Steps count from 0: with five steps, 4 is the last that passes, while 5 warns and adds
    // nothing.
    if (step >= model.getStepCount())
        return warn(QString("There are no groups for time %1").arg(step));
    // With several models the element's name goes in front, so that groups of the same name can be
    // told apart.
    const QString owner = isOneOfSeveral ? groups->getSceneElement()->getName() : QString();
    // Lives to the end of the function, so the groups are read under it. The entries hold copies
    // of name and colour and no pointer to a group.
    const LockedStep locked(groups, step);
    for (const zeb::collision::CollisionGroup* group : locked.getGroups()) {
        // The reference holds only until the next emplace_back, which may move the entries, so the
        // angles are filled in at once.
        StereoEntry& entry = entries.emplace_back(StereoEntry{joinNames(owner, group->getName()), group->getColor()});
        angles.getAnglesFor(&entry.dip, &entry.dipDirection, group, groups->getSceneElement(), step, &entry.isUpward);
    }
}

void takeColorsAndNamesOfPlanes(ZebDiagramModel& model)
{
    // Both lists grow in the same pass, so the n-th colour and the n-th name belong to the same
    // visible plane.
    const zeb::util::ZPointer<DequeModelColor> colors = new DequeModelColor;
    const zeb::util::ZPointer<DequeModelInfoText> names = new DequeModelInfoText;
    for (const auto& plane : model.getFittingPlanes()) {
        // Stands before the visibility test, so that hidden planes are watched too.
        model.watchElementChange(plane.get());
        if (!plane->isVisible())
            continue;
        colors->addColor(0, plane->getAreaColor());
        names->addText(0, plane->getName());
    }
    model.setModelColor(colors);
    model.setModelInfoText(names);
}

} // namespace

StereoEntries findRegionEntries(DiagramModel& model, int firstStep, int endStep)
{
    const Angles angles;
    StereoEntries entries;
    const std::vector<ZebDiagramModel*> models = findGroupModels(model);
    // Entries come in the order of model, step and group. The end is exclusive: 2 and 5 give the
    // steps 2, 3 and 4.
    for (const ZebDiagramModel* groupModel : models)
        for (int step = firstStep; step < endStep; ++step)
            addRegions(entries, *groupModel, step, angles, models.size() > 1);
    return entries;
}

StereoEntries findFittingPlaneEntries(DiagramModel& model)
{
    const Angles angles;
    StereoEntries entries;
    for (const ZebDiagramModel* groupModel : findGroupModels(model))
        for (const auto& plane : groupModel->getFittingPlanes()) {
            // A hidden plane is kept and marked here, and it is the plot that passes over it.
            StereoEntry entry{plane->getName(), plane->getAreaColor(), plane->isVisible()};
            angles.getAnglesFor(&entry.dip, &entry.dipDirection, plane.get(), &entry.isUpward);
            entries.push_back(entry);
        }
    return entries;
}

void showRegions(DiagramModel& model)
{
    for (ZebDiagramModel* groupModel : findGroupModels(model)) {
        select(*groupModel, ZebDiagramModel::STEREOPLOT);
        groupModel->useGroupColors();
    }
}

void showFittingPlanes(DiagramModel& model)
{
    // Looked up once for all models. If there is none, only a model that has collision groups
    // causes a warning.
    const auto referencePlane = zeb::scene::diagram::SceneReferencePlane::find();
    for (ZebDiagramModel* groupModel : findGroupModels(model)) {
        select(*groupModel, ZebDiagramModel::STEREOPLOT_FITTING_PLANES);
        takeColorsAndNamesOfPlanes(*groupModel);
        if (referencePlane)
            groupModel->watchElementRemoval(referencePlane.get());
        else if (groupModel->getCollisionGroups())
            warn("no reference plane found");
    }
}

} // namespace zeb::diagram::diagrams
