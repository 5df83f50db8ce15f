#pragma once

#include <sys/types.h>

#include <functional>
#include <optional>
#include <string>

namespace ruvo {

/// A part of the program that can be killed by itself, and what it writes. It ends with this
/// object, and never outlives those who watch it.
class Process {
public:
    explicit Process(const std::function<void(int out)>& work);
    ~Process();
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;

    void Kill() const;
    /// Kills it, and waits until it is gone. What it has written can still be read. False when it
    /// had ended before, such as by a crash.
    bool End();
    /// Waits until it ends by itself. False when it has crashed or its work has failed.
    bool Finish();

    /// Some bytes, none after the end.
    std::string Read() const;
    /// The next line; none after the end.
    std::optional<std::string> Line() const;

private:
    /// How it has ended, as the system tells it.
    int Wait();

    pid_t process;
    int out;
};

}  // namespace ruvo
