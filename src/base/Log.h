#pragma once

#include <exception>
#include <string>
#include <string_view>
#include <vector>

/// The debug log. May be written from any thread.
namespace ruvo::Log {

enum class Level { Info, Warning, Error };

struct Entry {
    Level level;
    std::string text;
};

void Info(std::string_view text);
void Warning(std::string_view text);
void Error(std::string_view text);

/// Writes what an exception says, as an error, after the words that tell where it was caught.
void Exception(std::string_view where, const std::exception& exception);

/// Writes the exception that is being handled, whatever its type; for use inside `catch (...)`.
void CurrentException(std::string_view where);

/// From now on, a crash writes in which of its functions a program was.
void WriteCrashes();

/// While it lives, entries are collected here instead of being printed. The newest one collects.
class Capture {
public:
    Capture();
    ~Capture();
    Capture(const Capture&) = delete;
    Capture& operator=(const Capture&) = delete;

    std::vector<Entry> Entries() const;
    /// How many entries contain `text`.
    int Count(std::string_view text) const;

private:
    friend void Write(Level level, std::string_view text);

    std::vector<Entry> entries;
    Capture* previous;
};

}  // namespace ruvo::Log
