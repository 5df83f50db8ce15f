#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "practice-server/Journal.h"
#include "wire/records/ChatRecords.h"

namespace ruvo::practice {

/// The history of the public chat and of all alliance chats. The latest messages are stored in a
/// file.
class Chat {
public:
    Chat(std::filesystem::path file, Journal* journal);
    ~Chat() { Store(); }
    Chat(const Chat&) = delete;
    Chat& operator=(const Chat&) = delete;

    /// Adds a message to the chat of an alliance, or to the public chat if `alliance` is empty.
    void AppendMessage(ChatMessage line, const std::string& alliance);
    /// Returns a page of messages from before `time`, newest first. It contains public messages and
    /// those of the alliance.
    std::vector<ChatMessage> MessagesBefore(int64_t time, const std::string& alliance) const;
    /// Deletes the messages of an alliance that has been dissolved.
    void DeleteMessages(const std::string& alliance);

    /// Writes any changes to the file. Called periodically, because writing after each message
    /// would delay all players.
    void Store() noexcept;

private:
    struct StoredMessage {
        ChatMessage line;
        std::string readers;

        static constexpr auto fields =
            Fields(Field("line", &StoredMessage::line), Field("readers", &StoredMessage::readers));
    };
    static std::vector<StoredMessage> ReadMessages(const std::filesystem::path& file);
    std::string Content() const;

    const std::filesystem::path file;
    Revertible<std::vector<StoredMessage>> storedMessages;
    std::string storedContent;
};

}  // namespace ruvo::practice
