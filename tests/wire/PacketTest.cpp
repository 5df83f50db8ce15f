#include <gmock/gmock.h>

#include <algorithm>

#include "base/Errors.h"
#include "tests/wire/Hex.h"
#include "wire/Packet.h"

namespace ruvo {
namespace {

using Bytes = std::vector<uint8_t>;

struct Reception {
    std::vector<Packet> packets;
    /// The sizes of the buffers that the connection has provided.
    std::vector<std::size_t> bufferSizes;
};

/// Passes `bytes` to the connection in chunks of at most `maxChunkSize`.
Reception ReceiveBytes(SocketConnection& connection, std::span<const uint8_t> bytes,
                       std::size_t maxChunkSize = SIZE_MAX) {
    Reception result;
    while (!bytes.empty()) {
        const auto readBuffer = connection.GetReadBuffer();
        result.bufferSizes.push_back(readBuffer.size());
        const auto chunk = bytes.first(std::min({readBuffer.size(), maxChunkSize, bytes.size()}));
        std::ranges::copy(chunk, readBuffer.begin());
        bytes = bytes.subspan(chunk.size());
        for (Packet& packet : connection.ProcessReceivedData(chunk.size())) {
            result.packets.push_back(std::move(packet));
        }
    }
    return result;
}

TEST(Packets, StartWithTypeAndLength) {
    const Packet message{PacketType::kStreamPacket, {0xAA, 0xBB}};
    EXPECT_THAT(message.ToByteArray(), testing::ElementsAre(1, 2, 0, 0, 0, 0xAA, 0xBB));
}

TEST(Packets, HaveNoLengthIfEmpty) {
    const Packet ping{PacketType::kHandShakePing, {}};
    EXPECT_THAT(ping.ToByteArray(), testing::ElementsAre(0xEE));
}

TEST(Packets, AreReassembledFromFragments) {
    const Bytes ping = {0xEE}, message = {1, 3, 0, 0, 0, 0xAA, 0xBB, 0xCC},
                shortMessage = {1, 1, 0, 0, 0, 0xAA};
    const std::vector<Bytes> frames = {ping, ping, message, ping, shortMessage};
    Bytes stream;
    for (const Bytes& frame : frames) stream.insert(stream.end(), frame.begin(), frame.end());

    for (const std::size_t maxChunkSize : {1, 2, 3, 5, 100}) {
        SocketConnection connection;
        std::vector<Bytes> receivedFrames;
        for (const Packet& packet : ReceiveBytes(connection, stream, maxChunkSize).packets)
            receivedFrames.push_back(packet.ToByteArray());
        EXPECT_EQ(receivedFrames, frames) << "in chunks of " << maxChunkSize << " bytes";
    }
}

TEST(Packets, AreReadIntoSmallBuffers) {
    constexpr std::size_t header = SocketConnection::headerLength;
    const Packet longMessage{PacketType::kStreamPacket, Bytes(2500)};
    const Packet shortMessage{PacketType::kStreamPacket, Bytes(2)};
    SocketConnection connection;
    EXPECT_THAT(ReceiveBytes(connection, longMessage.ToByteArray()).bufferSizes,
                testing::ElementsAre(header, 1024, 1024, 2500 - 2 * 1024));
    EXPECT_THAT(ReceiveBytes(connection, shortMessage.ToByteArray()).bufferSizes,
                testing::ElementsAre(header, 2));
}

TEST(Packets, ArriveCompletelyIfLong) {
    // 251 is prime, so no two chunks are equal.
    Bytes body(2500);
    for (std::size_t i = 0; i < body.size(); ++i) body[i] = static_cast<uint8_t>(i % 251);
    SocketConnection connection;
    const Packet message{PacketType::kStreamPacket, body};
    const auto packets = ReceiveBytes(connection, message.ToByteArray()).packets;
    ASSERT_EQ(packets.size(), 1u);
    EXPECT_EQ(packets[0].bytes, body);
}

TEST(Packets, AreRejectedIfInvalid) {
    const std::pair<const char*, const char*> cases[] = {
        {"negative length", "01 ffffffff"},
        {"length of 0", "01 00000000"},
        {"length of more than 16 MB", "01 01000001"},
        {"unknown type", "02"},
        {"reserved type", "00"},
        {"unknown type after a ping", "ee 03 01020304"},
    };
    for (const auto& [fault, frame] : cases) {
        SocketConnection connection;
        EXPECT_THROW(ReceiveBytes(connection, FromHex(frame)), MalformedDataError) << fault;
    }
}

}  // namespace
}  // namespace ruvo
