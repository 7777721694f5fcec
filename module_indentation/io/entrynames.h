#pragma once

/// The module's entries in a project file: an index, and beside it a document for each job.
namespace zeb::indentation::entries {

constexpr char Folder[] = "indentation/";
constexpr char Index[] = "indentation/data.xml";

} // namespace zeb::indentation::entries
