#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

/// How messages share the one connection between client and server.
namespace ruvo {

enum class PacketType : uint8_t {
    kReserved = 0,
    /// Carries one message body.
    kStreamPacket = 1,
    /// By a ping the server asks whether the client is still there.
    kHandShakePing = 238,
    kHandShakePong = 239
};

/// One frame: its type, then length and payload unless the payload is empty.
struct Packet {
    PacketType packetType = PacketType::kReserved;
    std::vector<uint8_t> bytes;

    std::vector<uint8_t> ToByteArray() const;
};

/// Puts the frames of one connection together, however the network has cut them. Its owner reads
/// into `Room` and tells how much came.
class SocketConnection {
public:
    static constexpr int32_t headerLength = 5;
    static constexpr int32_t maxReadSize = 1024;
    static constexpr int32_t largestBody = 16 << 20;

    /// Where the next bytes belong. Never more than what is missing of the header or the body.
    std::span<uint8_t> Room();

    /// The frames that end within these `count` bytes. Fails with MalformedData when they are no
    /// frames, or one has a larger body than `most`; the connection can't be read any further then.
    std::vector<Packet> Received(std::size_t count, int32_t most = largestBody);

private:
    /// The current frame. It grows with what arrives, not with what is announced.
    std::vector<uint8_t> buffer = std::vector<uint8_t>(headerLength);
    std::size_t position = 0;
    std::size_t totalSize = headerLength;
};

}  // namespace ruvo
