#pragma once

#include "kernel/util/zmemorymanaged.h"
#include "kernel/util/zpointer.h"
#include "module_diagram/models/steplists.h"

#include <QBrush>
#include <QXmlStreamWriter>

namespace zeb::diagram::model {

/// Gives each entry of a diagram model its brush.
class ModelColor : public zeb::util::ZMemoryManaged<ModelColor>
{
public:
    virtual QBrush getColor(int step, int subStep) const = 0;
    /// Whether getColor() has an answer.
    virtual bool hasEntry(int /*step*/, int /*subStep*/) const { return true; }

    /// Writes the element "modelcolor".
    bool save(QXmlStreamWriter* writer) const;

protected:
    virtual bool saveSection(QXmlStreamWriter*) const { return true; }
};

/// Another colour on every call.
class RandomModelColor : public ModelColor
{
public:
    QBrush getColor(int, int) const override;
};

class SingleModelColor : public ModelColor
{
public:
    explicit SingleModelColor(const QColor& color)
        : m_Color(color)
    {
    }

    QBrush getColor(int, int) const override { return m_Color; }

protected:
    bool saveSection(QXmlStreamWriter* writer) const override;

private:
    QColor m_Color;
};

/// The brushes that were added; black for other entries.
class DequeModelColor : public ModelColor, public StepLists<QBrush>
{
public:
    void addColor(int step, const QBrush& brush) { add(step, brush); }

    QBrush getColor(int step, int subStep) const override { return get(step, subStep, Qt::black); }
};

} // namespace zeb::diagram::model
