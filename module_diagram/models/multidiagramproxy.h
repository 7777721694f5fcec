#pragma once

#include "module_diagram/models/diagrammodel.h"

namespace zeb::diagram::model {

/// The multi model: it has no data but those of its sub-models.
class MultiDiagramProxy : public DiagramModel
{
    Q_OBJECT

public:
    bool isMulti() const override { return true; }
    int getStepCount() const override;
    std::vector<unsigned long> getDeletedSteps() const override;
    bool saveSource(QXmlStreamWriter* writer) const override;
    /// Whether all sub-models are still scaled as the proxy is.
    bool checkIntegrity() const;

    /// These three warn and give 0.
    int getInternalValueCountForStep(int step) const override;
    float getInternalValue(int step, int subStep) const override;
    float getInternalMaxValue() const override;
};

} // namespace zeb::diagram::model
