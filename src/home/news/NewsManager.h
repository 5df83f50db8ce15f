#pragma once

#include "base/Services.h"
#include "core/Dictionary.h"
#include "definitions/rows/Social.h"

namespace ruvo {

/// A page that the game shows now.
struct News {
    int32_t id = 0;
    /// The name of its picture.
    std::string content;
    /// Unix seconds of the server.
    int64_t startTimeStamp = 0, expireTimeStamp = 0;
    /// What a tap does.
    ExecutorEvent action;
};

/// Knows which of the announced pages are current. Exists once.
class NewsManager {
public:
    static NewsManager& Instance() { return Service<NewsManager>(); }
    NewsManager() { ReloadNewsElement(); }

    void ReloadNewsElement();
    /// The latest first.
    const std::vector<News>& NewsList() const { return mList; }
    bool HasNews() const { return !mList.empty(); }

    /// The pages have been shown in this run.
    bool IsShowDidToday = false;

private:
    std::vector<News> mList;
};

/// Carries out what data files ask for.
namespace Executor {

/// What the data file says beside the screen's name.
inline constexpr DataKey<std::vector<std::string>> kExtras{"extras"};

/// "goTo" opens a screen, "show" a popup; anything else does nothing.
void excute(const ExecutorEvent& action);

}  // namespace Executor

}  // namespace ruvo
