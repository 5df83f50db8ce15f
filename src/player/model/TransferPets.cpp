#include "player/model/TransferPets.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <utility>

#include "base/Json.h"
#include "base/Log.h"
#include "base/Services.h"
#include "base/Text.h"
#include "connection/model/ServerLink.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/LanguageMgr.h"
#include "host/device/SecretStore.h"
#include "player/model/ProfileManager.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/model/PopupLink.h"
#include "wire/messages/AccountRequests.h"

namespace ruvo {

namespace {

constexpr std::string_view prefix = "id=";
/// Far above any creature, and so little that no document in it can be nested too deeply.
constexpr std::size_t longestText = 4096;

struct StoredTexts {
    std::string_view count, text;
};
constexpr StoredTexts storedWaiting = {"PLAYER_VER_1_UNBIND_RUVO_COUNT",
                                       "PLAYER_VER_1_UNBIND_RUVO_{0}"};
constexpr StoredTexts storedReceived = {"PLAYER_VER_1_COUNT", "PLAYER_VER_1_RUVO_{0}"};

std::vector<std::string> Load(const StoredTexts& keys) {
    const auto& secrets = Service<host::SecretStore>();
    const std::string countText = secrets.Get(keys.count).value_or("0");
    int32_t count = 0;
    std::from_chars(countText.data(), countText.data() + countText.size(), count);
    std::vector<std::string> texts;
    for (int32_t i = 0; i < count; ++i) {
        auto text = secrets.Get(Format(keys.text, i));
        if (!text) break;
        texts.push_back(std::move(*text));
    }
    return texts;
}

void Save(const StoredTexts& keys, const std::vector<std::string>& texts) {
    try {
        auto& secrets = Service<host::SecretStore>();
        for (std::size_t i = 0; i < texts.size(); ++i) secrets.Set(Format(keys.text, i), texts[i]);
        secrets.Set(keys.count, std::to_string(texts.size()));
    } catch (const std::exception& error) {
        Log::Exception("The transfers of creatures cannot be stored", error);
    }
}

bool Contains(const std::vector<std::string>& texts, std::string_view text) {
    return std::ranges::find(texts, text) != texts.end();
}

/// None when the text is no Base64.
std::optional<std::vector<uint8_t>> FromBase64(std::string_view text) {
    constexpr std::string_view digits =
        "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    if (text.empty() || text.size() % 4 != 0) return std::nullopt;
    for (int i = 0; i < 2 && text.ends_with('='); ++i) text.remove_suffix(1);
    std::vector<uint8_t> bytes;
    uint32_t bits = 0;
    int count = 0;
    for (const char c : text) {
        const std::size_t digit = digits.find(c);
        if (digit == std::string_view::npos) return std::nullopt;
        bits = bits << 6 | static_cast<uint32_t>(digit);
        count += 6;
        if (count < 8) continue;
        count -= 8;
        bytes.push_back(static_cast<uint8_t>(bits >> count));
    }
    return bytes;
}

}  // namespace

std::string TransferPets::FindText(std::string_view link) {
    const std::size_t start = link.find(prefix);
    if (start == link.npos) return "";
    link = link.substr(start, link.find_first_of("&#", start) - start);
    // What links may not hold of Base64 stands in them by its number.
    return ReplaceAll(ReplaceAll(ReplaceAll(std::string(link), "%2B", "+"), "%2F", "/"), "%3D",
                      "=");
}

std::optional<C2STransferPet> TransferPets::ReadTransfer(std::string_view text) {
    if (!text.starts_with(prefix) || text.size() > longestText) return std::nullopt;
    const auto bytes = FromBase64(text.substr(prefix.size()));
    if (!bytes) return std::nullopt;
    const Json document = Json::from_bson(*bytes, true, false);
    if (!document.is_object()) return std::nullopt;
    std::array<int32_t, 6> numbers{};
    constexpr std::array keys = {"C", "L", "S", "K", "E", "pid"};
    for (std::size_t i = 0; i < keys.size(); ++i) {
        const auto number = document.find(keys[i]);
        if (number == document.end() || !number->is_number_integer()) return std::nullopt;
        const auto value = number->get<int64_t>();
        if (!std::in_range<int32_t>(value)) return std::nullopt;
        numbers[i] = static_cast<int32_t>(value);
    }
    const auto [C, L, S, K, E, pid] = numbers;
    return C2STransferPet::Build(C, L, S, K, E, pid);
}

TransferPets::TransferPets() : waiting(Load(storedWaiting)), received(Load(storedReceived)) {
    std::erase_if(waiting, [this](const std::string& text) {
        // It may have come right before the program was killed.
        return Contains(received, text) || !ReadTransfer(text);
    });
    signedIn =
        Service<ProfileManager>().OnSignedIn.Subscribe([this](const Player&, const NetProfile&) {
            RefuseTransferPet();
            isToldOfRoom = false;
        });
}

void TransferPets::didReceivedProfileFromGameOne(const std::string& text) {
    if (!ReadTransfer(text)) {
        Log::Warning("A creature of the earlier game cannot be read.");
        return;
    }
    if (Contains(received, text)) return;
    if (!Contains(waiting, text)) {
        waiting.push_back(text);
        Save(storedWaiting, waiting);
    }
    SendNext();
}

bool TransferPets::ResumeTransferPetFromV1() {
    SendNext();
    return !sent.empty();
}

void TransferPets::SendNext() {
    if (waiting.empty() || !sent.empty()) return;
    auto& link = Service<ServerLink>();
    if (!link.isConnected() || !Service<ProfileManager>().IsSignedIn()) return;
    if (!Service<TutorialMgr>().IsFinish()) return;
    const RuvoManager& castle = Me().Ruvos();
    const bool isFull = castle.GetCount() >= castle.GetMax();
    // The player hears of it once, not at each way home.
    if (isFull && isToldOfRoom) return;
    // One that the server does not accept goes behind the others.
    std::ranges::rotate(waiting, waiting.begin() + 1);
    sent = waiting.back();
    const C2STransferPet request = *ReadTransfer(sent);
    const auto whenRefused = [this, isFull](const Refusal& refusal) {
        RefuseTransferPet();
        if (!isFull || !refusal.code) return;
        isToldOfRoom = true;
        Tell("common/warning", LanguageMgr::getText("common/transferWaits"));
    };
    // Whether a full castle takes one more is the server's to say.
    link.SendEncoded({.type = request.type, .whenRefused = whenRefused, .isSeen = !isFull},
                     EncodeRequest(request));
}

void TransferPets::RemoveTransferPet() {
    if (sent.empty()) return;
    received.push_back(sent);
    Save(storedReceived, received);
    std::erase(waiting, std::exchange(sent, {}));
    Save(storedWaiting, waiting);
}

}  // namespace ruvo
