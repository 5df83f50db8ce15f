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

Process::Process(const std::function<void(int out)>& work) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) throw std::runtime_error("Can't create a pipe");
    pid = fork();
    if (pid == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        close(ends[0]);
        try {
            work(ends[1]);
        } catch (const std::exception& problem) {
            std::cerr << problem.what() << std::endl;
            _exit(1);
        }
        _exit(0);
    }
    close(ends[1]);
    outputFd = ends[0];
}

Process::~Process() {
    KillAndWait();
    close(outputFd);
}

void Process::Kill() const {
    if (pid > 0) kill(pid, SIGKILL);
}

int Process::Wait() {
    int status = 0;
    if (pid > 0) waitpid(pid, &status, 0);
    pid = 0;
    return status;
}

bool Process::KillAndWait() {
    Kill();
    const int status = Wait();
    return WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
}

bool Process::Finish() {
    return Wait() == 0;
}

std::string Process::Read() const {
    std::array<char, 4096> bytes{};
    const auto count = read(outputFd, bytes.data(), bytes.size());
    return std::string(bytes.data(), count > 0 ? static_cast<std::size_t>(count) : 0);
}

std::optional<std::string> Process::ReadLine() const {
    std::string line;
    for (char letter = 0; read(outputFd, &letter, 1) == 1;) {
        if (letter == '\n') return line;
        line += letter;
    }
    return line.empty() ? std::nullopt : std::optional(line);
}

}  // namespace ruvo
