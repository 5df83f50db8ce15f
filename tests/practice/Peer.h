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
                    [&](const std::string& error) { connected.set_value(error); });
    const std::string error = connected.get_future().get();
    if (!error.empty()) throw std::runtime_error(error);
    return socket;
}

/// Reads until the connection is closed, and returns everything that was received.
inline std::string ReadToEnd(host::TcpSocket& socket) {
    std::vector<uint8_t> buffer(1 << 20);
    std::string received;
    std::promise<void> closed;
    const std::function<void()> readNext = [&] {
        socket.Read(buffer, [&](std::size_t count) {
            received.append(reinterpret_cast<const char*>(buffer.data()), count);
            count > 0 ? readNext() : closed.set_value();
        });
    };
    readNext();
    closed.get_future().wait();
    return received;
}

/// A test client that sends requests and waits for specific messages. Throws if a response doesn't
/// match exactly one pending request.
class Peer {
public:
    explicit Peer(uint16_t port) : socket(ConnectTo(port, network)) { ReadNextPackets(); }

    void Send(const std::derived_from<OutComeRequest> auto& request) {
        Send(request.type, EncodeRequest(request));
    }
    void Send(InnerGamePacketType type, MessageBody body) {
        pendingRequests.Add({type});
        Send({PacketType::kStreamPacket, std::move(body)});
    }
    void Send(const Packet& packet) { socket->Send(packet.ToByteArray()); }

    /// Sends a request and waits for its response, like `Await`.
    template <class Record = MPSimpleIncomePacket>
    Record Request(const std::derived_from<OutComeRequest> auto& request) {
        Send(request);
        return Await<Record>(FindCatalogueEntry(request.type)->response);
    }

    /// Waits for the next message of this type, and discards all others. Throws on an error
    /// response, or if no packet arrives for 10 seconds.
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

    /// Waits for the next packet of any type. Throws if none arrives within 10 seconds, or if the
    /// connection is closed.
    Packet Next() {
        std::unique_lock packetLock(packetMutex);
        if (!packetArrived.wait_for(packetLock, std::chrono::seconds(10),
                                    [&] { return !packets.empty(); })) {
            throw std::runtime_error("timed out");
        }
        const Packet packet = std::move(packets.front());
        packets.pop_front();
        if (packet.packetType == PacketType::kReserved) throw std::runtime_error("disconnected");
        return packet;
    }

private:
    void Check(InnerGamePacketType type, const MessageBody& body) {
        const CatalogueEntry& message = *FindCatalogueEntry(type);
        const std::size_t completedCount = pendingRequests.ExtractCompleted(body).size();
        if (message.incomingKind != IncomingMessage::Kind::Response || completedCount == 1) return;
        throw std::runtime_error(std::string(message.name) + " is the response to " +
                                 std::to_string(completedCount) + " requests");
    }
    void ReadNextPackets() {
        socket->Read(connection.GetReadBuffer(), [this](std::size_t count) {
            if (count == 0) return AddPacket({PacketType::kReserved, {}});
            for (Packet& packet : connection.ProcessReceivedData(count))
                AddPacket(std::move(packet));
            ReadNextPackets();
        });
    }
    void AddPacket(Packet packet) {
        std::lock_guard packetLock(packetMutex);
        packets.push_back(std::move(packet));
        packetArrived.notify_one();
    }

    PendingRequests pendingRequests;
    std::mutex packetMutex;
    std::condition_variable packetArrived;
    std::deque<Packet> packets;
    SocketConnection connection;
    // Declared last, so that both are destroyed before the members that their callbacks use.
    host::Network network;
    const std::shared_ptr<host::TcpSocket> socket;
};

}  // namespace ruvo
