#include "base/Log.h"

#include <execinfo.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <ctime>
#include <mutex>

namespace ruvo::Log {

namespace {
std::mutex mutex;
Capture* activeCapture = nullptr;
}  // namespace

void Write(Level level, std::string_view text) {
    std::lock_guard guard(mutex);
    if (activeCapture) {
        activeCapture->entries.push_back({level, std::string(text)});
        return;
    }
    // Prints only the first line, because some messages, such as lists of downloads, are very long.
    if (level == Level::Info) text = text.substr(0, text.find('\n'));
    static constexpr const char* names[] = {"info", "warning", "error"};
    char time[20] = "";
    const std::time_t now = std::time(nullptr);
    std::tm localTime{};
    std::strftime(time, sizeof(time), "%F %T", ::localtime_r(&now, &localTime));
    std::fprintf(stderr, "%s %s: %.*s\n", time, names[static_cast<int>(level)],
                 static_cast<int>(text.size()), text.data());
}

void Info(std::string_view text) {
    Write(Level::Info, text);
}

void Warning(std::string_view text) {
    Write(Level::Warning, text);
}

void Error(std::string_view text) {
    Write(Level::Error, text);
}

void Exception(std::string_view context, const std::exception& exception) {
    Write(Level::Error, std::string(context) + ": " + exception.what());
}

void CurrentException(std::string_view context) {
    try {
        throw;
    } catch (const std::exception& exception) {
        Exception(context, exception);
    } catch (...) {
        Write(Level::Error, std::string(context) + ": unknown exception");
    }
}

void InstallCrashHandler() {
    // Debug builds usually have sanitizers, whose reports are more detailed.
#ifdef NDEBUG
    static constexpr int maxFrames = 64;
    static void* frames[maxFrames];
    // The first call to `backtrace` allocates memory, which isn't safe in a signal handler.
    ::backtrace(frames, maxFrames);
    for (const int crash : {SIGSEGV, SIGABRT, SIGBUS, SIGFPE, SIGILL}) {
        std::signal(crash, [](int signal) {
            ::backtrace_symbols_fd(frames, ::backtrace(frames, maxFrames), STDERR_FILENO);
            std::signal(signal, SIG_DFL);
            std::raise(signal);
        });
    }
#endif
}

Capture::Capture() {
    std::lock_guard guard(mutex);
    outerCapture = activeCapture;
    activeCapture = this;
}

Capture::~Capture() {
    std::lock_guard guard(mutex);
    activeCapture = outerCapture;
}

std::vector<Entry> Capture::Entries() const {
    std::lock_guard guard(mutex);
    return entries;
}

int Capture::Count(std::string_view text) const {
    std::lock_guard guard(mutex);
    return static_cast<int>(std::count_if(entries.begin(), entries.end(), [&](const Entry& entry) {
        return entry.text.find(text) != std::string::npos;
    }));
}

}  // namespace ruvo::Log
