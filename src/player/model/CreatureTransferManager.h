#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Event.h"

namespace ruvo {

struct C2STransferPet;

/// A singleton that transfers creatures from the previous game, sending their transfer codes to the
/// server one at a time.
class CreatureTransferManager {
public:
    CreatureTransferManager();

    /// Adds a transfer code to the persisted queue, unless it is invalid or already transferred.
    /// Then requests the next creature like `ResumeTransferPetFromV1`.
    void didReceivedProfileFromGameOne(const std::string& text);
    /// Requests the next creature in the queue if the player can receive it and no request is
    /// pending. Returns true if a request is now pending.
    bool ResumeTransferPetFromV1();

    /// Removes the requested creature from the queue. Called after the server has transferred it.
    void RemoveTransferPet();
    /// Clears the pending request so that the next creature can be requested. Called when the
    /// request fails.
    void ClearPendingTransfer() { requestedCode.clear(); }

    /// Extracts the transfer code from a link created by the previous game. Returns an empty string
    /// if the link contains no code.
    static std::string ExtractTransferCode(std::string_view link);
    /// Parses a transfer code into a server request. Returns `std::nullopt` if the code is invalid.
    static std::optional<C2STransferPet> ParseTransferCode(std::string_view text);

private:
    using Codes = std::vector<std::string>;

    void SendNextRequest();

    /// Persisted in the secret store, because anyone with a transfer code can claim its creature.
    Codes queuedCodes, transferredCodes;
    /// The transfer code in the pending request, or an empty string if none is pending.
    std::string requestedCode;
    bool hasReportedFullCastle = false;
    Subscription signInSubscription;
};

}  // namespace ruvo
