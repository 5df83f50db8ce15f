#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "practice-server/Journal.h"
#include "wire/records/ChatRecords.h"

namespace ruvo::practice {

/// The latest messages of the public chat and of each alliance chat, persisted in a file.
class Chat {
public:
    Chat(std::filesystem::path file, Journal* journal);
    ~Chat() { Save(); }
    Chat(const Chat&) = delete;
    Chat& operator=(const Chat&) = delete;

    /// Appends a message to an alliance's chat, or to the public chat if `alliance` is empty.
    void AppendMessage(ChatMessage message, const std::string& alliance);
    /// Returns a page of public and alliance messages posted before `time`, newest first.
    std::vector<ChatMessage> GetMessagesBefore(int64_t time, const std::string& alliance) const;
    /// Deletes all messages of a disbanded alliance.
    void DeleteMessages(const std::string& alliance);

    /// Writes unsaved messages to the file. Must be called periodically, because saving after every
    /// message would block the server.
    void Save() noexcept;

private:
    struct StoredMessage {
        ChatMessage message;
        std::string allianceId;

        static constexpr auto fields = Fields(Field("line", &StoredMessage::message),
                                              Field("readers", &StoredMessage::allianceId));
    };
    static std::vector<StoredMessage> LoadMessages(const std::filesystem::path& file);
    std::string Content() const;

    const std::filesystem::path file;
    Revertible<std::vector<StoredMessage>> storedMessages;
    std::string savedFileContent;
};

}  // namespace ruvo::practice
