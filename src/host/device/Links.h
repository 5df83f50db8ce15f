#pragma once

#include <functional>
#include <string>

namespace ruvo::host {

/// Opens web pages outside the program. Without a window nothing happens.
class Links {
public:
    /// Only web addresses; others could start programs, and are refused.
    void Open(const std::string& address) const {
        const bool isWeb = address.starts_with("https://") || address.starts_with("http://");
        if (isWeb && open) open(address);
    }

    /// Leads to the system's browser.
    void Connect(std::function<void(const std::string&)> opener) { open = std::move(opener); }

private:
    std::function<void(const std::string&)> open;
};

}  // namespace ruvo::host
