#include "wire/Packet.h"

#include <algorithm>

#include "base/Errors.h"
#include "base/Text.h"

namespace ruvo {

namespace {

int32_t ReadLength(const uint8_t* bytes) {
    uint32_t length = 0;
    for (int i = 3; i >= 0; --i) length = length << 8 | bytes[i];
    return static_cast<int32_t>(length);
}

bool IsHandShake(uint8_t type) {
    return type == static_cast<uint8_t>(PacketType::kHandShakePing) ||
           type == static_cast<uint8_t>(PacketType::kHandShakePong);
}

}  // namespace

std::vector<uint8_t> Packet::ToByteArray() const {
    std::vector<uint8_t> frame{static_cast<uint8_t>(packetType)};
    if (bytes.empty()) return frame;
    frame.reserve(SocketConnection::headerLength + bytes.size());
    for (std::size_t i = 0, length = bytes.size(); i < 4; ++i, length >>= 8) {
        frame.push_back(static_cast<uint8_t>(length));
    }
    frame.insert(frame.end(), bytes.begin(), bytes.end());
    return frame;
}

std::span<uint8_t> SocketConnection::GetReadBuffer() {
    const std::size_t size = std::min<std::size_t>(totalSize - position, maxReadSize);
    if (buffer.size() < position + size) buffer.resize(position + size);
    return {buffer.data() + position, size};
}

std::vector<Packet> SocketConnection::ProcessReceivedData(std::size_t count, int32_t maxSize) {
    std::vector<Packet> packets;
    position += count;
    if (totalSize == headerLength) {
        // Pings and pongs consist only of the type byte, so the next frame follows immediately.
        std::size_t begin = 0;
        while (begin < position && IsHandShake(buffer[begin])) {
            packets.push_back({static_cast<PacketType>(buffer[begin++]), {}});
        }
        std::copy(buffer.begin() + static_cast<std::ptrdiff_t>(begin),
                  buffer.begin() + static_cast<std::ptrdiff_t>(position), buffer.begin());
        position -= begin;
        if (position > 0 && buffer[0] != static_cast<uint8_t>(PacketType::kStreamPacket)) {
            throw MalformedDataError(Format("Unknown frame type: {0}", int32_t(buffer[0])));
        }
        if (position < headerLength) return packets;
        const int32_t length = ReadLength(&buffer[1]);
        if (length <= 0 || length > maxSize) {
            throw MalformedDataError(Format("Invalid frame length: {0}", length));
        }
        totalSize += static_cast<std::size_t>(length);
    }
    if (position == totalSize) {
        buffer.erase(buffer.begin(), buffer.begin() + headerLength);
        packets.push_back({PacketType::kStreamPacket, std::move(buffer)});
        *this = SocketConnection();
    }
    return packets;
}

}  // namespace ruvo
