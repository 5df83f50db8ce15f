#include "tools/play/Process.h"

#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <iostream>
#include <stdexcept>

namespace ruvo {

Process::Process(const std::function<void(int out)>& function) {
    int pipeFds[2];
    if (pipe2(pipeFds, O_CLOEXEC) != 0) throw std::runtime_error("Can't create a pipe");
    pid = fork();
    if (pid == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        close(pipeFds[0]);
        try {
            function(pipeFds[1]);
        } catch (const std::exception& exception) {
            std::cerr << exception.what() << std::endl;
            _exit(1);
        }
        _exit(0);
    }
    close(pipeFds[1]);
    outputFd = pipeFds[0];
}

Process::~Process() {
    KillAndWait();
    close(outputFd);
}

void Process::Kill() const {
    if (pid > 0) kill(pid, SIGKILL);
}

int Process::WaitForExit() {
    int status = 0;
    if (pid > 0) waitpid(pid, &status, 0);
    pid = 0;
    return status;
}

bool Process::KillAndWait() {
    Kill();
    const int status = WaitForExit();
    return WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
}

bool Process::Finish() {
    return WaitForExit() == 0;
}

std::string Process::Read() const {
    std::array<char, 4096> bytes{};
    const auto count = read(outputFd, bytes.data(), bytes.size());
    return std::string(bytes.data(), count > 0 ? static_cast<std::size_t>(count) : 0);
}

std::optional<std::string> Process::ReadLine() const {
    std::string line;
    for (char character = 0; read(outputFd, &character, 1) == 1;) {
        if (character == '\n') return line;
        line += character;
    }
    return line.empty() ? std::nullopt : std::optional(line);
}

}  // namespace ruvo
