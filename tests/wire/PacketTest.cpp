#include <gtest/gtest.h>

#include <algorithm>

#include "base/Errors.h"
#include "tests/wire/Hex.h"
#include "wire/Packet.h"

namespace ruvo {
namespace {

/// Feeds `bytes` to the connection, at most `most` at a time. Stores the requested sizes in
/// `asked`.
std::vector<Packet> Feed(SocketConnection& connection, std::span<const uint8_t> bytes,
                         std::size_t most, std::vector<std::size_t>* asked = nullptr) {
    std::vector<Packet> packets;
    while (!bytes.empty()) {
        const auto room = connection.GetReadBuffer();
        if (asked) asked->push_back(room.size());
        const auto part = bytes.first(std::min({room.size(), most, bytes.size()}));
        std::ranges::copy(part, room.begin());
        bytes = bytes.subspan(part.size());
        for (Packet& packet : connection.ProcessReceived(part.size())) {
            packets.push_back(std::move(packet));
        }
    }
    return packets;
}

TEST(Packets, AreReassembledFromAnyFragments) {
    const auto stream = FromHex("ee ee 010900000081a474797065cd0168 ee 010100000007");
    for (const std::size_t most : {1, 2, 3, 5, 100}) {
        SocketConnection connection;
        std::string read;
        for (const Packet& packet : Feed(connection, stream, most)) {
            read += Hex(packet.ToByteArray()) + " ";
        }
        EXPECT_EQ(read, "ee ee 010900000081a474797065cd0168 ee 010100000007 ") << most;
    }
}

TEST(Packets, ReadLargeBodiesInChunks) {
    SocketConnection connection;
    const Packet large{PacketType::kStreamPacket, std::vector<uint8_t>(3000, 8)};
    const Packet small{PacketType::kStreamPacket, {1, 2}};
    for (const Packet& packet : {large, small}) {
        std::vector<std::size_t> asked;
        const auto read = Feed(connection, packet.ToByteArray(), 5000, &asked);
        ASSERT_EQ(read.size(), 1u);
        EXPECT_EQ(read[0].bytes, packet.bytes);
        EXPECT_EQ(asked, packet.bytes.size() == 2 ? std::vector<std::size_t>({5, 2})
                                                  : std::vector<std::size_t>({5, 1024, 1024, 952}));
    }
}

TEST(Packets, RejectInvalidFrames) {
    for (const char* const frame :
         {"01ffffffff", "0100000000", "0101000001", "02", "00", "ee0301020304"}) {
        SocketConnection connection;
        EXPECT_THROW(Feed(connection, FromHex(frame), 5), MalformedDataError) << frame;
    }
}

}  // namespace
}  // namespace ruvo
