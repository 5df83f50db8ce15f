#include "wire/messages/PendingRequests.h"

#include <algorithm>

#include "base/LowerCase.h"
#include "definitions/PlayerId.h"
#include "wire/Message.h"
#include "wire/messages/Catalogue.h"
#include "wire/records/AccountRecords.h"
#include "wire/records/SocialRecords.h"

namespace ruvo {

namespace {

bool ExpectsResponse(const PendingRequests::Request& request) {
    return FindCatalogueEntry(request.type)->outgoingKind != OutgoingMessage::Kind::NoResponse;
}

bool IsResponse(const CatalogueEntry& message, const PendingRequests::Request& request) {
    const OutgoingMessage& sent = *FindCatalogueEntry(request.type);
    return ExpectsResponse(request) &&
           (sent.response == message.type || sent.alternativeResponse == message.type);
}

/// True for payments and logins. If their response is missing, only a new login can show whether
/// they have succeeded.
bool NeedsNewLogin(const PendingRequests::Request& request) {
    const OutgoingMessage& sent = *FindCatalogueEntry(request.type);
    return sent.outgoingKind == OutgoingMessage::Kind::Paid ||
           sent.response == InnerGamePacketType::kAccountReceived;
}

/// True if the message contains the subject's ID. IDs are unique, so a match anywhere in the body
/// is sufficient. Ignores case, because players may have typed in the ID.
bool ContainsSubject(std::span<const uint8_t> plainBody, const std::string& subject) {
    const std::string body(plainBody.begin(), plainBody.end());
    return ToAsciiLowerCase(body).find(NormalizePlayerId(subject)) != std::string::npos;
}

/// True if the message is the response to a friend search without results.
bool IsEmptyFriendList(const CatalogueEntry& message, std::span<const uint8_t> plainBody) {
    if (message.type != InnerGamePacketType::kCommonFriendResponse) return false;
    const auto friends = DecodeUncompressed<MPFriendStatusChangeStruct>(plainBody).friends;
    return !friends || friends->empty();
}

}  // namespace

void PendingRequests::Add(Request request) {
    // Requests that expect no response and have no callback needn't be tracked.
    if (ExpectsResponse(request) || request.onFailure) requests.push_back(std::move(request));
}

bool PendingRequests::Contains(InnerGamePacketType type) const {
    return std::ranges::count(requests, type, &Request::type) > 0;
}

bool PendingRequests::IsPlayerWaiting() const {
    return std::ranges::any_of(requests, [](const Request& request) {
        return request.isPlayerWaiting && ExpectsResponse(request);
    });
}

bool PendingRequests::HasOnlyBackgroundRequests() const {
    return !requests.empty() && std::ranges::none_of(requests, &Request::isPlayerWaiting);
}

std::vector<PendingRequests::Request> PendingRequests::ExtractCompleted(
    std::span<const uint8_t> body) {
    for (Request& request : requests) request.isServerAlive = true;
    const std::span<const uint8_t> plainBody = Decompress(body);
    const CatalogueEntry* const message =
        FindCatalogueEntry(DecodeUncompressed<MPSimpleIncomePacket>(plainBody).type);
    if (!message) return {};
    const auto completedRequest = std::ranges::find_if(requests, [&](const Request& request) {
        return IsResponse(*message, request) &&
               (message->incomingKind != IncomingMessage::Kind::Shared ||
                ContainsSubject(plainBody, request.subject) ||
                IsEmptyFriendList(*message, plainBody));
    });
    if (completedRequest == requests.end()) return {};
    // The server responds in order. A message that can only be a response therefore also completes
    // all earlier requests.
    const bool isDefiniteResponse = message->incomingKind == IncomingMessage::Kind::Response;
    const auto first = isDefiniteResponse ? requests.begin() : completedRequest;
    std::vector<Request> completedRequests(std::move_iterator(first),
                                           std::move_iterator(completedRequest + 1));
    requests.erase(first, completedRequest + 1);
    return completedRequests;
}

void PendingRequests::FailOldest(const RequestFailure& failure) {
    auto failedRequest = std::ranges::find_if(requests, ExpectsResponse);
    if (failedRequest == requests.end() && !requests.empty())
        failedRequest = std::prev(requests.end());
    if (failedRequest != requests.end()) FailRequest(failedRequest, failure);
}

void PendingRequests::FailAll() {
    for (const Request& request : std::exchange(requests, {})) {
        if (request.onFailure) request.onFailure({.isDisconnected = true});
    }
}

bool PendingRequests::Check() {
    constexpr int32_t maxChecks = 5;
    for (Request& request : requests) ++request.timeoutCheckCount;
    const auto isLate = [](const Request& request) {
        return request.timeoutCheckCount > maxChecks && ExpectsResponse(request);
    };
    const bool needsReconnect = std::ranges::any_of(requests, [&](const Request& request) {
        return isLate(request) &&
               (NeedsNewLogin(request) || (request.isPlayerWaiting && !request.isServerAlive));
    });
    if (needsReconnect) return false;
    while (true) {
        const auto lateRequest = std::ranges::find_if(requests, isLate);
        if (lateRequest == requests.end()) return true;
        FailRequest(lateRequest, {});
    }
}

void PendingRequests::FailRequest(std::vector<Request>::iterator request,
                                  const RequestFailure& failure) {
    const auto callback = std::move(request->onFailure);
    requests.erase(request);
    if (callback) callback(failure);
}

}  // namespace ruvo
