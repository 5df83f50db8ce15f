#pragma once

#include "host/objects/Component.h"

namespace ruvo {

/// Receives the device's network status. The platform reports it by sending messages to the object
/// "[NetworkReachability]".
class UNetworkReachability : public host::Component {
public:
    /// Creates the component on the first call. It survives scene changes.
    static UNetworkReachability& Instance();

    bool IsConnectable() const { return networkStatus; }
    void SetReachable(bool value);
    /// Accepts "true" and "false", ignoring case. Throws `MalformedDataError` for anything else.
    void NativeOnNetworkStatusChanged(std::string_view v);

    void OnMessage(std::string_view name, const std::any& argument) override;

    /// Raised for every status report, even if the status hasn't changed.
    Event<bool> OnNetworkStatuseChanged;

private:
    bool networkStatus = false;
};

}  // namespace ruvo
