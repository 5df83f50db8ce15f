#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace ruvo {

enum class InnerGamePacketType : int32_t;

/// Why a request has come to nothing.
struct Refusal {
    /// The server's number for the reason, which may be empty. None when there was no answer.
    std::optional<std::string> code = {};
    bool isLineLost = false;
};

/// What the server has been asked and has not answered yet. It answers in the order in which it was
/// asked, and a refusal does not say of what.
class RequestsUnderWay {
public:
    struct Request {
        InnerGamePacketType type{};
        /// What its answer names, where others' deeds bring the same message.
        std::string subject = {};
        std::function<void(const Refusal&)> whenRefused = nullptr;
        /// Whether the player waits for it.
        bool isSeen = true;

        int32_t checks = 0;
        /// Whether the server has said anything since.
        bool isLineAlive = false;
    };

    void Add(Request request);
    bool Contains(InnerGamePacketType type) const;
    /// Whether the player waits for any answer.
    bool IsAwaited() const;
    /// Whether there is only what the player has not asked for.
    bool IsUnseen() const;

    /// Ends what a message answers, and gives the requests that are thereby over. The last of them
    /// is the one that it answers.
    std::vector<Request> Hear(std::span<const uint8_t> body);
    /// Ends the oldest request that waits for an answer, or else the last that waits for none, and
    /// tells its sender.
    void Refuse(const Refusal& refusal);
    /// Ends them all, and tells their senders.
    void LoseAll();
    /// To be called every few seconds. What has waited too long counts as refused, so that it takes
    /// no later refusal upon itself. False when the line is of no use any more: the server says
    /// nothing at all, or only a new login tells what has become of a request.
    bool Check();

private:
    void End(std::vector<Request>::iterator request, const Refusal& refusal);

    std::vector<Request> requests;
};

}  // namespace ruvo
