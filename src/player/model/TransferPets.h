#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Event.h"

namespace ruvo {

struct C2STransferPet;

/// Creatures that come over from the earlier game. That game hands over a text for each; the server
/// is asked for one creature at a time. Exists once.
class TransferPets {
public:
    TransferPets();

    /// Takes a text. It waits here, also over restarts, until the server has given the creature.
    void didReceivedProfileFromGameOne(const std::string& text);
    /// Asks for the creature that has waited longest, unless the server still owes one. False when
    /// none is asked for: none waits, the server has no room, or the player can't receive it yet.
    bool ResumeTransferPetFromV1();

    /// The server has given the creature that was asked for.
    void RemoveTransferPet();
    /// The server has not; the next one gets its turn.
    void RefuseTransferPet() { sent.clear(); }

    /// The text in a link of the earlier game; empty when there is none.
    static std::string FindText(std::string_view link);
    /// What a text asks the server for; none for a text that is damaged.
    static std::optional<C2STransferPet> ReadTransfer(std::string_view text);

private:
    using Texts = std::vector<std::string>;

    void SendNext();

    /// The texts are as good as the creatures, so they are kept with the secrets.
    Texts waiting, received;
    /// The one that the server has been asked for since the login, or empty.
    std::string sent;
    bool isToldOfRoom = false;
    Subscription signedIn;
};

}  // namespace ruvo
