/*
 * Answers questions about steps from the first sub-model, saves the sub-models one after another
 * inside one element, and compares their scaling with the proxy's own. Since only the first is
 * asked, the sub-models must agree on their steps. Without sub-models there are no steps, and the
 * integrity check holds.
 */
#include "module_diagram/models/multidiagramproxy.h"

#include "kernel/log/warn.h"

using zeb::log::warn;

namespace zeb::diagram::model {

namespace {

int refuse(zeb::log::Place caller = zeb::log::Place())
{
    warn("This method should not be called", caller);
    return 0;
}

auto getScaling(const DiagramModel& model)
{
    return std::tuple(model.getUseScalling(), model.getNormMax(), model.getScaleRate(), model.getSumStepScalling());
}

} // namespace

int MultiDiagramProxy::getStepCount() const
{
    return getDiagramModels().empty() ? 0 : getDiagramModels().front()->getStepCount();
}

std::vector<unsigned long> MultiDiagramProxy::getDeletedSteps() const
{
    return getDiagramModels().empty() ? std::vector<unsigned long>() : getDiagramModels().front()->getDeletedSteps();
}

bool MultiDiagramProxy::saveSource(QXmlStreamWriter* writer) const
{
    writer->writeStartElement("multidiagramproxy");
    writer->writeAttribute("size", QString::number(getDiagramModels().size()));
    bool isSaved = true;
    // The loop goes on after a sub-model has failed, so each one counted in the size attribute is
    // still asked to write itself, and the element is closed. One failure is enough to make the
    // result false.
    for (const tDiagramModelPtr& model : getDiagramModels())
        isSaved &= model->saveSource(writer);
    writer->writeEndElement();
    return isSaved;
}

bool MultiDiagramProxy::checkIntegrity() const
{
    return std::all_of(getDiagramModels().begin(), getDiagramModels().end(),
                       [this](const tDiagramModelPtr& model) { return getScaling(*model) == getScaling(*this); });
}

int MultiDiagramProxy::getInternalValueCountForStep(int) const
{
    return refuse();
}

float MultiDiagramProxy::getInternalValue(int, int) const
{
    return refuse();
}

float MultiDiagramProxy::getInternalMaxValue() const
{
    return refuse();
}

} // namespace zeb::diagram::model
