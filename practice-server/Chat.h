#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "practice-server/Journal.h"
#include "wire/records/ChatRecords.h"

namespace ruvo::practice {

/// What was said last, by everybody and in each alliance. It lies in a file.
class Chat {
public:
    Chat(std::filesystem::path file, Journal* journal);
    ~Chat() { Store(); }
    Chat(const Chat&) = delete;
    Chat& operator=(const Chat&) = delete;

    /// Only members of the alliance may read it; all may if there is none.
    void Say(ChatMessage line, const std::string& alliance);
    /// What was said before a time, the newest first: some lines of everybody and as many of the
    /// alliance, with all others of that time.
    std::vector<ChatMessage> Before(int64_t time, const std::string& alliance) const;
    /// An alliance is no more.
    void Forget(const std::string& alliance);

    /// Call it from time to time: a file written for each line would hold everybody up.
    void Store() noexcept;

private:
    struct Line {
        ChatMessage line;
        std::string readers;

        static constexpr auto fields =
            Fields(Field("line", &Line::line), Field("readers", &Line::readers));
    };
    static std::vector<Line> Read(const std::filesystem::path& file);
    std::string Content() const;

    const std::filesystem::path file;
    Undoable<std::vector<Line>> lines;
    std::string stored;
};

}  // namespace ruvo::practice
