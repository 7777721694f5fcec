#pragma once

#include "module_diagram/models/diagrammodel.h"

#include <memory>

namespace zeb::diagram::model {

/// A table of numbers, a row for each step. What lies outside it throws std::out_of_range.
class VectorDiagramModel : public DiagramModel
{
public:
    using Table = std::vector<std::vector<float>>;

    /// A table that it does not own must outlive it, and may get further rows.
    VectorDiagramModel(const Table* values, bool ownsValues)
        : mp_Values(values)
        , mp_OwnedValues(ownsValues ? values : nullptr)
    {
    }

    int getStepCount() const override { return int(mp_Values->size()); }
    int getInternalValueCountForStep(int step) const override { return int(mp_Values->at(step).size()); }
    float getInternalValue(int step, int subStep) const override { return mp_Values->at(step).at(subStep); }

private:
    const Table* mp_Values;
    std::unique_ptr<const Table> mp_OwnedValues;
};

} // namespace zeb::diagram::model
