#pragma once

#include <any>
#include <span>
#include <string_view>
#include <vector>

namespace ruvo {

class IObserver {
public:
    virtual ~IObserver() = default;
    virtual void OnCallBack(std::span<const std::any> extra) = 0;
};

class ISubject {
public:
    virtual ~ISubject() = default;
    virtual void RegisterObserver(IObserver& observer) = 0;
    virtual void RemoveObserver(IObserver& observer) = 0;
    virtual void notifyObservers(std::string_view key, std::span<const std::any> extra) = 0;
};

/// A subject that notifies all observers in registration order, regardless of `key`.
///
/// Observers must be removed before they are destroyed. If an observer is added or removed during a
/// notification, `notifyObservers` throws std::logic_error.
class ObserverManager : public ISubject {
public:
    void RegisterObserver(IObserver& observer) override;
    void RemoveObserver(IObserver& observer) override;
    void notifyObservers(std::string_view key, std::span<const std::any> extra) override;

private:
    std::vector<IObserver*> observerList;
    int version = 0;
};

}  // namespace ruvo
