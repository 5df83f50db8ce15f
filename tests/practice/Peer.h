#pragma once

#include <condition_variable>
#include <deque>
#include <future>
#include <mutex>
#include <stdexcept>

#include "host/device/Network.h"
#include "wire/Message.h"
#include "wire/Packet.h"
#include "wire/messages/Catalogue.h"
#include "wire/messages/PendingRequests.h"
#include "wire/records/AccountRecords.h"

namespace ruvo {

/// Connects to a local server. Throws if the connection fails.
inline std::shared_ptr<host::TcpSocket> ConnectTo(uint16_t port, host::Network& network) {
    auto socket = std::make_shared<host::TcpSocket>(network);
    std::promise<std::string> connected;
    socket->Connect({"127.0.0.1", port},
                    [&](const std::string& problem) { connected.set_value(problem); });
    const std::string problem = connected.get_future().get();
    if (!problem.empty()) throw std::runtime_error(problem);
    return socket;
}

/// Reads until the connection is closed, and returns the number of bytes received.
inline std::size_t ReadToEnd(host::TcpSocket& socket) {
    std::vector<uint8_t> buffer(1 << 20);
    std::size_t received = 0;
    std::promise<void> ended;
    const std::function<void()> read = [&] {
        socket.Read(buffer, [&](std::size_t count) {
            received += count;
            count > 0 ? read() : ended.set_value();
        });
    };
    read();
    ended.get_future().wait();
    return received;
}

/// A client that sends requests and waits for specific messages. Throws if a response doesn't
/// belong to exactly one pending request.
class Peer {
public:
    explicit Peer(uint16_t port) : socket(ConnectTo(port, network)) { ReadNext(); }

    template <std::derived_from<OutComeRequest> Request>
    void Send(const Request& request) {
        Send(request.type, EncodeRequest(request));
    }
    void Send(InnerGamePacketType type, MessageBody body) {
        pendingRequests.Add({type});
        Send({PacketType::kStreamPacket, std::move(body)});
    }
    void Send(const Packet& packet) { socket->Send(packet.ToByteArray()); }

    /// Returns the next message of this type, and drops all messages before it. Throws after 10
    /// seconds or on an error response.
    template <class Record = MPSimpleIncomePacket>
    Record Await(InnerGamePacketType type) {
        while (true) {
            const Packet packet = Next();
            if (packet.packetType != PacketType::kStreamPacket) continue;
            const auto header = Decode<MPSimpleIncomePacket>(packet.bytes);
            Check(header.type, packet.bytes);
            if (header.type == type) return Decode<Record>(packet.bytes);
            if (header.type == InnerGamePacketType::kReceivedError) {
                pendingRequests.FailOldest({});
                throw std::runtime_error("refused: " + *Decode<MPError>(packet.bytes).errorMsg);
            }
        }
    }

    /// Returns the next packet of any type. Throws after 10 seconds, or if the connection is
    /// closed.
    Packet Next() {
        std::unique_lock guard(lock);
        if (!arrived.wait_for(guard, std::chrono::seconds(10), [&] { return !packets.empty(); })) {
            throw std::runtime_error("timed out");
        }
        const Packet packet = std::move(packets.front());
        packets.pop_front();
        if (packet.packetType == PacketType::kReserved) throw std::runtime_error("ended");
        return packet;
    }

private:
    void Check(InnerGamePacketType type, const MessageBody& body) {
        const CatalogueEntry& message = *FindMessage(type);
        const std::size_t answered = pendingRequests.TakeCompleted(body).size();
        if (message.incomingKind != IncomingMessage::Kind::Response || answered == 1) return;
        throw std::runtime_error(std::string(message.name) + " is the response to " +
                                 std::to_string(answered) + " requests");
    }
    void ReadNext() {
        socket->Read(connection.GetReadBuffer(), [this](std::size_t count) {
            if (count == 0) return AddPacket({PacketType::kReserved, {}});
            for (Packet& packet : connection.ProcessReceived(count)) AddPacket(std::move(packet));
            ReadNext();
        });
    }
    void AddPacket(Packet packet) {
        std::lock_guard guard(lock);
        packets.push_back(std::move(packet));
        arrived.notify_one();
    }

    PendingRequests pendingRequests;
    std::mutex lock;
    std::condition_variable arrived;
    std::deque<Packet> packets;
    SocketConnection connection;
    // Destroyed before the members that its callbacks use.
    host::Network network;
    const std::shared_ptr<host::TcpSocket> socket;
};

}  // namespace ruvo
