#include "host/device/Machine.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netpacket/packet.h>
#include <unistd.h>

#include <algorithm>
#include <memory>

namespace ruvo::host {

std::array<uint8_t, 6> MacAddress() {
    std::array<uint8_t, 6> address{};
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return address;
    const std::unique_ptr<ifaddrs, void (*)(ifaddrs*)> interfaces(first, freeifaddrs);
    for (const ifaddrs* candidate = first; candidate; candidate = candidate->ifa_next) {
        if (!candidate->ifa_addr || candidate->ifa_addr->sa_family != AF_PACKET) continue;
        if ((candidate->ifa_flags & IFF_LOOPBACK) || !(candidate->ifa_flags & IFF_RUNNING))
            continue;
        const auto* link = reinterpret_cast<const sockaddr_ll*>(candidate->ifa_addr);
        std::copy_n(link->sll_addr, address.size(), address.begin());
        break;
    }
    return address;
}

int32_t ProcessId() {
    return getpid();
}

}  // namespace ruvo::host
