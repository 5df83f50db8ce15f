#pragma once

#include <sys/types.h>

#include <functional>
#include <optional>
#include <string>

namespace ruvo {

/// A child process that runs a function. The parent can read the child's output. The child is
/// killed when this object is destroyed or the thread that created it exits.
class Process {
public:
    explicit Process(const std::function<void(int out)>& function);
    ~Process();
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;

    void Kill() const;
    /// Kills the process and waits for it to exit. Its output can still be read. Returns false if
    /// it had already exited, for example by crashing.
    bool KillAndWait();
    /// Waits for the process to exit on its own. Returns false if it has crashed or its function
    /// has thrown an exception.
    bool Finish();

    /// Blocks until output is available, and returns it. Returns an empty string at the end of the
    /// output.
    std::string Read() const;
    /// Reads a line of output. Returns `std::nullopt` after the last one.
    std::optional<std::string> ReadLine() const;

private:
    /// Waits for the process to exit, and returns its status as reported by `waitpid`.
    int WaitForExit();

    pid_t pid;
    int outputFd;
};

}  // namespace ruvo
