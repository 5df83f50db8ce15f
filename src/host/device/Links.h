#pragma once

#include <filesystem>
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

    /// A page among the program's own files.
    void OpenPage(const std::filesystem::path& page) const {
        if (!open) return;
        std::string address = "file://";
        for (const char letter : page.string()) {
            letter == ' ' ? address += "%20" : address += letter;
        }
        open(address);
    }

    /// Leads to the system's browser.
    void Connect(std::function<void(const std::string&)> opener) { open = std::move(opener); }

private:
    std::function<void(const std::string&)> open;
};

}  // namespace ruvo::host
