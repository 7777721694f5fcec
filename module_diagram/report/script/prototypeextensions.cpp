/*
 * Gives numbers, dates and strings in report scripts some formatting methods. The native functions
 * are first made properties of a global object, and a short script then assigns them to the
 * prototypes of Number, Date and String. When a script calls one, the value that it is called on
 * arrives as thisObject().
 */
#include "module_diagram/report/script/prototypeextensions.h"

#include "module_diagram/report/script/script.h"

#include <QDateTime>
#include <QLocale>
#include <QScriptEngine>

#include <cmath>

namespace zeb::diagram::report {

namespace {

constexpr QChar EuroSign(0x20AC);

QScriptValue toCurrency(QScriptContext* context, QScriptEngine*)
{
    const QLocale system = QLocale::system();
    QString text = QString("%L1").arg(context->thisObject().toNumber(), 0, 'f', 2);
    if (!text.contains(system.decimalPoint()))
        text += system.decimalPoint() + QString("00");
    return system.country() == QLocale::Germany ? QString(text + ' ' + EuroSign) : text;
}

QScriptValue formatDate(QScriptContext* context, QScriptEngine*)
{
    const QString format = context->argumentCount() > 0 ? context->argument(0).toString() : QString();
    return context->thisObject().toDateTime().toString(format);
}

QScriptValue nl2br(QScriptContext* context, QScriptEngine*)
{
    // The line break itself is replaced and not kept: two lines a and b become a<br />b.
    return context->thisObject().toString().replace('\n', "<br />");
}

QScriptValue numberFormat(QScriptContext* context, QScriptEngine*)
{
    const double number = context->thisObject().toNumber();
    // The range is tested before the cast to qint64, which is undefined outside it; 2 to the power
    // of 63 itself no longer fits, hence the smaller sign. NaN fails the comparisons and is
    // formatted as a double.
    const bool isWhole = number >= -0x1p63 && number < 0x1p63 && std::trunc(number) == number;
    // As a double, 12345678 would be cut to six digits and shown with an exponent; as an integer
    // it keeps all its digits.
    return isWhole ? QString("%L1").arg(qint64(number)) : QString("%L1").arg(number);
}

} // namespace

void registerPrototypeExtensions(QScriptEngine* engine)
{
    QScriptValue functions = engine->newObject();
    engine->globalObject().setProperty("__myObject__", functions);
    functions.setProperty("toCurrency", engine->newFunction(&toCurrency));
    functions.setProperty("formatDate", engine->newFunction(&formatDate));
    functions.setProperty("nl2br", engine->newFunction(&nl2br));
    functions.setProperty("numberFormat", engine->newFunction(&numberFormat));
    // Runs last, since it looks up the properties set above by their names.
    Script("Number.prototype.toCurrency = __myObject__.toCurrency;"
           "Date.prototype.format = __myObject__.formatDate;"
           "String.prototype.nl2br = __myObject__.nl2br;"
           "Number.prototype.format = __myObject__.numberFormat;",
           0)
        .eval(engine);
}

} // namespace zeb::diagram::report
