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
    /// The server's error code, which may be empty, or `std::nullopt` if there was no error
    /// response.
    std::optional<std::string> code = {};
    bool isDisconnected = false;
};

/// The queue of pending requests. Error responses don't identify their request. The server responds
/// in order, so each error response is matched with the oldest pending request.
class PendingRequests {
public:
    struct Request {
        InnerGamePacketType type{};
        /// An ID that identifies the response (see `OutComeRequest`).
        std::string subject = {};
        std::function<void(const RequestFailure&)> onFailure = nullptr;
        /// Whether the player is waiting for the response.
        bool isPlayerWaiting = true;

        int32_t timeoutCheckCount = 0;
        /// Whether any server message has arrived since the request was sent.
        bool isServerAlive = false;
    };

    void Add(Request request);
    bool Contains(InnerGamePacketType type) const;
    /// Returns true if the player is waiting for a response.
    bool IsPlayerWaiting() const;
    /// Returns true if there are pending requests but the player isn't waiting for any of them.
    bool HasOnlyBackgroundRequests() const;

    /// Removes and returns all requests completed by a server message. The last one is the request
    /// that the message responds to.
    std::vector<Request> ExtractCompleted(std::span<const uint8_t> body);
    /// Fails the oldest request that expects a response. If there is none, fails the most recent
    /// request.
    void FailOldest(const RequestFailure& failure);
    /// Removes all requests after a disconnect and calls their `onFailure` callbacks.
    void FailAll();
    /// Fails requests that have timed out, so that later error responses aren't matched with them.
    /// Must be called every few seconds.
    ///
    /// Returns false if the client should reconnect. This is the case if the server has stopped
    /// responding, or if the result of a payment or login is unknown.
    bool Check();

private:
    void FailRequest(std::vector<Request>::iterator request, const RequestFailure& failure);

    std::vector<Request> requests;
};

}  // namespace ruvo
