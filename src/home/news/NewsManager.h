#pragma once

#include "base/Services.h"
#include "core/Dictionary.h"
#include "definitions/rows/Social.h"

namespace ruvo {

/// A news page with its display period.
struct News {
    int32_t id = 0;
    /// The name of the page's sprite.
    std::string content;
    /// In Unix seconds of the server's clock.
    int64_t startTimeStamp = 0, expireTimeStamp = 0;
    /// The action that runs when the page is tapped.
    ExecutorEvent action;
};

/// The current news pages. A singleton.
class NewsManager {
public:
    static NewsManager& Instance() { return Service<NewsManager>(); }
    NewsManager() { ReloadNewsElement(); }

    void ReloadNewsElement();
    /// Returns the pages, newest first.
    const std::vector<News>& NewsList() const { return mList; }
    bool HasNews() const { return !mList.empty(); }

    /// Whether the news has been shown since the program started.
    bool IsShowDidToday = false;

private:
    std::vector<News> mList;
};

/// Functions for running actions specified in data files.
namespace Executor {

/// The key under which the opened screen receives the action's parameters. The first parameter is
/// the screen's name.
inline constexpr DataKey<std::vector<std::string>> kExtras{"extras"};

/// Runs an action. "goTo" opens a screen, and "show" opens a popup. Other actions are ignored.
void excute(const ExecutorEvent& action);

}  // namespace Executor

}  // namespace ruvo
