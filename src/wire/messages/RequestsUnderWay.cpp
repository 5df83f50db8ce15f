#include "wire/messages/RequestsUnderWay.h"

#include <algorithm>

#include "wire/Message.h"
#include "wire/messages/Catalogue.h"
#include "wire/records/AccountRecords.h"

namespace ruvo {

namespace {

bool WaitsForAnswer(const RequestsUnderWay::Request& request) {
    return FindMessage(request.type)->sent != SentMessage::Kind::Silent;
}

/// Ids are unique, so that it doesn't matter where in the record one stands.
bool Names(std::span<const uint8_t> plainBody, const std::string& subject) {
    return subject.empty() || !std::ranges::search(plainBody, subject).empty();
}

}  // namespace

void RequestsUnderWay::Add(Request request) {
    // Nobody would ever miss it.
    if (WaitsForAnswer(request) || request.whenRefused) requests.push_back(std::move(request));
}

bool RequestsUnderWay::Contains(InnerGamePacketType type) const {
    return std::ranges::count(requests, type, &Request::type) > 0;
}

bool RequestsUnderWay::IsAwaited() const {
    return std::ranges::any_of(
        requests, [](const Request& request) { return request.isSeen && WaitsForAnswer(request); });
}

std::size_t RequestsUnderWay::Hear(std::span<const uint8_t> body) {
    const std::span<const uint8_t> plain = PlainBody(body);
    const CatalogueEntry* const message =
        FindMessage(DecodePlain<MPSimpleIncomePacket>(plain).type);
    if (!message) return 0;
    // `Refuse` ends it, once the player has been told why.
    if (message->type == InnerGamePacketType::kReceivedError) return IsAwaited() ? 1 : 0;
    const auto answered = std::ranges::find_if(requests, [&](const Request& request) {
        return WaitsForAnswer(request) && FindMessage(request.type)->answer == message->type &&
               (message->heard != HeardMessage::Kind::Shared || Names(plain, request.subject));
    });
    if (answered == requests.end()) return 0;
    // What can't have come by itself tells that all before it is done, too.
    const bool isProof = message->heard == HeardMessage::Kind::Answer;
    const auto first = isProof ? requests.begin() : answered;
    const auto count = static_cast<std::size_t>(answered + 1 - first);
    requests.erase(first, answered + 1);
    return count;
}

void RequestsUnderWay::Refuse(const Refusal& refusal) {
    auto refused = std::ranges::find_if(requests, WaitsForAnswer);
    if (refused == requests.end() && !requests.empty()) refused = std::prev(requests.end());
    if (refused == requests.end()) return;
    const auto tell = std::move(refused->whenRefused);
    requests.erase(refused);
    if (tell) tell(refusal);
}

void RequestsUnderWay::LoseAll() {
    for (const Request& request : std::exchange(requests, {})) {
        if (request.whenRefused) request.whenRefused({.isLineLost = true});
    }
}

}  // namespace ruvo
