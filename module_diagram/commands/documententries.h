#pragma once

namespace zeb::commands::diagram {

/// Where a project archive has its documents, and the entry that tells their names.
constexpr char DocumentFolder[] = "documents/";
constexpr char DocumentListEntry[] = "documents/master.xml";

} // namespace zeb::commands::diagram
