#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

class QIODevice;

namespace zeb::diagram::report {

/// A report as the project keeps it: compressed. Copies are cheap.
class Document
{
public:
    enum class Type : qint32 { Form = 0 };

    /// The most bytes that a report may have before compression.
    static constexpr int MaxSize = 1 << 30;

    explicit Document(const QString& name, Type type = Type::Form);

    Type getType() const { return m_Type; }

    /// False, and nothing changes, for more than MaxSize.
    bool setData(const QByteArray& data);
    /// Empty also when the data are damaged: they announce more than MaxSize, or do not inflate to what they announce.
    QByteArray getData() const;
    /// Damaged or not.
    bool hasData() const;

    /// Writes the container, with the data as they came; false when the device did not take all of it.
    bool save(QIODevice* device) const;
    /// Nothing, and a warning, unless the device holds a whole container.
    static std::optional<Document> load(QIODevice* device);

private:
    QString m_Name;
    Type m_Type;
    QByteArray m_Compressed;
};

} // namespace zeb::diagram::report
