#pragma once

#include <exception>
#include <string>
#include <string_view>
#include <vector>

/// Functions for writing to the debug log. Thread-safe.
namespace ruvo::Log {

enum class Level { Info, Warning, Error };

struct Entry {
    Level level;
    std::string text;
};

void Info(std::string_view text);
void Warning(std::string_view text);
void Error(std::string_view text);

/// Logs an exception as an error, prefixed with `context`.
void Exception(std::string_view context, const std::exception& exception);

/// Logs the exception that is currently being handled, prefixed with `context`. Must be called in a
/// `catch` block.
void CurrentException(std::string_view context);

/// Installs signal handlers that print a stack trace if the program crashes. Does nothing in debug
/// builds.
void InstallCrashHandler();

/// Captures log entries during its lifetime instead of printing them. If captures are nested, only
/// the innermost one receives the entries.
class Capture {
public:
    Capture();
    ~Capture();
    Capture(const Capture&) = delete;
    Capture& operator=(const Capture&) = delete;

    std::vector<Entry> Entries() const;
    /// Returns the number of captured entries that contain `text`.
    int Count(std::string_view text) const;

private:
    friend void Write(Level level, std::string_view text);

    std::vector<Entry> entries;
    Capture* outerCapture;
};

}  // namespace ruvo::Log
