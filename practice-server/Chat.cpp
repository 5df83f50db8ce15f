#include "practice-server/Chat.h"

#include <algorithm>
#include <ranges>

#include "base/Json.h"
#include "base/Log.h"
#include "host/device/Files.h"
#include "practice-server/GameObjects.h"

namespace ruvo::practice {

Chat::Chat(std::filesystem::path path, Journal* journal)
    : file(std::move(path)),
      storedMessages(journal, LoadMessages(file)),
      savedFileContent(Content()) {}

std::vector<Chat::StoredMessage> Chat::LoadMessages(const std::filesystem::path& file) {
    try {
        const auto text = host::ReadFile(file);
        if (!text) return {};
        auto entries = ParseJsonAs<std::vector<StoredMessage>>(*text, "chat");
        // Clamps timestamps in the future, which were written while the system clock was fast.
        // Otherwise, new messages would be sorted before these, where players wouldn't notice them.
        for (StoredMessage& said : entries)
            said.message.timestamp = std::min(said.message.timestamp, Now());
        return entries;
    } catch (const std::exception&) {
        // The exception isn't logged, because its message could contain chat messages.
        Log::Error("Can't read the chat");
        host::BackUpCorruptFile(file);
        return {};
    }
}

std::string Chat::Content() const {
    return WriteJson(*storedMessages).dump(-1, ' ', false, Json::error_handler_t::replace);
}

void Chat::AppendMessage(ChatMessage message, const std::string& alliance) {
    constexpr int maxMessages = 200;
    auto& messages = storedMessages.Change();
    messages.push_back({std::move(message), alliance});
    // The limit applies to each chat separately, so that a busy alliance doesn't displace other
    // chats' messages.
    if (std::ranges::count(messages, alliance, &StoredMessage::allianceId) > maxMessages) {
        messages.erase(std::ranges::find(messages, alliance, &StoredMessage::allianceId));
    }
}

std::vector<ChatMessage> Chat::GetMessagesBefore(int64_t time, const std::string& alliance) const {
    constexpr int pageSize = 30;
    const auto newestFirst = *storedMessages | std::views::reverse;
    // Clients request the next page by timestamp, so a page must not split messages with the same
    // timestamp.
    int64_t end = time;
    for (const std::string& chatId : {std::string(), alliance}) {
        int remainingCount = pageSize;
        for (const auto& [line, readers] : newestFirst) {
            const bool isOlder = readers == chatId && line.timestamp < time;
            if (isOlder && remainingCount-- > 0) end = std::min(end, line.timestamp);
        }
    }
    std::vector<ChatMessage> page;
    for (const auto& [line, readers] : newestFirst) {
        const bool canRead = readers.empty() || readers == alliance;
        if (canRead && end <= line.timestamp && line.timestamp < time) page.push_back(line);
    }
    return page;
}

void Chat::DeleteMessages(const std::string& alliance) {
    std::erase_if(storedMessages.Change(),
                  [&](const StoredMessage& entry) { return entry.allianceId == alliance; });
}

void Chat::Save() noexcept {
    try {
        std::string text = Content();
        if (text == savedFileContent) return;
        host::WriteFile(file, text, host::FilePermissions::OwnerOnly);
        savedFileContent = std::move(text);
    } catch (const std::exception& error) {
        Log::Exception("Can't save the chat", error);
    }
}

}  // namespace ruvo::practice
