#include "kernel/main/parameter/castclass.h"

#include "kernel/main/parameter/castclassmanager.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"

#include <QLocale>

#include <cmath>

namespace zeb::main {

using zeb::util::ParameterStringAnalyzer;
using zeb::util::quoteArgument;

namespace {

template <class T>
std::optional<T> finite(T value, bool converted)
{
    return converted && std::isfinite(value) ? std::optional<T>(value) : std::nullopt;
}

std::vector<QString> readTexts(const QString& text, bool isList)
{
    std::vector<QString> items = ParameterStringAnalyzer::findParameters(isList ? text.mid(1, text.size() - 2) : text);
    for (QString& item : items)
        item = ParameterStringAnalyzer::unquote(item);
    return items;
}

template <class List>
QString writeTexts(const List& texts)
{
    // One empty text needs its quotes, or the list would have none.
    if (texts.size() == 1 && texts.front().isEmpty())
        return "[\"\"]";

    QStringList quoted;
    for (const QString& text : texts)
        quoted.append(quoteArgument(text));
    return '[' + quoted.join(',') + ']';
}

} // namespace

CastClass::~CastClass() = default;

std::optional<bool> BoolCastClass::read(const QString& text) const
{
    const QString word = text.trimmed();
    if (word == "1" || word == "true")
        return true;
    if (word == "0" || word == "false")
        return false;
    return std::nullopt;
}

QString BoolCastClass::write(const bool& value) const
{
    return value ? "1" : "0";
}

std::optional<int> IntegerCastClass::read(const QString& text) const
{
    bool converted = false;
    const int value = text.trimmed().toInt(&converted);
    return converted ? std::optional<int>(value) : std::nullopt;
}

QString IntegerCastClass::write(const int& value) const
{
    return QString::number(value);
}

std::optional<unsigned int> UnsignedIntegerCastClass::read(const QString& text) const
{
    bool converted = false;
    const unsigned int value = text.trimmed().toUInt(&converted);
    return converted ? std::optional<unsigned int>(value) : std::nullopt;
}

QString UnsignedIntegerCastClass::write(const unsigned int& value) const
{
    return QString::number(value);
}

std::optional<float> FloatCastClass::read(const QString& text) const
{
    bool converted = false;
    const float value = text.trimmed().toFloat(&converted);
    return finite(value, converted);
}

QString FloatCastClass::write(const float& value) const
{
    for (int digits = 6; digits < 9; ++digits) {
        const QString text = QString::number(value, 'g', digits);
        if (text.toFloat() == value)
            return text;
    }
    return QString::number(value, 'g', 9);
}

std::optional<double> DoubleCastClass::read(const QString& text) const
{
    bool converted = false;
    const double value = text.trimmed().toDouble(&converted);
    return finite(value, converted);
}

QString DoubleCastClass::write(const double& value) const
{
    return QString::number(value, 'g', QLocale::FloatingPointShortest);
}

std::optional<QColor> QColorCastClass::read(const QString& text) const
{
    // "#" is quoted in a command string by callers that quote every text.
    const QString name = ParameterStringAnalyzer::unquote(text).trimmed();
    return QColor::isValidColor(name) ? std::optional<QColor>(name) : std::nullopt;
}

QString QColorCastClass::write(const QColor& value) const
{
    if (!value.isValid())
        return QString();
    return value.name(value.alpha() == 255 ? QColor::HexRgb : QColor::HexArgb);
}

std::optional<std::vector<QString>> QStringVectorCastClass::read(const QString& text) const
{
    const QString trimmed = text.trimmed();
    if (trimmed.isEmpty())
        return std::nullopt;
    return readTexts(trimmed, ParameterStringAnalyzer::isList(trimmed));
}

QString QStringVectorCastClass::write(const std::vector<QString>& value) const
{
    return writeTexts(value);
}

std::optional<QStringList> QStringListCastClass::read(const QString& text) const
{
    const QString trimmed = text.trimmed();
    if (trimmed.isEmpty())
        return QStringList();
    const std::vector<QString> items = readTexts(trimmed, ParameterStringAnalyzer::isList(trimmed));
    return QStringList(items.begin(), items.end());
}

QString QStringListCastClass::write(const QStringList& value) const
{
    return writeTexts(value);
}

template <class T>
VectorCastClass<T>::VectorCastClass(CastClass* element)
    : m_Element(element ? element : CastClassManager::createCastClassForType(typeid(T)))
{
}

template <class T>
std::optional<std::vector<T>> VectorCastClass<T>::read(const QString& text) const
{
    const QString trimmed = text.trimmed();
    if (!ParameterStringAnalyzer::isList(trimmed))
        return std::nullopt;

    std::vector<T> values;
    for (const QString& item : ParameterStringAnalyzer::findParameters(trimmed.mid(1, trimmed.size() - 2))) {
        auto* const value = static_cast<T*>(m_Element->fromString(item));
        if (!value)
            return std::nullopt;
        values.push_back(*value);
        m_Element->deleteValue(value);
    }
    return values.empty() ? std::nullopt : std::make_optional(std::move(values));
}

template <class T>
QString VectorCastClass<T>::write(const std::vector<T>& value) const
{
    QStringList items;
    for (const T& element : value)
        items.append(m_Element->toString(&element));
    return '[' + items.join(',') + ']';
}

template class VectorCastClass<int>;
template class VectorCastClass<unsigned int>;
template class VectorCastClass<double>;

} // namespace zeb::main
