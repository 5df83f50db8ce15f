#pragma once

#include <functional>
#include <string>

namespace ruvo::host {

/// The system clipboard. In headless mode, copied text is only available within the program.
class Clipboard {
public:
    std::string Text() const { return readSystemText ? readSystemText() : text; }
    void SetText(std::string value) {
        if (writeSystemText) writeSystemText(value);
        text = std::move(value);
    }

    /// Sets the functions that access the system clipboard. Pass empty functions to disconnect it.
    void SetAccessors(std::function<std::string()> reader,
                      std::function<void(std::string)> writer) {
        readSystemText = std::move(reader);
        writeSystemText = std::move(writer);
    }

private:
    std::string text;
    std::function<std::string()> readSystemText;
    std::function<void(std::string)> writeSystemText;
};

}  // namespace ruvo::host
