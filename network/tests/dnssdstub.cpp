// The functions of a DNS-SD client library, for services of this process only: what one operation
// announces, the others find. Every reply waits until it is asked for, as in the real library, and services
// are reported once for each of two links.

#include <unistd.h>

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <deque>
#include <functional>
#include <list>
#include <string>
#include <utility>

namespace {

constexpr std::int32_t Refused = -65553;
// Flags of a reply, combined bit by bit: 0x3 is a service that came with more replies waiting, 0x0
// one that went with none behind it.
constexpr std::uint32_t MoreComing = 0x1;
constexpr std::uint32_t Add = 0x2;

// One started operation: a service, a browser or a resolver. Its address is the reference that the
// client holds, and the queued replies point to it, so it must stay where it is until it is
// released.
struct Operation
{
    Operation() { valid = pipe(sockets) == 0; }
    ~Operation()
    {
        close(sockets[0]);
        close(sockets[1]);
    }

    // Puts one byte into the pipe for each reply, so the reading end is readable as long as
    // replies wait and a client can watch it like the socket of a daemon.
    void queue(std::function<void(std::uint32_t)> reply)
    {
        replies.push_back(std::move(reply));
        // A single failure lasts, since nothing sets valid to true again; DNSServiceRefSockFD()
        // then returns -1.
        valid = write(sockets[1], "r", 1) == 1 && valid;
    }

    std::string name;
    std::string type;
    std::uint16_t port = 0;
    bool isService = false;
    // Set for browsers only; tellBrowsers() recognizes them by it.
    std::function<void(const Operation& service, std::uint32_t flags)> tellOfService;

    int sockets[2];
    bool valid;
    std::deque<std::function<void(std::uint32_t)>> replies;
};

// A list, because its elements keep their addresses when others are added or removed.
std::list<Operation> operations;
int links = 2;
int lookUps = 0;

// Browsers and resolvers are passed over, even if their type is the same. Returns null when there
// is no such service.
Operation* find(const std::string& name, const std::string& type)
{
    const auto found = std::find_if(operations.begin(), operations.end(), [&](const Operation& operation) {
        return operation.isService && operation.name == name && operation.type == type;
    });
    return found == operations.end() ? nullptr : &*found;
}

// Queues the news for browsers of the same type, once for each link. The default argument is read
// at each call, so it follows setLinks().
void tellBrowsers(const Operation& service, std::uint32_t flags, int times = links)
{
    for (Operation& operation : operations)
        for (int i = 0; i < times && operation.tellOfService && operation.type == service.type; ++i)
            operation.tellOfService(service, flags);
}

} // namespace

extern "C" {

using RegisterReply = void (*)(void*, std::uint32_t, std::int32_t, const char*, const char*, const char*, void*);
using BrowseReply = void (*)(void*, std::uint32_t, std::uint32_t, std::int32_t, const char*, const char*, const char*,
                             void*);
using ResolveReply = void (*)(void*, std::uint32_t, std::uint32_t, std::int32_t, const char*, const char*,
                              std::uint16_t, std::uint16_t, const unsigned char*, void*);

// Reports only the difference: from 2 links to 1, each service is lost once; from 0 to 2, it is
// added twice. The old number is needed for that, so it is replaced last.
void setLinks(int number)
{
    for (const Operation& operation : operations)
        if (operation.isService)
            tellBrowsers(operation, number < links ? 0 : Add, std::abs(number - links));
    links = number;
}

/// Since the last call.
int takeLookUps()
{
    return std::exchange(lookUps, 0);
}

// The reference must come from one of the start functions and must not have been released yet.
// Browsers are told before the service is erased, since its name and type are read for that.
void DNSServiceRefDeallocate(void* reference)
{
    const auto operation = std::find_if(operations.begin(), operations.end(),
                                        [reference](const Operation& operation) { return &operation == reference; });
    if (operation->isService)
        tellBrowsers(*operation, 0);
    operations.erase(operation);
}

int DNSServiceRefSockFD(void* reference)
{
    const auto* operation = static_cast<Operation*>(reference);
    return operation->valid ? operation->sockets[0] : -1;
}

// Delivers exactly one reply. It blocks while none waits, so it is to be called when the
// descriptor is readable.
std::int32_t DNSServiceProcessResult(void* reference)
{
    auto* operation = static_cast<Operation*>(reference);
    char byte;
    if (read(operation->sockets[0], &byte, 1) != 1)
        return Refused;
    // Taken out before it is called, because the callback may release the operation; nothing of it
    // is touched afterwards. Of two waiting replies, the first gets MoreComing and the second 0.
    const auto reply = operation->replies.front();
    operation->replies.pop_front();
    reply(operation->replies.empty() ? 0 : MoreComing);
    return 0;
}

/// Refuses services without a port, and names that are taken get a number.
std::int32_t DNSServiceRegister(void** reference, std::uint32_t, std::uint32_t, const char* name, const char* type,
                                const char*, const char*, std::uint16_t port, std::uint16_t, const void*,
                                RegisterReply reply, void* context)
{
    const std::string freeName = find(name, type) ? std::string(name) + " (2)" : name;
    Operation& service = operations.emplace_back();
    service.name = freeName;
    service.type = type;
    service.port = port;
    // Without a port it is no service: nobody finds it and no browser hears of it, but the
    // operation exists and its reply carries the refusal.
    service.isService = port != 0;
    service.queue([&service, reply, context](std::uint32_t flags) {
        reply(&service, flags, service.isService ? 0 : Refused, service.name.c_str(), service.type.c_str(), "local.",
              context);
    });
    // Reaches the browsers that already run; later ones catch up in DNSServiceBrowse().
    if (service.isService)
        tellBrowsers(service, Add);
    *reference = &service;
    return 0;
}

std::int32_t DNSServiceBrowse(void** reference, std::uint32_t, std::uint32_t, const char* type, const char*,
                              BrowseReply reply, void* context)
{
    // Refused before an operation exists, so the reference is left as it was.
    if (*type != '_')
        return Refused;
    Operation& browser = operations.emplace_back();
    browser.type = type;
    browser.tellOfService = [&browser, reply, context](const Operation& service, std::uint32_t kind) {
        // The name is copied, as the service may be gone when the reply is read. Whether it came
        // or went is fixed now, whether more replies wait is only known then.
        browser.queue([&browser, reply, context, kind, name = service.name](std::uint32_t flags) {
            reply(&browser, flags | kind, 0, 0, name.c_str(), browser.type.c_str(), "local.", context);
        });
    };
    // The new browser is in the list too, but is no service and skips itself.
    for (const Operation& service : operations)
        for (int i = 0; i < links && service.isService && service.type == type; ++i)
            browser.tellOfService(service, Add);
    *reference = &browser;
    return 0;
}

/// Never answers for a service that is not there.
std::int32_t DNSServiceResolve(void** reference, std::uint32_t, std::uint32_t, const char* name, const char* type,
                               const char*, ResolveReply reply, void* context)
{
    if (*type != '_')
        return Refused;
    // Counts accepted requests only, whether or not there is such a service.
    ++lookUps;
    Operation& resolver = operations.emplace_back();
    // Without a service nothing is queued, so the descriptor never becomes readable and the client
    // has to end the wait itself.
    if (const Operation* service = find(name, type))
        resolver.queue([&resolver, reply, context, port = service->port](std::uint32_t flags) {
            reply(&resolver, flags, 0, 0, "", "localhost", port, 0, nullptr, context);
        });
    *reference = &resolver;
    return 0;
}
}
