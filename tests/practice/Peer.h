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
#include "wire/messages/RequestsUnderWay.h"
#include "wire/records/AccountRecords.h"

namespace ruvo {

/// Returns once the connection stands.
inline std::shared_ptr<host::TcpSocket> ConnectTo(uint16_t port, host::Network& network) {
    auto socket = std::make_shared<host::TcpSocket>(network);
    std::promise<std::string> connected;
    socket->Connect({"127.0.0.1", port},
                    [&](const std::string& problem) { connected.set_value(problem); });
    const std::string problem = connected.get_future().get();
    if (!problem.empty()) throw std::runtime_error(problem);
    return socket;
}

/// How many bytes come until the connection ends.
inline std::size_t ReadToEnd(host::TcpSocket& socket) {
    std::vector<uint8_t> room(1 << 20);
    std::size_t received = 0;
    std::promise<void> ended;
    const std::function<void()> read = [&] {
        socket.Read(room, [&](std::size_t count) {
            received += count;
            count > 0 ? read() : ended.set_value();
        });
    };
    read();
    ended.get_future().wait();
    return received;
}

/// One end of a connection that speaks the protocol and waits for what it expects. It fails when
/// the server answers in another way than Catalogue.cpp says.
class Peer {
public:
    /// Returns once the connection stands.
    explicit Peer(uint16_t port) : socket(ConnectTo(port, network)) { ReadNext(); }

    template <std::derived_from<OutComeRequest> Request>
    void Send(const Request& request) {
        Send(request.type, EncodeRequest(request));
    }
    void Send(InnerGamePacketType type, MessageBody body) {
        underWay.Add({type});
        Send({PacketType::kStreamPacket, std::move(body)});
    }
    void Send(const Packet& packet) { socket->Send(packet.ToByteArray()); }

    /// The next message with this number; those before it are dropped. Fails when none comes.
    template <class Record = MPSimpleIncomePacket>
    Record Await(InnerGamePacketType type) {
        while (true) {
            const Packet packet = Next();
            if (packet.packetType != PacketType::kStreamPacket) continue;
            const auto header = Decode<MPSimpleIncomePacket>(packet.bytes);
            Check(header.type, packet.bytes);
            if (header.type == type) return Decode<Record>(packet.bytes);
            if (header.type == InnerGamePacketType::kReceivedError) {
                underWay.Refuse({});
                throw std::runtime_error("refused: " + *Decode<MPError>(packet.bytes).errorMsg);
            }
        }
    }

    /// The next frame of any kind; one of type `kReserved` when the connection has ended.
    Packet Next() {
        std::unique_lock guard(lock);
        if (!arrived.wait_for(guard, std::chrono::seconds(10), [&] { return !packets.empty(); })) {
            throw std::runtime_error("nothing has come");
        }
        const Packet packet = std::move(packets.front());
        packets.pop_front();
        if (packet.packetType == PacketType::kReserved) throw std::runtime_error("ended");
        return packet;
    }

private:
    void Check(InnerGamePacketType type, const MessageBody& body) {
        const CatalogueEntry& message = *FindMessage(type);
        const std::size_t answered = underWay.Hear(body).size();
        if (message.heard != HeardMessage::Kind::Answer || answered == 1) return;
        throw std::runtime_error(std::string(message.name) + " is the answer to " +
                                 std::to_string(answered) + " requests");
    }
    void ReadNext() {
        socket->Read(connection.Room(), [this](std::size_t count) {
            if (count == 0) return Note({PacketType::kReserved, {}});
            for (Packet& packet : connection.Received(count)) Note(std::move(packet));
            ReadNext();
        });
    }
    void Note(Packet packet) {
        std::lock_guard guard(lock);
        packets.push_back(std::move(packet));
        arrived.notify_one();
    }

    RequestsUnderWay underWay;
    std::mutex lock;
    std::condition_variable arrived;
    std::deque<Packet> packets;
    SocketConnection connection;
    // Ends before what its callbacks use.
    host::Network network;
    const std::shared_ptr<host::TcpSocket> socket;
};

}  // namespace ruvo
