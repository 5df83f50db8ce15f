#pragma once

#include <cctype>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

namespace ruvo::host {

/// Opens web pages outside the program. Without a window nothing happens.
class Links {
public:
    /// Only web addresses; others could start programs, and are refused.
    void Open(const std::string& address) const {
        const bool isWeb = address.starts_with("https://") || address.starts_with("http://");
        if (isWeb && open) open(address);
    }

    /// A mail to begin with, in the system's program for mails.
    void Write(const std::string& to, const std::string& subject, const std::string& text) const {
        if (open)
            open("mailto:" + Escape(to) + "?subject=" + Escape(subject) + "&body=" + Escape(text));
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
    static std::string Escape(const std::string& text) {
        constexpr std::string_view plain = "-._~@";
        std::string safe;
        for (const char c : text) {
            const auto byte = static_cast<unsigned char>(c);
            const bool isPlain = (byte < 128 && std::isalnum(byte)) || plain.find(c) != plain.npos;
            if (isPlain) {
                safe += c;
            } else {
                safe += {'%', "0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
            }
        }
        return safe;
    }

    std::function<void(const std::string&)> open;
};

}  // namespace ruvo::host
