#pragma once

class QScriptEngine;

namespace zeb::diagram::report {

/// Gives numbers format() and toCurrency(), dates format(pattern), and strings nl2br().
void registerPrototypeExtensions(QScriptEngine* engine);

} // namespace zeb::diagram::report
