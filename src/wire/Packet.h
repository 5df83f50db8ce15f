#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

/// The framing protocol for the byte stream between client and server.
namespace ruvo {

enum class PacketType : uint8_t {
    kReserved = 0,
    /// Carries one message body.
    kStreamPacket = 1,
    /// Sent by the server to check whether the client is still connected.
    kHandShakePing = 238,
    kHandShakePong = 239
};

/// A frame: a type byte, the payload's length and the payload. If there is no payload, only the
/// type byte is sent.
struct Packet {
    PacketType packetType = PacketType::kReserved;
    std::vector<uint8_t> bytes;

    std::vector<uint8_t> ToByteArray() const;
};

/// Reassembles frames from the data received on one connection. The owner reads from the socket
/// into `GetReadBuffer()`, then passes the number of bytes read to `ProcessReceivedData`.
class SocketConnection {
public:
    static constexpr int32_t headerLength = 5;
    static constexpr int32_t maxReadSize = 1024;
    static constexpr int32_t maxBodySize = 16 << 20;

    /// Returns the buffer for the next read from the socket. The buffer never extends past the end
    /// of the current header or body.
    std::span<uint8_t> GetReadBuffer();

    /// Processes `count` bytes that were read into `GetReadBuffer()`. Returns all frames that are
    /// now complete. Throws `MalformedDataError` if a frame is invalid or its body is larger than
    /// `maxSize`. Must not be called again after an exception.
    std::vector<Packet> ProcessReceivedData(std::size_t count, int32_t maxSize = maxBodySize);

private:
    /// The frame being received. Grows as data arrives, because the length in the header can't be
    /// trusted.
    std::vector<uint8_t> buffer = std::vector<uint8_t>(headerLength);
    std::size_t position = 0;
    std::size_t totalSize = headerLength;
};

}  // namespace ruvo
