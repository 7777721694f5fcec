/*
 * Validates report XML against the schema in the program's resources, leaving out pages that are
 * already known to be valid. validate() cuts the text into pages, puts an empty page in place of
 * each known one and runs the validator on the result; trust() makes pages known without a run.
 * Messages reach handleMessage() during a run and stay until another one replaces them.
 */
#include "module_diagram/report/storage/formvalidator.h"

#include "module_diagram/report/storage/pagecutter.h"

#include <QCryptographicHash>
#include <QFile>
#include <QNetworkAccessManager>
#include <QNetworkRequest>

namespace zeb::diagram::report {

namespace {

/// The validator asks this for every schema that a text names, also for local files. Each is answered with a schema
/// that declares nothing.
class NoAccess : public QNetworkAccessManager
{
public:
    using QNetworkAccessManager::QNetworkAccessManager;

protected:
    QNetworkReply* createRequest(Operation, const QNetworkRequest&, QIODevice*) override
    {
        const QByteArray schema = "<schema xmlns='http://www.w3.org/2001/XMLSchema'/>";
        const QUrl address("data:text/xml;base64," + schema.toBase64());
        // The address holds the whole answer, so neither network nor disk is touched. Operation
        // and address of the request are dropped.
        return QNetworkAccessManager::createRequest(GetOperation, QNetworkRequest(address));
    }
};

QByteArray hashOf(const Excerpt& page)
{
    return QCryptographicHash::hash(page.view(), QCryptographicHash::Sha1);
}

QSet<QByteArray> hashesOf(const CutReport& report)
{
    QSet<QByteArray> hashes;
    for (const Excerpt& page : report.pages)
        hashes << hashOf(page);
    return hashes;
}

} // namespace

FormValidator::FormValidator(QObject* parent)
    : QAbstractMessageHandler(parent)
{
    QFile file(":/module_diagram/schema/report01.xsd");
    // The schema is part of the program, so a failure here ends it.
    if (!file.open(QIODevice::ReadOnly) || !m_Schema.load(&file, QUrl::fromLocalFile(file.fileName())))
        qFatal("Could not load schema!");
    if (!m_Schema.isValid())
        qFatal("Loaded schema is invalid!");
    m_Validator.setSchema(m_Schema);
    m_Validator.setMessageHandler(this);
    m_Validator.setNetworkAccessManager(new NoAccess(this));
}

bool FormValidator::validate(const QString& xml)
{
    const QByteArray all = xml.toUtf8();
    const std::optional<CutReport> cut = cutIntoPages(all);
    // A text that cannot be cut is checked whole, and the known pages stay as they were.
    if (!cut)
        return m_Validator.validate(all);
    QByteArray unknown;
    int copied = 0;
    // Suppose a known page starts at 100, is 50 bytes long and holds 12 line breaks. The bytes
    // before 100 are copied, an empty page with 12 line breaks follows, and copying goes on at
    // 150.
    for (const Excerpt& page : cut->pages) {
        if (page.isEmpty() || !m_ValidPages.contains(hashOf(page)))
            continue;
        // It may stand in a wrong place now, and messages tell the line.
        unknown +=
            all.mid(copied, page.start - copied) + "<page>" + QByteArray(page.view().count('\n'), '\n') + "</page>";
        copied = page.start + page.length;
    }
    if (!m_Validator.validate(unknown + all.mid(copied)))
        return false;
    // The set is replaced, not extended, so it never outgrows the current text. After a failed run
    // the earlier set remains in use.
    m_ValidPages = hashesOf(*cut);
    return true;
}

void FormValidator::trust(const QString& xml)
{
    if (const auto cut = cutIntoPages(xml.toUtf8()))
        m_ValidPages = hashesOf(*cut);
}

void FormValidator::handleMessage(QtMsgType type, const QString& description, const QUrl&,
                                  const QSourceLocation& location)
{
    m_MessageType = type;
    m_Message = description;
    m_Location = location;
}

} // namespace zeb::diagram::report
