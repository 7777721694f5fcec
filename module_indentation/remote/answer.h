#pragma once

#include "module_indentation/search/gridsearch.h"

namespace zeb::indentation {

/// The elements of a job that somebody else has sent.
struct JobElements
{
    ElementHandle mover;
    ElementHandle resting;
};

/// Tries all placements of a grid with one position, and writes what it finds into the payload of a "Result". Null when
/// it was stopped, or as soon as it shows that there is more than an answer can carry.
///
/// However many contacts there are, it takes little more memory than the answer has bytes.
QByteArray createAnswer(const JobElements& elements, const GridPointer& grid, const GridSearch& search,
                        GridSearch::Hooks hooks);

} // namespace zeb::indentation
