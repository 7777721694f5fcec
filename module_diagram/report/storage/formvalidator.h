#pragma once

#include <QAbstractMessageHandler>
#include <QSet>
#include <QSourceLocation>
#include <QXmlSchema>
#include <QXmlSchemaValidator>

namespace zeb::diagram::report {

/// Checks report XML against the schema of the module, and fetches nothing that the text names.
class FormValidator : public QAbstractMessageHandler
{
    Q_OBJECT
public:
    explicit FormValidator(QObject* parent = nullptr);

    bool validate(const QString& xml);
    /// For a report as the program writes it: its pages are valid, and will not be checked while they stay so.
    void trust(const QString& xml);

    /// The last message, which a successful run does not clear. Its text is HTML.
    QtMsgType getMessageType() const { return m_MessageType; }
    QString getMessage() const { return m_Message; }
    int getLine() const { return m_Location.line(); }
    int getColumn() const { return m_Location.column(); }

protected:
    void handleMessage(QtMsgType type, const QString& description, const QUrl& identifier,
                       const QSourceLocation& location) override;

private:
    QtMsgType m_MessageType = QtDebugMsg;
    QString m_Message;
    QSourceLocation m_Location;
    /// Hashes of pages that are known to be valid. In a long report, only what the user has changed is checked.
    QSet<QByteArray> m_ValidPages;
    QXmlSchema m_Schema;
    QXmlSchemaValidator m_Validator;
};

} // namespace zeb::diagram::report
