#pragma once

#include "base/Services.h"
#include "core/Dictionary.h"
#include "definitions/rows/Social.h"

namespace ruvo {

/// A news page that is displayed for a limited time.
struct News {
    int32_t id = 0;
    /// The name of the page's sprite.
    std::string content;
    /// The start and end of the display period, as Unix timestamps in seconds.
    int64_t startTime = 0, endTime = 0;
    /// The action to perform when the page is tapped.
    ExecutorEvent action;
};

/// Holds the news pages that were active when `ReloadNewsElement` was last called.
class NewsManager {
public:
    static NewsManager& Instance() { return Service<NewsManager>(); }
    NewsManager() { ReloadNewsElement(); }

    void ReloadNewsElement();
    /// Returns the active news pages, newest first.
    const std::vector<News>& NewsList() const { return mList; }
    bool HasNews() const { return !mList.empty(); }

    /// Whether the news popup has been shown since the program started. Despite the name, not reset
    /// daily.
    bool IsShowDidToday = false;

private:
    std::vector<News> mList;
};

/// Functions that execute actions specified in data files.
namespace Executor {

/// The `SetData` key for the parameters of the action that opened the screen. The first parameter
/// is the screen's name.
inline constexpr DataKey<std::vector<std::string>> kActionParameters{"extras"};

/// Executes an action: "goTo" opens a screen, and "show" opens a popup. Ignores unknown actions.
void excute(const ExecutorEvent& action);

}  // namespace Executor

}  // namespace ruvo
