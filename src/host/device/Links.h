#pragma once

#include <cctype>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

namespace ruvo::host {

/// Opens links in other programs. Does nothing without a window.
class Links {
public:
    /// Opens a web page. Ignores other URL schemes, because they could start programs.
    void Open(const std::string& address) const {
        const bool isWeb = address.starts_with("https://") || address.starts_with("http://");
        if (isWeb && open) open(address);
    }

    /// Opens an email draft in the system's mail program.
    void ComposeEmail(const std::string& to, const std::string& subject,
                      const std::string& text) const {
        if (open)
            open("mailto:" + PercentEncode(to) + "?subject=" + PercentEncode(subject) +
                 "&body=" + PercentEncode(text));
    }

    /// Opens a local HTML file in the browser.
    void OpenLocalFile(const std::filesystem::path& page) const {
        if (!open) return;
        std::string address = "file://";
        for (const char letter : page.string()) {
            letter == ' ' ? address += "%20" : address += letter;
        }
        open(address);
    }

    /// Sets the function that opens a URL with the system's default program.
    void SetOpener(std::function<void(const std::string&)> opener) { open = std::move(opener); }

private:
    static std::string PercentEncode(const std::string& text) {
        constexpr std::string_view unreserved = "-._~@";
        std::string encoded;
        for (const char c : text) {
            const auto byte = static_cast<unsigned char>(c);
            const bool isPlain =
                (byte < 128 && std::isalnum(byte)) || unreserved.find(c) != unreserved.npos;
            if (isPlain) {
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
