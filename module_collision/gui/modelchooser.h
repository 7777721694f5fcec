#pragma once

#include "module_collision/gui/grouprows.h"

#include <QComboBox>

namespace zeb::gui::collision {

/// Whose groups the table lists: all models, a unit of models that move together, or one model.
class ModelChooser : public QComboBox
{
public:
    /// Follows the scene, without a signal. What was chosen stays chosen while it exists.
    void fill();

    /// In the order of their creation.
    ModelGroups getChosenModels() const;
    /// Empty for all models.
    QString getChosenName() const;

private:
    struct Entry
    {
        enum Kind { All, Unit, Model };

        Kind kind = All;
        /// A serial number.
        std::uint64_t element = 0;
        QString text;

        bool operator==(const Entry& other) const
        {
            return kind == other.kind && element == other.element && text == other.text;
        }
    };

    Entry getChosen() const;

    std::vector<Entry> m_Entries;
};

} // namespace zeb::gui::collision
