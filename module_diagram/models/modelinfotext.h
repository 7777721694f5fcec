#pragma once

#include "kernel/util/zmemorymanaged.h"
#include "kernel/util/zpointer.h"
#include "module_diagram/models/steplists.h"

#include <QString>

namespace zeb::diagram::model {

/// Gives each entry of a diagram model its text.
class ModelInfoText : public zeb::util::ZMemoryManaged<ModelInfoText>
{
public:
    virtual QString getText(int step, int subStep) const = 0;
    /// Whether getText() has an answer.
    virtual bool hasEntry(int /*step*/, int /*subStep*/) const { return true; }
    /// The mesh model to which all entries belong; empty where the texts tell it themselves.
    virtual QString getModelName() const { return {}; }
};

/// The texts that were added; an empty one for other entries.
class DequeModelInfoText : public ModelInfoText, public StepLists<QString>
{
public:
    void addText(int step, const QString& text) { add(step, text); }

    QString getText(int step, int subStep) const override { return get(step, subStep, QString()); }
};

} // namespace zeb::diagram::model
