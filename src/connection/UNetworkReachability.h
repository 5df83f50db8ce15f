#pragma once

#include "host/objects/Component.h"

namespace ruvo {

/// Hears from the platform whether the device has a network. The platform calls it by name, on the
/// object "[NetworkReachability]".
class UNetworkReachability : public host::Component {
public:
    /// Made at the first call. It outlives all scenes.
    static UNetworkReachability& Instance();

    bool IsConnectable() const { return networkStatus; }
    void SetIsConnectable(bool value);
    /// "true" or "false", in capitals or not; anything else is refused.
    void NativeOnNetworkStatusChanged(std::string_view v);

    void OnMessage(std::string_view name, const std::any& argument) override;

    /// Whether there is a network. Those who hear it may have known.
    Event<bool> OnNetworkStatuseChanged;

private:
    bool networkStatus = false;
};

}  // namespace ruvo
