#pragma once

#include "module_diagram/models/diagrammodel.h"

/// What a stereo plot needs of the scene. The model is a ZebDiagramModel or a proxy of such; any other is warned about.
namespace zeb::diagram::diagrams {

/// A region or a fitting plane, with its angles in degrees: NaN where it has none.
struct StereoEntry
{
    QString name;
    QColor color;
    bool isVisible = true;
    double dip = 0;
    double dipDirection = 0;
    bool isUpward = false;
};
using StereoEntries = std::vector<StereoEntry>;

StereoEntries findRegionEntries(model::DiagramModel& model, int firstStep, int endStep);
StereoEntries findFittingPlaneEntries(model::DiagramModel& model);

/// Make the sub-steps of the model, with their colours and texts, its regions or its visible fitting planes.
void showRegions(model::DiagramModel& model);
void showFittingPlanes(model::DiagramModel& model);

} // namespace zeb::diagram::diagrams
