#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Event.h"

namespace ruvo {

struct C2STransferPet;

/// Transfers creatures from the previous game. That game passes an encoded text for each creature.
/// The texts are queued and sent to the server one at a time. A singleton.
class TransferPets {
public:
    TransferPets();

    /// Adds a text to the queue and requests the next creature. The queue is stored until the
    /// server has added all creatures.
    void didReceivedProfileFromGameOne(const std::string& text);
    /// Requests the next creature, unless a request is already pending. Returns whether a request
    /// is pending afterwards.
    bool ResumeTransferPetFromV1();

    /// Removes the requested creature from the queue. Called after the server has added it.
    void RemoveTransferPet();
    /// Clears the pending request. Called after the server has rejected it, so that the next
    /// creature can be requested.
    void ClearPendingTransfer() { requestedText.clear(); }

    /// Extracts the text from a link of the previous game. Returns an empty string if there is
    /// none.
    static std::string ExtractTransferText(std::string_view link);
    /// Converts a text to the server request for its creature. Returns `std::nullopt` if the text
    /// is invalid.
    static std::optional<C2STransferPet> ParseTransferText(std::string_view text);

private:
    using Texts = std::vector<std::string>;

    void SendNext();

    /// Stored as secrets, because anyone who has a text can claim its creature.
    Texts queuedTexts, transferredTexts;
    /// The text of the pending request; empty if there is none.
    std::string requestedText;
    bool hasReportedFullCastle = false;
    Subscription signInSubscription;
};

}  // namespace ruvo
