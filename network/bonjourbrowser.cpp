/*
 * Browses for one service type and turns the library's replies into a list of distinct records.
 * browseForServiceType() starts the operation; bonjourSocketReadyRead() then has waiting replies
 * processed, and the library hands each to bonjourBrowseReply() with the browser as context. That
 * updates the lists and tells the listeners.
 */
#include "network/bonjourbrowser.h"

#include "kernel/log/logger.h"

namespace zeb::io::network {

BonjourBrowser::BonjourBrowser(QObject* parent)
    : QObject(parent)
{
}

BonjourBrowser::BonjourRecordList BonjourBrowser::currentRecords() const
{
    return m_Records;
}

QString BonjourBrowser::serviceType() const
{
    return m_ServiceType;
}

void BonjourBrowser::browseForServiceType(const QString& serviceType)
{
    if (m_Operation.isRunning()) {
        log::Logger::log(2000, "Already browsing for a servicetype.");
        return;
    }
    m_ServiceType = serviceType;
    const int startError = BonjourAdapter::getInstance()->DNSServiceBrowse(
        m_Operation.reference(), 0, 0, serviceType.toUtf8().constData(), nullptr, bonjourBrowseReply, this);
    const int watchError = m_Operation.watch(startError, [this] { bonjourSocketReadyRead(); });
    if (watchError != BonjourAdapter::NoError)
        emit error(watchError);
}

void BonjourBrowser::bonjourSocketReadyRead()
{
    const int replyError = m_Operation.processReply();
    if (replyError != BonjourAdapter::NoError)
        emit error(replyError);
}

// With two reports of one service, m_Reports holds the record twice and m_Records once. The first
// removal leaves one report, so the service stays listed; the second takes it off.
void BonjourBrowser::count(const BonjourRecord& record, bool isAdded)
{
    if (isAdded)
        m_Reports.append(record);
    else
        m_Reports.removeOne(record);
    if (!m_Reports.contains(record))
        m_Records.removeAll(record);
    else if (!m_Records.contains(record))
        m_Records.append(record);
}

void BonjourBrowser::bonjourBrowseReply(void*, std::uint32_t flags, std::uint32_t, std::int32_t error, const char* name,
                                        const char* type, const char* domain, void* context)
{
    auto* browser = static_cast<BonjourBrowser*>(context);
    if (error != BonjourAdapter::NoError) {
        emit browser->error(error);
        return;
    }
    browser->count(BonjourRecord(name, type, domain), flags & BonjourAdapter::Add);
    // While this flag is set more replies are already queued, so listeners get one signal for the
    // whole batch.
    if (!(flags & BonjourAdapter::MoreComing))
        emit browser->currentBonjourRecordsChanged(browser->m_Records);
}

} // namespace zeb::io::network
