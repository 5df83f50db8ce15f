#include "connection/UNetworkReachability.h"

#include <strings.h>

#include "base/Errors.h"
#include "base/Services.h"
#include "host/objects/Node.h"

namespace ruvo {

UNetworkReachability& UNetworkReachability::Instance() {
    struct InstanceHolder {
        host::Ref<UNetworkReachability> instance;
    };
    auto& instance = Service<InstanceHolder>().instance;
    if (!instance) {
        host::Node& node = host::CreateNode("[NetworkReachability]");
        node.PersistAcrossScenes();
        instance = &node.Add<UNetworkReachability>();
    }
    return *instance;
}

void UNetworkReachability::SetReachable(bool value) {
    networkStatus = value;
    OnNetworkStatuseChanged(value);
}

void UNetworkReachability::NativeOnNetworkStatusChanged(std::string_view status) {
    const std::string text(status);
    const bool isTrue = strcasecmp(text.c_str(), "true") == 0;
    if (!isTrue && strcasecmp(text.c_str(), "false") != 0) {
        throw MalformedDataError("Invalid network status: " + text);
    }
    SetReachable(isTrue);
}

void UNetworkReachability::OnMessage(std::string_view name, const std::any& argument) {
    if (name != "NativeOnNetworkStatusChanged") return;
    if (const auto* const text = std::any_cast<std::string>(&argument)) {
        NativeOnNetworkStatusChanged(*text);
    }
}

}  // namespace ruvo
