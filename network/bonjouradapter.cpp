/*
 * Loads the DNS-SD client library at run time and forwards calls to it through function pointers
 * looked up by name. A single shared instance owns the loaded table, mp_Library, and a null
 * pointer there means that discovery is unavailable. isAvailable() takes a lock and loads on
 * demand; the forwarding methods take no lock and load nothing, so a load has to succeed before
 * they can reach the daemon. Without the library they return an error value or do nothing.
 */
#include "network/bonjouradapter.h"

#include <QLibrary>

#include <mutex>

namespace zeb::io::network {

namespace {

const char* const NotInitialized = "Adapter is not initialized.";

template <typename Function>
bool resolve(QLibrary& library, Function& function, const char* name)
{
    // The type to cast to is deduced from the member passed in, so that member's declaration must
    // match the library's C function exactly; nothing checks it. A symbol that is not there gives
    // null, hence false.
    function = reinterpret_cast<Function>(library.resolve(name));
    return function;
}

} // namespace

struct BonjourAdapter::Library
{
    bool load();

    QLibrary file;
    void (*deallocate)(void*) = nullptr;
    std::int32_t (*registerService)(void**, std::uint32_t, std::uint32_t, const char*, const char*, const char*,
                                    const char*, std::uint16_t, std::uint16_t, const void*, RegisterReply,
                                    void*) = nullptr;
    int (*socket)(void*) = nullptr;
    std::int32_t (*processResult)(void*) = nullptr;
    std::int32_t (*browse)(void**, std::uint32_t, std::uint32_t, const char*, const char*, BrowseReply,
                           void*) = nullptr;
    std::int32_t (*resolveService)(void**, std::uint32_t, std::uint32_t, const char*, const char*, const char*,
                                   ResolveReply, void*) = nullptr;
};

bool BonjourAdapter::Library::load()
{
    // Undefined symbols make the load fail here rather than at the first call.
    file.setLoadHints(QLibrary::ResolveAllSymbolsHint);
    // QLibrary adds the platform's prefix and suffix to the bare name, such as libdns_sd.so. The
    // paths ending in .so.1 serve systems that have only the versioned file. The first one that
    // loads ends the search.
    for (const char* name : {"dns_sd", "/usr/lib/libdns_sd.so", "/usr/lib/i386-linux-gnu/libdns_sd.so.1",
                             "/usr/lib/x86_64-linux-gnu/libdns_sd.so.1"}) {
        file.setFileName(name);
        if (file.load())
            break;
    }
    // One missing function is enough for false, as the forwarding methods use these pointers
    // without testing them.
    return file.isLoaded() && resolve(file, deallocate, "DNSServiceRefDeallocate") &&
           resolve(file, registerService, "DNSServiceRegister") && resolve(file, socket, "DNSServiceRefSockFD") &&
           resolve(file, processResult, "DNSServiceProcessResult") && resolve(file, browse, "DNSServiceBrowse") &&
           resolve(file, resolveService, "DNSServiceResolve");
}

BonjourAdapter::BonjourAdapter()
{
    cleanUp();
}

// Defined here, where Library is complete, because the unique_ptr in the class cannot delete an
// incomplete type.
BonjourAdapter::~BonjourAdapter() = default;

BonjourAdapter* BonjourAdapter::getInstance()
{
    static BonjourAdapter instance;
    return &instance;
}

bool BonjourAdapter::isAvailable()
{
    // Keeps two threads from both finding no library and loading it at once. A failed load is
    // tried again on the next call.
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    return getInstance()->mp_Library || getInstance()->initialize();
}

bool BonjourAdapter::initialize()
{
    if (mp_Library) {
        m_ErrorString = "Library is already initialized.";
        return false;
    }
    // One library of this interface otherwise prints advice for its developers at every start.
    if (!qEnvironmentVariableIsSet("AVAHI_COMPAT_NOWARN"))
        qputenv("AVAHI_COMPAT_NOWARN", "1");
    // Kept local until load() has found every function, so a non-null mp_Library has a full table,
    // which the forwarding methods rely on.
    auto library = std::make_unique<Library>();
    if (!library->load()) {
        m_ErrorString = library->file.errorString();
        return false;
    }
    mp_Library = std::move(library);
    return true;
}

void BonjourAdapter::cleanUp()
{
    // QLibrary's destructor does not unload the file; only the pointers go, and the forwarding
    // methods stop reaching the library until initialize() succeeds again.
    mp_Library.reset();
    m_ErrorString = NotInitialized;
}

QString BonjourAdapter::errorString() const
{
    return m_ErrorString;
}

QString BonjourAdapter::error2String(int error)
{
    // -65546 has no case, so it ends in the text for unlisted codes below.
    switch (error) {
    case 0:
        return "No error";
    case -65537:
        return "Unknown error";
    case -65538:
        return "No such name";
    case -65539:
        return "No memory";
    case -65540:
        return "Bad paramter";
    case -65541:
        return "Bad reference";
    case -65542:
        return "Bad state";
    case -65543:
        return "Bad falgs";
    case -65544:
        return "Unsupported";
    case -65545:
        return "No initialized";
    case -65547:
        return "Already registered";
    case -65548:
        return "Name conflict";
    case -65549:
        return "Invalid";
    case -65550:
        return "Firewall";
    case -65551:
        return "Client library is incompatible with daemon";
    case -65552:
        return "Bad interface index";
    case -65553:
        return "Refused";
    case -65554:
        return "No such record";
    case -65555:
        return "No authentification";
    case -65556:
        return "No such key";
    case -65557:
        return "NAT traversal";
    case -65558:
        return "Double NAT";
    case -65559:
        return "Bad time";
    }
    return "Unknown error code";
}

void BonjourAdapter::DNSServiceRefDeallocate(void* reference)
{
    if (mp_Library)
        mp_Library->deallocate(reference);
}

std::int32_t BonjourAdapter::DNSServiceRegister(void** reference, std::uint32_t flags, std::uint32_t interfaceIndex,
                                                const char* name, const char* type, const char* domain,
                                                const char* host, std::uint16_t port, std::uint16_t txtLength,
                                                const void* txtRecord, RegisterReply reply, void* context)
{
    // The reference stays untouched here, so the caller must go by the returned code.
    if (!mp_Library)
        return Unknown;
    return mp_Library->registerService(reference, flags, interfaceIndex, name, type, domain, host, port, txtLength,
                                       txtRecord, reply, context);
}

int BonjourAdapter::DNSServiceRefSockFD(void* reference)
{
    return mp_Library ? mp_Library->socket(reference) : -1;
}

std::int32_t BonjourAdapter::DNSServiceProcessResult(void* reference)
{
    return mp_Library ? mp_Library->processResult(reference) : Unknown;
}

std::int32_t BonjourAdapter::DNSServiceBrowse(void** reference, std::uint32_t flags, std::uint32_t interfaceIndex,
                                              const char* type, const char* domain, BrowseReply reply, void* context)
{
    if (!mp_Library)
        return Unknown;
    return mp_Library->browse(reference, flags, interfaceIndex, type, domain, reply, context);
}

std::int32_t BonjourAdapter::DNSServiceResolve(void** reference, std::uint32_t flags, std::uint32_t interfaceIndex,
                                               const char* name, const char* type, const char* domain,
                                               ResolveReply reply, void* context)
{
    if (!mp_Library)
        return Unknown;
    return mp_Library->resolveService(reference, flags, interfaceIndex, name, type, domain, reply, context);
}

} // namespace zeb::io::network
