#pragma once

#include "kernel/log/logger.h"
#include "module_diagram/models/modelcolor.h"
#include "module_diagram/models/modelinfotext.h"

#include <QObject>

#include <optional>
#include <vector>

namespace zeb::diagram::model {

/// The numbers of a diagram: a sequence of steps, each with any number of values, its sub-steps. Base values are
/// unscaled, the others are multiplied by the scale rate. The sub-steps of a multi model are those of its
/// sub-models, one model after the other.
///
/// A value is read once, and a maximum is found once, until the subclass says that its data have changed.
/// A model is used by the thread that made it.
class DiagramModel : public QObject, public zeb::util::ZMemoryManaged<DiagramModel>
{
    Q_OBJECT

public:
    using tDiagramModelPtr = zeb::util::ZPointer<DiagramModel>;
    using Models = std::deque<tDiagramModelPtr>;

    /// The maximum that scaling takes to the norm max.
    enum SumStepScalling {
        LARGEST_VALUE = 0,
        /// The sum of one step of one sub-model.
        LARGEST_MODEL_SUM = 1,
        /// The sum of one step of all sub-models together.
        LARGEST_SUM = 2
    };
    static constexpr float DefaultNormMax = 400;

    /// Not inline: GCC would guess that the counting base is the whole object, and warn about deleting that.
    unsigned int releaseReference() const;

    virtual int getStepCount() const = 0;
    /// The steps that were deleted one by one since the model was made, each with the number that it had then.
    virtual std::vector<unsigned long> getDeletedSteps() const { return {}; }
    int getValueCountForStep(int step) const;
    float getBaseValue(int step, int subStep) const;
    float getScaledValue(int step, int subStep) const { return getBaseValue(step, subStep) * m_ScaleRate; }
    float getBaseSum(int step) const { return addUp(step, 1); }
    float getSum(int step) const { return addUp(step, m_ScaleRate); }

    // Maxima over all steps; never below 0

    float getMaxBaseValue() const;
    float getMaxBaseSum() const;
    float getMaxSum() const { return getMaxBaseSum() * m_ScaleRate; }
    /// The largest of any one plain model.
    float getMaxModelBaseSum() const { return isMulti() ? getMultiMaxBaseSum() : getMaxBaseSum(); }
    float getMaxModelSum() const { return isMulti() ? getMultiMaxSum() : getLargestSum(); }
    /// The largest of any one sub-model. A warning and 0 for a plain model.
    float getMultiMaxBaseValue() const;
    float getMultiMaxBaseSum() const;
    float getMultiMaxSum() const;

    // Scaling; a multi model passes it on

    /// Warns, and changes nothing, when the mode is no SumStepScalling. Without a value above 0 the rate is 1.
    void setUseScalling(bool use, int mode, float normMax);
    /// Scales to a multiple of DefaultNormMax; the factor 1 does not switch scaling on.
    void setScallingFactor(float factor);
    /// For views, after the data have changed.
    void updateScalling() { setUseScalling(m_UseScalling, m_SumStepScalling, m_NormMax); }
    bool getUseScalling() const { return m_UseScalling; }
    int getSumStepScalling() const { return m_SumStepScalling; }
    /// DefaultNormMax in place of one that no picture can have.
    float getNormMax() const;
    float getScaleRate() const { return m_ScaleRate; }

    // Colours and texts: black and empty where the colour or text model is missing or has no such entry

    virtual QBrush getColor(int step, int subStep) const;
    virtual QString getText(int step, int subStep) const;
    /// The first step that has values, or 0. Its first entry stands for the model as a whole.
    int findFirstFilledStep() const;
    void setModelColor(const zeb::util::ZPointer<ModelColor>& colors) { m_Colors = colors; }
    void setModelInfoText(const zeb::util::ZPointer<ModelInfoText>& texts) { m_Texts = texts; }
    zeb::util::ZPointer<ModelColor> getModelColor() const { return m_Colors; }
    zeb::util::ZPointer<ModelInfoText> getModelInfoText() const { return m_Texts; }

    // Sub-models

    virtual bool isMulti() const { return false; }
    const Models& getDiagramModels() const { return m_Models; }
    /// The sub-models of a multi model; a plain model gives itself.
    std::vector<DiagramModel*> getPlainModels();
    /// Warns, and does nothing, when this is no multi model or the numbers of steps differ.
    void addDiagramModel(const tDiagramModelPtr& model);

    /// Writes the element "model".
    bool save(QXmlStreamWriter* writer) const;
    /// Writes the element that tells where the data come from.
    virtual bool saveSource(QXmlStreamWriter*) const { return true; }

    // The data of a plain model

    virtual int getInternalValueCountForStep(int step) const = 0;
    virtual float getInternalValue(int step, int subStep) const = 0;
    virtual float getInternalMaxValue() const;
    /// getInternalValue(), read once; 0 when there is no such entry.
    float getValue(int step, int subStep) const;

signals:
    void dataSourceRemoved();
    void dataAdded();
    void dataChanged();
    void dataDeleted();

protected:
    /// For every change of the data but further steps at their end.
    void forgetValues();
    void resetScaleRate() { m_ScaleRate = 1; }

private slots:
    void dataMultiAdded();
    void dataMultiDeleted();

private:
    /// A maximum over the first steps, which goes on from there when more have come.
    struct Maximum
    {
        std::uint64_t generation = 0;
        float rate = 1;
        int steps = 0;
        float value = 0;
    };

    const std::vector<float>& getValues(int step) const;
    float addUp(int step, float rate) const;
    std::uint64_t getGeneration() const;
    template <class OfStep>
    float update(Maximum& maximum, float rate, const OfStep& ofStep) const;
    /// The largest getSum(), which is rounded otherwise than getMaxSum().
    float getLargestSum() const;
    float getLargestOfModels(float (DiagramModel::*maximum)() const, zeb::log::Place caller = zeb::log::Place()) const;
    const DiagramModel* findOwner(int step, int& subStep, zeb::log::Place caller = zeb::log::Place()) const;
    float getScaledMaximum() const;
    bool haveAllModelsNotified();

    zeb::util::ZPointer<ModelColor> m_Colors;
    zeb::util::ZPointer<ModelInfoText> m_Texts;
    Models m_Models;
    std::size_t m_Notifications = 0;

    bool m_UseScalling = false;
    int m_SumStepScalling = LARGEST_VALUE;
    float m_NormMax = DefaultNormMax;
    float m_ScaleRate = 1;

    /// Rises whenever what was read no longer holds.
    std::uint64_t m_Generation = 0;
    mutable std::vector<std::optional<std::vector<float>>> m_Values;
    mutable Maximum m_MaxValue, m_MaxBaseSum, m_MaxSum;
};

} // namespace zeb::diagram::model
