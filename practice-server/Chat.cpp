#include "practice-server/Chat.h"

#include <algorithm>
#include <ranges>

#include "base/Json.h"
#include "base/Log.h"
#include "host/device/Files.h"
#include "practice-server/Things.h"

namespace ruvo::practice {

Chat::Chat(std::filesystem::path place, Journal* journal)
    : file(std::move(place)), lines(journal, Read(file)), stored(Content()) {}

std::vector<Chat::Line> Chat::Read(const std::filesystem::path& file) {
    try {
        const auto text = host::ReadFile(file);
        if (!text) return {};
        auto lines = ParseJsonAs<std::vector<Line>>(*text, "chat");
        // If the clock was ahead, what is said now would stand above them, out of sight.
        for (Line& said : lines) said.line.timestamp = std::min(said.line.timestamp, Now());
        return lines;
    } catch (const std::exception&) {
        // What is wrong with it could show what was said.
        Log::Error("The chat cannot be read");
        host::SetAside(file);
        return {};
    }
}

std::string Chat::Content() const {
    return WriteJson(*lines).dump(-1, ' ', false, Json::error_handler_t::replace);
}

void Chat::Say(ChatMessage line, const std::string& alliance) {
    constexpr int mostLines = 200;
    auto& all = lines.Change();
    all.push_back({std::move(line), alliance});
    // A talkative alliance takes nothing from the others.
    if (std::ranges::count(all, alliance, &Line::readers) > mostLines) {
        all.erase(std::ranges::find(all, alliance, &Line::readers));
    }
}

std::vector<ChatMessage> Chat::Before(int64_t time, const std::string& alliance) const {
    constexpr int pageSize = 30;
    const auto newestFirst = *lines | std::views::reverse;
    // The next page is asked for by time, so this one ends with a whole second.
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

void Chat::Forget(const std::string& alliance) {
    std::erase_if(lines.Change(), [&](const Line& said) { return said.readers == alliance; });
}

void Chat::Store() noexcept {
    try {
        std::string text = Content();
        if (text == stored) return;
        host::WriteFile(file, text, host::FileAccess::OwnerOnly);
        stored = std::move(text);
    } catch (const std::exception& problem) {
        Log::Exception("The chat cannot be stored", problem);
    }
}

}  // namespace ruvo::practice
