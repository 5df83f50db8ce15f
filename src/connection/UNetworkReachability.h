#pragma once

#include "host/objects/Component.h"

namespace ruvo {

/// Tracks whether the network is reachable. The platform layer can report changes by sending
/// messages to the node "[NetworkReachability]".
class UNetworkReachability : public host::Component {
public:
    /// Returns the instance, creating it on first use. The instance persists across scene changes.
    static UNetworkReachability& Instance();

    bool IsConnectable() const { return networkStatus; }
    void SetReachable(bool value);
    /// Sets the network status from "true" or "false" (case-insensitive). Throws
    /// `MalformedDataError` for any other value.
    void NativeOnNetworkStatusChanged(std::string_view status);

    void OnMessage(std::string_view name, const std::any& argument) override;

    /// Raised for every status report, even if the status hasn't changed.
    Event<bool> OnNetworkStatuseChanged;

private:
    bool networkStatus = false;
};

}  // namespace ruvo
