#include <gtest/gtest.h>

#include <algorithm>

#include "base/Errors.h"
#include "tests/wire/Hex.h"
#include "wire/Packet.h"

namespace ruvo {
namespace {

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

TEST(Packets, AreReassembledFromAnyFragments) {
    // Two pings, a message, another ping, and a message of one byte.
    const std::string frames = "ee ee 010900000081a474797065cd0168 ee 010100000007 ";
    for (const std::size_t maxChunkSize : {1, 2, 3, 5, 100}) {
        SocketConnection connection;
        const auto reception = ReceiveBytes(connection, FromHex(frames), maxChunkSize);
        std::string receivedFrames;
        for (const Packet& packet : reception.packets) {
            receivedFrames += ToHex(packet.ToByteArray()) + " ";
        }
        EXPECT_EQ(receivedFrames, frames) << "in chunks of " << maxChunkSize << " bytes";
    }
}

TEST(Packets, ReadLargeBodiesInChunks) {
    constexpr std::size_t header = SocketConnection::headerLength;
    const std::pair<std::vector<uint8_t>, std::vector<std::size_t>> cases[] = {
        {std::vector<uint8_t>(3000, 8), {header, 1024, 1024, 3000 - 2 * 1024}},
        {{1, 2}, {header, 2}},
    };
    SocketConnection connection;
    for (const auto& [body, expectedSizes] : cases) {
        const Packet packet{PacketType::kStreamPacket, body};
        const auto [packets, bufferSizes] = ReceiveBytes(connection, packet.ToByteArray());
        ASSERT_EQ(packets.size(), 1u);
        EXPECT_EQ(packets[0].bytes, body);
        EXPECT_EQ(bufferSizes, expectedSizes);
    }
}

TEST(Packets, RejectInvalidFrames) {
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
