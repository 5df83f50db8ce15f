#include "core/waiting/ObserverManager.h"

#include <algorithm>
#include <stdexcept>

namespace ruvo {

void ObserverManager::RegisterObserver(IObserver& observer) {
    if (std::ranges::count(observerList, &observer)) return;
    observerList.push_back(&observer);
    ++version;
}

void ObserverManager::RemoveObserver(IObserver& observer) {
    if (std::erase(observerList, &observer)) ++version;
}

void ObserverManager::notifyObservers(std::string_view, std::span<const std::any> extra) {
    const int previousVersion = version;
    for (std::size_t i = 0; i < observerList.size(); ++i) {
        observerList[i]->OnCallBack(extra);
        if (version != previousVersion) {
            throw std::logic_error("Observers were added or removed during a notification");
        }
    }
}

}  // namespace ruvo
