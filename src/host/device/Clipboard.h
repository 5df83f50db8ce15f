#pragma once

#include <functional>
#include <string>

namespace ruvo::host {

/// Text that can be pasted. Without a window it is the program's own.
class Clipboard {
public:
    std::string Text() const { return read ? read() : text; }
    void SetText(std::string value) {
        if (write) write(value);
        text = std::move(value);
    }

    /// Leads to the system's clipboard.
    void Connect(std::function<std::string()> reader, std::function<void(std::string)> writer) {
        read = std::move(reader);
        write = std::move(writer);
    }

private:
    std::string text;
    std::function<std::string()> read;
    std::function<void(std::string)> write;
};

}  // namespace ruvo::host
