#include "wire/messages/RequestsUnderWay.h"

#include <algorithm>

#include "base/LowerCase.h"
#include "definitions/PlayerId.h"
#include "wire/Message.h"
#include "wire/messages/Catalogue.h"
#include "wire/records/AccountRecords.h"
#include "wire/records/SocialRecords.h"

namespace ruvo {

namespace {

bool WaitsForAnswer(const RequestsUnderWay::Request& request) {
    return FindMessage(request.type)->sent != SentMessage::Kind::Silent;
}

bool IsAnswer(const CatalogueEntry& message, const RequestsUnderWay::Request& request) {
    const SentMessage& sent = *FindMessage(request.type);
    return WaitsForAnswer(request) &&
           (sent.answer == message.type || sent.otherAnswer == message.type);
}

/// Only a new login tells whether something was paid, or whether there is a login.
bool NeedsNewLogin(const RequestsUnderWay::Request& request) {
    const SentMessage& sent = *FindMessage(request.type);
    return sent.sent == SentMessage::Kind::Paid ||
           sent.answer == InnerGamePacketType::kAccountReceived;
}

/// Ids are unique, so that it doesn't matter where in the record one stands. Players may have typed
/// the subject.
bool Names(std::span<const uint8_t> plainBody, const std::string& subject) {
    const std::string body(plainBody.begin(), plainBody.end());
    return LowerCase(body).find(PlainPlayerId(subject)) != std::string::npos;
}

/// Whoever was looked for was not found.
bool IsEmptyFriendList(const CatalogueEntry& message, std::span<const uint8_t> plainBody) {
    if (message.type != InnerGamePacketType::kCommonFriendResponse) return false;
    const auto friends = DecodePlain<MPFriendStatusChangeStruct>(plainBody).friends;
    return !friends || friends->empty();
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

bool RequestsUnderWay::IsUnseen() const {
    return !requests.empty() && std::ranges::none_of(requests, &Request::isSeen);
}

std::vector<RequestsUnderWay::Request> RequestsUnderWay::Hear(std::span<const uint8_t> body) {
    for (Request& request : requests) request.isLineAlive = true;
    const std::span<const uint8_t> plain = PlainBody(body);
    const CatalogueEntry* const message =
        FindMessage(DecodePlain<MPSimpleIncomePacket>(plain).type);
    if (!message) return {};
    const auto answered = std::ranges::find_if(requests, [&](const Request& request) {
        return IsAnswer(*message, request) &&
               (message->heard != HeardMessage::Kind::Shared || Names(plain, request.subject) ||
                IsEmptyFriendList(*message, plain));
    });
    if (answered == requests.end()) return {};
    // What can't have come by itself tells that all before it is done, too.
    const bool isProof = message->heard == HeardMessage::Kind::Answer;
    const auto first = isProof ? requests.begin() : answered;
    std::vector<Request> over(std::move_iterator(first), std::move_iterator(answered + 1));
    requests.erase(first, answered + 1);
    return over;
}

void RequestsUnderWay::Refuse(const Refusal& refusal) {
    auto refused = std::ranges::find_if(requests, WaitsForAnswer);
    if (refused == requests.end() && !requests.empty()) refused = std::prev(requests.end());
    if (refused != requests.end()) End(refused, refusal);
}

void RequestsUnderWay::LoseAll() {
    for (const Request& request : std::exchange(requests, {})) {
        if (request.whenRefused) request.whenRefused({.isLineLost = true});
    }
}

bool RequestsUnderWay::Check() {
    constexpr int32_t most = 5;
    for (Request& request : requests) ++request.checks;
    const auto isLate = [](const Request& request) {
        return request.checks > most && WaitsForAnswer(request);
    };
    const bool isUseless = std::ranges::any_of(requests, [&](const Request& request) {
        return isLate(request) &&
               (NeedsNewLogin(request) || (request.isSeen && !request.isLineAlive));
    });
    if (isUseless) return false;
    while (true) {
        const auto late = std::ranges::find_if(requests, isLate);
        if (late == requests.end()) return true;
        End(late, {});
    }
}

void RequestsUnderWay::End(std::vector<Request>::iterator request, const Refusal& refusal) {
    const auto tell = std::move(request->whenRefused);
    requests.erase(request);
    if (tell) tell(refusal);
}

}  // namespace ruvo
