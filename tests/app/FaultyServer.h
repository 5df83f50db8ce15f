#pragma once

#include <atomic>
#include <string>
#include <vector>

#include "host/device/Network.h"
#include "wire/Message.h"
#include "wire/Packet.h"
#include "wire/records/AccountRecords.h"

namespace ruvo {

/// A game server that accepts connections, but sends errors, invalid data or nothing.
struct FaultyServer {
    enum class Kind {
        NoResponse,
        CloseConnection,
        Error,
        ErrorSequence,
        InvalidProfile,
        InvalidMessage
    };
    /// Error codes that a server may send in response to a login.
    static constexpr const char *unknownAccount = "102", *storageFailure = "116", *otherError = "7",
                                *noReason = "";

    FaultyServer(Kind kind, uint16_t port)
        : kind(kind),
          listener(network, {"127.0.0.1", port},
                   [this](std::shared_ptr<host::TcpSocket> socket) { Read(std::move(socket)); }) {}

    void Read(std::shared_ptr<host::TcpSocket> socket) {
        host::TcpSocket& reader = *socket;
        reader.Read(buffer, [this, socket = std::move(socket)](std::size_t count) mutable {
            if (count == 0) return;
            Respond(*socket);
            ++requests;
            Read(std::move(socket));
        });
    }
    void Respond(host::TcpSocket& socket) {
        const auto send = [&](MessageBody body) {
            socket.Send(Packet{PacketType::kStreamPacket, std::move(body)}.ToByteArray());
        };
        const auto sendError = [&](const MPError& error) {
            send(EncodeServerMessage(InnerGamePacketType::kReceivedError, error));
        };
        const auto sendProfile = [&](const MPProfile& profile) {
            send(EncodeServerMessage(InnerGamePacketType::kAccountReceived, profile));
        };
        switch (kind) {
            case Kind::NoResponse:
                return;
            case Kind::CloseConnection:
                return socket.Close();
            case Kind::Error:
                return sendError({});
            case Kind::InvalidProfile:
                return sendProfile({});
            case Kind::InvalidMessage:
                return send({0});
            case Kind::ErrorSequence:
                const auto number = static_cast<std::size_t>(requests);
                if (number >= errorCodes.size()) return sendProfile(profileAfterErrors);
                sendError({.errorMsg = errorCodes[number]});
                if (disconnectsAfterError) socket.Close();
        }
    }

    const Kind kind;
    /// For `ErrorSequence`: the error codes sent in response to the first requests. Later requests
    /// are answered with a successful login.
    std::vector<std::string> errorCodes;
    bool disconnectsAfterError = false;
    MPProfile profileAfterErrors;
    std::atomic<int> requests = 0;
    std::vector<uint8_t> buffer = std::vector<uint8_t>(4096);
    host::Network network;
    host::TcpListener listener;
};

}  // namespace ruvo
