#pragma once

#include "module_indentation/search/gridsearch.h"

namespace zeb::indentation {

/// Tries all placements of a job with one position, and writes what it finds into the payload of a "Result". Null when
/// it was stopped, or as soon as it shows that there is more than an answer can carry.
///
/// However many contacts there are, it takes little more memory than the answer has bytes.
QByteArray createAnswer(const GridJob& job, const GridSearch& search, GridSearch::Hooks hooks);

} // namespace zeb::indentation
