#pragma once

#include <functional>
#include <string>

namespace ruvo::host {

/// The system clipboard. Without a window, copied text stays within the program.
class Clipboard {
public:
    std::string Text() const { return read ? read() : text; }
    void SetText(std::string value) {
        if (write) write(value);
        text = std::move(value);
    }

    /// Sets the functions that access the system clipboard. Empty functions disconnect it.
    void SetAccessors(std::function<std::string()> reader,
                      std::function<void(std::string)> writer) {
        read = std::move(reader);
        write = std::move(writer);
    }

private:
    std::string text;
    std::function<std::string()> read;
    std::function<void(std::string)> write;
};

}  // namespace ruvo::host
