/*
 * Turns the raw numbers that a subclass supplies into cached values, sums, maxima and one scale
 * rate for a diagram. Reading goes through getValues(), which fills the cache step by step; sums
 * and maxima build on it, and the scale rate on the maxima. A multi model answers from its
 * sub-models, gives them its scale rate and gathers their signals. Cached results hold until
 * forgetValues() is called, which a subclass must do for any change other than steps added at the
 * end.
 */
#include "module_diagram/models/diagrammodel.h"

#include "kernel/log/warn.h"

using zeb::log::warn;

namespace zeb::diagram::model {

namespace {

constexpr float LargestNormMax = 100000;
constexpr double SmallestFactor = 0.1;

} // namespace

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wfree-nonheap-object"
unsigned int DiagramModel::releaseReference() const
{
    return ZMemoryManaged::releaseReference();
}
#pragma GCC diagnostic pop

int DiagramModel::getValueCountForStep(int step) const
{
    if (!isMulti())
        return getInternalValueCountForStep(step);
    int count = 0;
    for (const tDiagramModelPtr& model : m_Models)
        count += model->getInternalValueCountForStep(step);
    return count;
}

float DiagramModel::getBaseValue(int step, int subStep) const
{
    const DiagramModel* const owner = isMulti() ? findOwner(step, subStep) : this;
    return owner ? owner->getValue(step, subStep) : 0;
}

float DiagramModel::getValue(int step, int subStep) const
{
    const std::vector<float>& values = getValues(step);
    // A negative sub-step turns into a huge unsigned number here, so it too fails the comparison
    // and gives 0.
    return std::size_t(subStep) < values.size() ? values[subStep] : 0;
}

const std::vector<float>& DiagramModel::getValues(int step) const
{
    static const std::vector<float> none;
    if (step < 0 || step >= getStepCount())
        return none;
    // Steps added since the last call get empty slots, while those already read stay. Growing may
    // move the inner vectors, so a reference returned earlier holds only until this resize or
    // forgetValues().
    if (std::size_t(step) >= m_Values.size())
        m_Values.resize(getStepCount());
    if (!m_Values[step]) {
        std::vector<float> values(getInternalValueCountForStep(step));
        for (std::size_t i = 0; i < values.size(); ++i)
            values[i] = getInternalValue(step, int(i));
        m_Values[step] = std::move(values);
    }
    return *m_Values[step];
}

void DiagramModel::forgetValues()
{
    m_Values.clear();
    ++m_Generation;
}

float DiagramModel::addUp(int step, float rate) const
{
    float sum = 0;
    const auto add = [&](const DiagramModel& model) {
        for (const float value : model.getValues(step))
            sum += value * rate;
    };
    if (!isMulti())
        add(*this);
    for (const tDiagramModelPtr& model : m_Models)
        add(*model);
    return sum;
}

/// Turns the sub-step into the owner's.
const DiagramModel* DiagramModel::findOwner(int step, int& subStep, zeb::log::Place caller) const
{
    // Takes off the count of one model after the other until the sub-step falls within one: with
    // counts 3 and 2, sub-step 4 becomes 4 - 3 = 1, the second entry of the second model. Sub-step
    // 5 lies beyond both and gives null.
    for (const tDiagramModelPtr& model : m_Models) {
        const int count = model->getInternalValueCountForStep(step);
        if (subStep < count)
            return model.get();
        subStep -= count;
    }
    warn("value not found in multi model", caller);
    return nullptr;
}

std::uint64_t DiagramModel::getGeneration() const
{
    // The counters only rise, so the sum differs as soon as this model or a sub-model has
    // forgotten its values.
    std::uint64_t generation = m_Generation;
    for (const tDiagramModelPtr& model : m_Models)
        generation += model->m_Generation;
    return generation;
}

template <class OfStep>
float DiagramModel::update(Maximum& maximum, float rate, const OfStep& ofStep) const
{
    // A new generation or rate starts again from step 0 and value 0. Otherwise only further steps
    // are looked at: after 10 steps, a model grown to 12 evaluates steps 10 and 11.
    if (maximum.generation != getGeneration() || maximum.rate != rate)
        maximum = {getGeneration(), rate};
    for (const int count = getStepCount(); maximum.steps < count; ++maximum.steps)
        maximum.value = std::max(maximum.value, ofStep(maximum.steps));
    return maximum.value;
}

float DiagramModel::getInternalMaxValue() const
{
    return update(m_MaxValue, 1, [this](int step) {
        float largest = 0;
        for (const float value : getValues(step))
            largest = std::max(largest, value);
        return largest;
    });
}

float DiagramModel::getMaxBaseValue() const
{
    return isMulti() ? getMultiMaxBaseValue() : getInternalMaxValue();
}

float DiagramModel::getMaxBaseSum() const
{
    return update(m_MaxBaseSum, 1, [this](int step) { return getBaseSum(step); });
}

float DiagramModel::getLargestSum() const
{
    return update(m_MaxSum, m_ScaleRate, [this](int step) { return getSum(step); });
}

float DiagramModel::getLargestOfModels(float (DiagramModel::*maximum)() const, zeb::log::Place caller) const
{
    if (!isMulti())
        warn("This is not a multi model - return 0", caller);
    float largest = 0;
    for (const tDiagramModelPtr& model : m_Models)
        largest = std::max(largest, (model.get()->*maximum)());
    return largest;
}

float DiagramModel::getMultiMaxBaseValue() const
{
    return getLargestOfModels(&DiagramModel::getMaxBaseValue);
}

float DiagramModel::getMultiMaxBaseSum() const
{
    return getLargestOfModels(&DiagramModel::getMaxBaseSum);
}

float DiagramModel::getMultiMaxSum() const
{
    return getLargestOfModels(&DiagramModel::getLargestSum);
}

float DiagramModel::getNormMax() const
{
    // Zero, negative numbers, NaN and anything above 100000 give 400.
    return m_NormMax > 0 && m_NormMax <= LargestNormMax ? m_NormMax : DefaultNormMax;
}

float DiagramModel::getScaledMaximum() const
{
    if (m_SumStepScalling == LARGEST_VALUE)
        return getMaxBaseValue();
    return m_SumStepScalling == LARGEST_MODEL_SUM ? getMaxModelBaseSum() : getMaxBaseSum();
}

void DiagramModel::setUseScalling(bool use, int mode, float normMax)
{
    if (mode < LARGEST_VALUE || mode > LARGEST_SUM)
        return warn("unknown sumstepscalling");
    m_UseScalling = use;
    m_SumStepScalling = use ? mode : LARGEST_VALUE;
    m_ScaleRate = 1;
    if (use) {
        m_NormMax = normMax;
        // Mode and norm max must be set by now, since both calls read them. A maximum of 1600 with
        // norm max 400 gives the rate 0.25. One as tiny as 1e-40 would make the quotient infinite,
        // so the rate stays 1 then.
        if (const float maximum = getScaledMaximum(); maximum > 0 && std::isfinite(getNormMax() / maximum))
            m_ScaleRate = getNormMax() / maximum;
    }
    // Sub-models take over this rate instead of finding their own, which keeps their scaled values
    // comparable with each other.
    for (const tDiagramModelPtr& model : m_Models) {
        model->m_UseScalling = use;
        model->m_SumStepScalling = m_SumStepScalling;
        model->m_NormMax = normMax;
        model->m_ScaleRate = m_ScaleRate;
    }
}

void DiagramModel::setScallingFactor(float factor)
{
    if (factor < SmallestFactor)
        return warn("factor for scalling to small");
    setUseScalling(m_UseScalling || factor != 1, m_SumStepScalling, factor * DefaultNormMax);
}

QBrush DiagramModel::getColor(int step, int subStep) const
{
    if (isMulti()) {
        const DiagramModel* const owner = findOwner(step, subStep);
        return owner ? owner->getColor(step, subStep) : Qt::black;
    }
    // Asking hasEntry() first gives black quietly, where GroupColorModel::getColor() would warn
    // about a missing group.
    return m_Colors && m_Colors->hasEntry(step, subStep) ? m_Colors->getColor(step, subStep) : Qt::black;
}

QString DiagramModel::getText(int step, int subStep) const
{
    if (isMulti()) {
        const DiagramModel* const owner = findOwner(step, subStep);
        return owner ? owner->getText(step, subStep) : QString();
    }
    return m_Texts && m_Texts->hasEntry(step, subStep) ? m_Texts->getText(step, subStep) : QString();
}

int DiagramModel::findFirstFilledStep() const
{
    for (int step = 0; step < getStepCount(); ++step)
        if (getValueCountForStep(step) > 0)
            return step;
    return 0;
}

std::vector<DiagramModel*> DiagramModel::getPlainModels()
{
    if (!isMulti())
        return {this};
    std::vector<DiagramModel*> models;
    for (const tDiagramModelPtr& model : m_Models)
        models.push_back(model.get());
    return models;
}

void DiagramModel::addDiagramModel(const tDiagramModelPtr& model)
{
    if (!isMulti())
        return warn("Diagram is not marked as multi diagram - ignore add");
    for (const tDiagramModelPtr& other : m_Models)
        if (other->getStepCount() != model->getStepCount())
            return warn("could not add diagram model to model deque because of unequal steps");
    // The new model gets the present rate as it is; its own values count towards the rate only at
    // the next setUseScalling().
    if (m_UseScalling) {
        model->m_UseScalling = true;
        model->m_NormMax = m_NormMax;
        model->m_ScaleRate = m_ScaleRate;
    }
    m_Models.push_back(model);
    // Raises the generation. A new model whose own counter is still 0 would otherwise leave the
    // sum unchanged, and the cached maxima would go on without its values.
    forgetValues();
    connect(model.get(), &DiagramModel::dataSourceRemoved, this, &DiagramModel::dataSourceRemoved);
    connect(model.get(), &DiagramModel::dataAdded, this, &DiagramModel::dataMultiAdded);
    connect(model.get(), &DiagramModel::dataDeleted, this, &DiagramModel::dataMultiDeleted);
    connect(model.get(), &DiagramModel::dataChanged, this, &DiagramModel::dataChanged);
}

bool DiagramModel::haveAllModelsNotified()
{
    // Counts signals up to the number of sub-models: with three, the counter goes 1, 2, 0, and the
    // third signal is the one passed on. The divisor is not 0, because the slots are reached
    // through a sub-model already in the list.
    m_Notifications = (m_Notifications + 1) % m_Models.size();
    return m_Notifications == 0;
}

void DiagramModel::dataMultiAdded()
{
    if (haveAllModelsNotified())
        emit dataAdded();
}

void DiagramModel::dataMultiDeleted()
{
    if (haveAllModelsNotified())
        emit dataDeleted();
}

bool DiagramModel::save(QXmlStreamWriter* writer) const
{
    writer->writeStartElement("model");
    writer->writeAttribute("scalling", QString::number(m_UseScalling));
    writer->writeAttribute("sumstepscalling", QString::number(m_SumStepScalling));
    writer->writeAttribute("normmax", QString::number(m_NormMax));
    writer->writeAttribute("scalerate", QString::number(m_ScaleRate));
    // A failure is only returned, after the element has been closed, so the XML stays well formed.
    const bool isSaved = saveSource(writer);
    writer->writeEndElement();
    return isSaved;
}

} // namespace zeb::diagram::model
