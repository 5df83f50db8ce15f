#include <gtest/gtest.h>

#include <algorithm>

#include "base/Errors.h"
#include "tests/wire/Hex.h"
#include "wire/Packet.h"

namespace ruvo {
namespace {

/// Passes `bytes` to the connection in chunks of at most `maxChunkSize`. Stores the sizes of the
/// buffers that it provided in `requestedSizes`.
std::vector<Packet> ReceiveBytes(SocketConnection& connection, std::span<const uint8_t> bytes,
                                 std::size_t maxChunkSize,
                                 std::vector<std::size_t>* requestedSizes = nullptr) {
    std::vector<Packet> packets;
    while (!bytes.empty()) {
        const auto readBuffer = connection.GetReadBuffer();
        if (requestedSizes) requestedSizes->push_back(readBuffer.size());
        const auto chunk = bytes.first(std::min({readBuffer.size(), maxChunkSize, bytes.size()}));
        std::ranges::copy(chunk, readBuffer.begin());
        bytes = bytes.subspan(chunk.size());
        for (Packet& packet : connection.ProcessReceivedData(chunk.size())) {
            packets.push_back(std::move(packet));
        }
    }
    return packets;
}

TEST(Packets, AreReassembledFromAnyFragments) {
    const auto stream = FromHex("ee ee 010900000081a474797065cd0168 ee 010100000007");
    for (const std::size_t maxChunkSize : {1, 2, 3, 5, 100}) {
        SocketConnection connection;
        std::string receivedHex;
        for (const Packet& packet : ReceiveBytes(connection, stream, maxChunkSize)) {
            receivedHex += ToHex(packet.ToByteArray()) + " ";
        }
        EXPECT_EQ(receivedHex, "ee ee 010900000081a474797065cd0168 ee 010100000007 ")
            << maxChunkSize;
    }
}

TEST(Packets, ReadLargeBodiesInChunks) {
    SocketConnection connection;
    const Packet large{PacketType::kStreamPacket, std::vector<uint8_t>(3000, 8)};
    const Packet small{PacketType::kStreamPacket, {1, 2}};
    for (const Packet& packet : {large, small}) {
        std::vector<std::size_t> requestedSizes;
        const auto receivedPackets =
            ReceiveBytes(connection, packet.ToByteArray(), 5000, &requestedSizes);
        ASSERT_EQ(receivedPackets.size(), 1u);
        EXPECT_EQ(receivedPackets[0].bytes, packet.bytes);
        EXPECT_EQ(requestedSizes, packet.bytes.size() == 2
                                      ? std::vector<std::size_t>({5, 2})
                                      : std::vector<std::size_t>({5, 1024, 1024, 952}));
    }
}

TEST(Packets, RejectInvalidFrames) {
    for (const char* const frame :
         {"01ffffffff", "0100000000", "0101000001", "02", "00", "ee0301020304"}) {
        SocketConnection connection;
        EXPECT_THROW(ReceiveBytes(connection, FromHex(frame), 5), MalformedDataError) << frame;
    }
}

}  // namespace
}  // namespace ruvo
