#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace ruvo {

enum class InnerGamePacketType : int32_t;

/// The reason why a request failed.
struct RequestFailure {
    /// The server's error code, which may be empty. `std::nullopt` if there was no error response.
    std::optional<std::string> code = {};
    bool isDisconnected = false;
};

/// The queue of pending requests. Error responses don't identify their request, but the server
/// responds in order, so each is matched with the oldest request.
class PendingRequests {
public:
    struct Request {
        InnerGamePacketType type{};
        /// An ID that identifies the response (see `OutComeRequest`).
        std::string subject = {};
        std::function<void(const RequestFailure&)> onFailure = nullptr;
        /// Whether the player is waiting for the response.
        bool isPlayerWaiting = true;

        int32_t checkCount = 0;
        /// Whether the server has sent anything since the request.
        bool isServerAlive = false;
    };

    void Add(Request request);
    bool Contains(InnerGamePacketType type) const;
    /// True if the player is waiting for a response.
    bool IsPlayerWaiting() const;
    /// True if there are pending requests, but the player isn't waiting for any of them.
    bool HasOnlyBackgroundRequests() const;

    /// Removes and returns all requests that a server message completes. The last one is the
    /// request that the message responds to.
    std::vector<Request> TakeCompleted(std::span<const uint8_t> body);
    /// Removes the request that an error response belongs to, and calls its `onFailure`. This is
    /// the oldest request that expects a response, or the latest request if none does.
    void FailOldest(const RequestFailure& failure);
    /// Removes all requests after a disconnect, and calls their `onFailure`.
    void FailAll();
    /// Checks for timeouts. Must be called every few seconds. Removes requests that have timed out,
    /// so that later error responses aren't matched with them. Returns false if the client should
    /// reconnect, because the server has stopped responding or because only a new login can show
    /// whether a request has succeeded.
    bool Check();

private:
    void FailRequest(std::vector<Request>::iterator request, const RequestFailure& failure);

    std::vector<Request> requests;
};

}  // namespace ruvo
