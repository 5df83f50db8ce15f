#include "practice-server/Chat.h"

#include <algorithm>
#include <ranges>

#include "base/Json.h"
#include "base/Log.h"
#include "host/device/Files.h"
#include "practice-server/GameObjects.h"

namespace ruvo::practice {

Chat::Chat(std::filesystem::path place, Journal* journal)
    : file(std::move(place)),
      storedMessages(journal, ReadMessages(file)),
      storedContent(Content()) {}

std::vector<Chat::StoredMessage> Chat::ReadMessages(const std::filesystem::path& file) {
    try {
        const auto text = host::ReadFile(file);
        if (!text) return {};
        auto lines = ParseJsonAs<std::vector<StoredMessage>>(*text, "chat");
        // Corrects timestamps in the future, which were created while the clock was fast.
        // Otherwise, new messages would be sorted above these messages, where players wouldn't see
        // them.
        for (StoredMessage& said : lines)
            said.line.timestamp = std::min(said.line.timestamp, Now());
        return lines;
    } catch (const std::exception&) {
        // The exception isn't logged, because its message could contain chat messages.
        Log::Error("Can't read the chat");
        host::BackUpDamagedFile(file);
        return {};
    }
}

std::string Chat::Content() const {
    return WriteJson(*storedMessages).dump(-1, ' ', false, Json::error_handler_t::replace);
}

void Chat::AppendMessage(ChatMessage line, const std::string& alliance) {
    constexpr int maxLines = 200;
    auto& all = storedMessages.Change();
    all.push_back({std::move(line), alliance});
    // The limit applies to each chat separately, so that a busy alliance doesn't displace the
    // messages of others.
    if (std::ranges::count(all, alliance, &StoredMessage::readers) > maxLines) {
        all.erase(std::ranges::find(all, alliance, &StoredMessage::readers));
    }
}

std::vector<ChatMessage> Chat::MessagesBefore(int64_t time, const std::string& alliance) const {
    constexpr int pageSize = 30;
    const auto newestFirst = *storedMessages | std::views::reverse;
    // Clients request the next page by timestamp, so a page must not split messages with the same
    // timestamp.
    int64_t end = time;
    for (const std::string& wanted : {std::string(), alliance}) {
        int missing = pageSize;
        for (const auto& [line, readers] : newestFirst) {
            const bool isOlder = readers == wanted && line.timestamp < time;
            if (isOlder && missing-- > 0) end = std::min(end, line.timestamp);
        }
    }
    std::vector<ChatMessage> page;
    for (const auto& [line, readers] : newestFirst) {
        const bool mayRead = readers.empty() || readers == alliance;
        if (mayRead && end <= line.timestamp && line.timestamp < time) page.push_back(line);
    }
    return page;
}

void Chat::DeleteMessages(const std::string& alliance) {
    std::erase_if(storedMessages.Change(),
                  [&](const StoredMessage& said) { return said.readers == alliance; });
}

void Chat::Store() noexcept {
    try {
        std::string text = Content();
        if (text == storedContent) return;
        host::WriteFile(file, text, host::FileAccess::OwnerOnly);
        storedContent = std::move(text);
    } catch (const std::exception& problem) {
        Log::Exception("Can't save the chat", problem);
    }
}

}  // namespace ruvo::practice
