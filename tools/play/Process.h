#pragma once

#include <sys/types.h>

#include <functional>
#include <optional>
#include <string>

namespace ruvo {

/// Runs a function in a child process. The parent can read the child's output. The child is killed
/// when this object is destroyed or the parent process ends.
class Process {
public:
    explicit Process(const std::function<void(int out)>& work);
    ~Process();
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;

    void Kill() const;
    /// Kills the process and waits for its end. Its output can still be read. Returns false if it
    /// had already ended, for example by crashing.
    bool KillAndWait();
    /// Waits until the process ends on its own. Returns false if it has crashed or its function has
    /// thrown an exception.
    bool Finish();

    /// Waits for output and returns it. Returns an empty string once the output has ended.
    std::string Read() const;
    /// Returns the next line, or `std::nullopt` after the last one.
    std::optional<std::string> ReadLine() const;

private:
    /// Waits for the process to end, and returns its status as reported by `waitpid`.
    int Wait();

    pid_t pid;
    int outputFd;
};

}  // namespace ruvo
