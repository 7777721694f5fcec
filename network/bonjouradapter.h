#pragma once

#include <QString>

#include <cstdint>
#include <memory>

namespace zeb::io::network {

/// The DNS-SD client library, loaded when the program runs; without it there is no service discovery.
///
/// Its functions keep the names and arguments that they have in the library. Nearly all of them wait for the daemon.
class BonjourAdapter
{
public:
    using DNSServiceErrorType = int;
    enum Error { NoError = 0, Unknown = -65537, Invalid = -65549 };
    enum Flag { MoreComing = 0x1, Add = 0x2 };

    using RegisterReply = void (*)(void* reference, std::uint32_t flags, std::int32_t error, const char* name,
                                   const char* type, const char* domain, void* context);
    using BrowseReply = void (*)(void* reference, std::uint32_t flags, std::uint32_t interfaceIndex, std::int32_t error,
                                 const char* name, const char* type, const char* domain, void* context);
    using ResolveReply = void (*)(void* reference, std::uint32_t flags, std::uint32_t interfaceIndex,
                                  std::int32_t error, const char* fullName, const char* hostTarget, std::uint16_t port,
                                  std::uint16_t txtLength, const unsigned char* txtRecord, void* context);

    static BonjourAdapter* getInstance();
    /// Tries to load the library when it is not there yet. Any thread.
    static bool isAvailable();

    ~BonjourAdapter();
    BonjourAdapter(const BonjourAdapter&) = delete;
    BonjourAdapter& operator=(const BonjourAdapter&) = delete;

    bool initialize();
    void cleanUp();
    QString errorString() const;
    static QString error2String(int error);

    void DNSServiceRefDeallocate(void* reference);
    std::int32_t DNSServiceRegister(void** reference, std::uint32_t flags, std::uint32_t interfaceIndex,
                                    const char* name, const char* type, const char* domain, const char* host,
                                    std::uint16_t port, std::uint16_t txtLength, const void* txtRecord,
                                    RegisterReply reply, void* context);
    int DNSServiceRefSockFD(void* reference);
    std::int32_t DNSServiceProcessResult(void* reference);
    std::int32_t DNSServiceBrowse(void** reference, std::uint32_t flags, std::uint32_t interfaceIndex, const char* type,
                                  const char* domain, BrowseReply reply, void* context);
    std::int32_t DNSServiceResolve(void** reference, std::uint32_t flags, std::uint32_t interfaceIndex,
                                   const char* name, const char* type, const char* domain, ResolveReply reply,
                                   void* context);

private:
    struct Library;

    BonjourAdapter();

    QString m_ErrorString;
    std::unique_ptr<Library> mp_Library;
};

} // namespace zeb::io::network
