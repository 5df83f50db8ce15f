#pragma once

#include <cctype>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

namespace ruvo::host {

/// Opens links in the system's default applications. Does nothing in headless mode.
class Links {
public:
    /// Opens a web page in the browser. Only accepts HTTP and HTTPS URLs, because other schemes
    /// could launch programs.
    void Open(const std::string& url) const {
        const bool isWebUrl = url.starts_with("https://") || url.starts_with("http://");
        if (isWebUrl && open) open(url);
    }

    /// Opens a draft email in the default mail client.
    void ComposeEmail(const std::string& recipient, const std::string& subject,
                      const std::string& text) const {
        if (open)
            open("mailto:" + PercentEncode(recipient) + "?subject=" + PercentEncode(subject) +
                 "&body=" + PercentEncode(text));
    }

    /// Opens a local HTML file in the browser.
    void OpenLocalFile(const std::filesystem::path& page) const {
        if (!open) return;
        std::string url = "file://";
        for (const char character : page.string()) {
            character == ' ' ? url += "%20" : url += character;
        }
        open(url);
    }

    /// Sets the function that opens a URL in the system's default application.
    void SetUrlOpener(std::function<void(const std::string&)> opener) { open = std::move(opener); }

private:
    static std::string PercentEncode(const std::string& text) {
        constexpr std::string_view unreservedSymbols = "-._~@";
        std::string encoded;
        for (const char c : text) {
            const auto byte = static_cast<unsigned char>(c);
            const bool isUnreserved = (byte < 128 && std::isalnum(byte)) ||
                                      unreservedSymbols.find(c) != unreservedSymbols.npos;
            if (isUnreserved) {
                encoded += c;
            } else {
                encoded += {'%', "0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
            }
        }
        return encoded;
    }

    std::function<void(const std::string&)> open;
};

}  // namespace ruvo::host
