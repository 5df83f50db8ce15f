#include "player/model/CreatureTransferManager.h"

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
#include "ui/model/PopupPresenter.h"
#include "wire/messages/AccountRequests.h"

namespace ruvo {

namespace {

constexpr std::string_view prefix = "id=";
/// The maximum length of a transfer code. Valid codes are much shorter. The limit prevents deeply
/// nested documents from overflowing the stack.
constexpr std::size_t maxCodeLength = 4096;

struct StorageKeys {
    std::string_view count, text;
};
constexpr StorageKeys queuedKeys = {"PLAYER_VER_1_UNBIND_RUVO_COUNT",
                                    "PLAYER_VER_1_UNBIND_RUVO_{0}"};
constexpr StorageKeys transferredKeys = {"PLAYER_VER_1_COUNT", "PLAYER_VER_1_RUVO_{0}"};

std::vector<std::string> Load(const StorageKeys& keys) {
    const auto& secrets = Service<host::SecretStore>();
    const std::string countText = secrets.Get(keys.count).value_or("0");
    int32_t count = 0;
    std::from_chars(countText.data(), countText.data() + countText.size(), count);
    std::vector<std::string> codes;
    for (int32_t i = 0; i < count; ++i) {
        auto text = secrets.Get(Format(keys.text, i));
        if (!text) break;
        codes.push_back(std::move(*text));
    }
    return codes;
}

void Save(const StorageKeys& keys, const std::vector<std::string>& codes) {
    try {
        auto& secrets = Service<host::SecretStore>();
        for (std::size_t i = 0; i < codes.size(); ++i) secrets.Set(Format(keys.text, i), codes[i]);
        secrets.Set(keys.count, std::to_string(codes.size()));
    } catch (const std::exception& error) {
        Log::Exception("Can't save the creature transfers", error);
    }
}

bool Contains(const std::vector<std::string>& codes, std::string_view text) {
    return std::ranges::find(codes, text) != codes.end();
}

/// Returns `std::nullopt` if the text isn't valid Base64.
std::optional<std::vector<uint8_t>> DecodeBase64(std::string_view text) {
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

std::string CreatureTransferManager::ExtractTransferCode(std::string_view link) {
    const std::size_t start = link.find(prefix);
    if (start == link.npos) return "";
    link = link.substr(start, link.find_first_of("&#", start) - start);
    // Decodes the percent-encoded Base64 characters.
    return ReplaceAll(ReplaceAll(ReplaceAll(std::string(link), "%2B", "+"), "%2F", "/"), "%3D",
                      "=");
}

std::optional<C2STransferPet> CreatureTransferManager::ParseTransferCode(std::string_view text) {
    if (!text.starts_with(prefix) || text.size() > maxCodeLength) return std::nullopt;
    const auto bytes = DecodeBase64(text.substr(prefix.size()));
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

CreatureTransferManager::CreatureTransferManager()
    : queuedCodes(Load(queuedKeys)), transferredCodes(Load(transferredKeys)) {
    std::erase_if(queuedCodes, [this](const std::string& text) {
        // A transferred code can still be in the queue if the program ended between storing the two
        // lists.
        return Contains(transferredCodes, text) || !ParseTransferCode(text);
    });
    signInSubscription =
        Service<ProfileManager>().OnSignedIn.Subscribe([this](const Player&, const NetProfile&) {
            ClearPendingTransfer();
            hasReportedFullCastle = false;
        });
}

void CreatureTransferManager::didReceivedProfileFromGameOne(const std::string& text) {
    if (!ParseTransferCode(text)) {
        Log::Warning("Ignoring an invalid creature from the previous game");
        return;
    }
    if (Contains(transferredCodes, text)) return;
    if (!Contains(queuedCodes, text)) {
        queuedCodes.push_back(text);
        Save(queuedKeys, queuedCodes);
    }
    SendNextRequest();
}

bool CreatureTransferManager::ResumeTransferPetFromV1() {
    SendNextRequest();
    return !requestedCode.empty();
}

void CreatureTransferManager::SendNextRequest() {
    if (queuedCodes.empty() || !requestedCode.empty()) return;
    auto& link = Service<ServerLink>();
    if (!link.isConnected() || !Service<ProfileManager>().IsSignedIn()) return;
    if (!Service<TutorialMgr>().IsFinish()) return;
    const RuvoManager& castle = Me().Ruvos();
    const bool isCastleFull = castle.GetCount() >= castle.GetMax();
    // After notifying the player that the castle is full, sends nothing until there is room or the
    // player signs in again.
    if (isCastleFull && hasReportedFullCastle) return;
    // Moves the code to the end of the queue. If the server rejects it, it doesn't block the
    // others.
    std::ranges::rotate(queuedCodes, queuedCodes.begin() + 1);
    requestedCode = queuedCodes.back();
    const C2STransferPet request = *ParseTransferCode(requestedCode);
    const auto onFailure = [this, isCastleFull](const RequestFailure& failure) {
        ClearPendingTransfer();
        if (!isCastleFull || !failure.code) return;
        hasReportedFullCastle = true;
        ShowMessage("common/warning", LanguageMgr::getText("common/transferWaits"));
    };
    // Sends the request even if the castle is full, because the server decides whether there is
    // room.
    link.SendEncoded(
        {.type = request.type, .onFailure = onFailure, .isPlayerWaiting = !isCastleFull},
        EncodeRequest(request));
}

void CreatureTransferManager::RemoveTransferPet() {
    if (requestedCode.empty()) return;
    transferredCodes.push_back(requestedCode);
    Save(transferredKeys, transferredCodes);
    std::erase(queuedCodes, std::exchange(requestedCode, {}));
    Save(queuedKeys, queuedCodes);
}

}  // namespace ruvo
