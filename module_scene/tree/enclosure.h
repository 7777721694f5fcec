#pragma once

namespace zeb::scene {

/// For types whose box and place are those of the elements below them. They hear of a move by its end; code that
/// places an element without transformFinish() tells them through refitGroups().
class Enclosure
{
public:
    virtual ~Enclosure() = default;
    /// Moves no other element.
    virtual void refit() = 0;
};

} // namespace zeb::scene
