#pragma once

#include <CLI/App.hpp>
#include <CLI/Config.hpp>
#include <CLI/Formatter.hpp>
#include <concepts>
#include <exception>
#include <iostream>
#include <optional>
#include <string>

namespace ruvo {

/// A command-line parser that also runs the program:
///
///     CommandLine line("battle_sim", "Plays a sample battle and prints the result.");
///     line.add_option("--seed", seed, "plays with another seed")->type_name("N");
///     return line.Run(count, arguments, [&] { Play(seed); });
class CommandLine final : public CLI::App {
public:
    CommandLine(std::string program, std::string summary)
        : CLI::App(std::move(summary), std::move(program)) {}

    /// Returns a validator that accepts integers from 1 to 1,000,000.
    static CLI::Validator Count() { return CLI::Range(1, 1'000'000).description(""); }

    /// Parses the arguments. Returns `std::nullopt` if the program should continue. Otherwise,
    /// returns the exit code: 0 after printing the help, 2 after printing an error.
    std::optional<int> ParseArguments(int count, const char* const* arguments) {
        try {
            parse(count, arguments);
            return std::nullopt;
        } catch (const CLI::ParseError& error) {
            return exit(error) == 0 ? 0 : 2;
        }
    }

    /// Parses the arguments, calls `work` and returns the exit code. If `work` returns an `int`,
    /// that is the exit code. If `work` throws, prints the error and returns `failureExitCode`.
    template <std::invocable Work>
    int Run(int count, const char* const* arguments, Work work) {
        if (const auto exitCode = ParseArguments(count, arguments)) return *exitCode;
        try {
            if constexpr (std::same_as<std::invoke_result_t<Work>, int>) {
                return work();
            } else {
                work();
                return 0;
            }
        } catch (const std::exception& error) {
            std::cerr << get_name() << ": " << error.what() << '\n';
            return failureExitCode;
        }
    }

    int failureExitCode = 1;
};

}  // namespace ruvo
