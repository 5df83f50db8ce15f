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

/// Reads what a program is started with:
///
///     CommandLine line("battle_sim", "Plays a sample battle and tells how it went.");
///     line.add_option("--seed", seed, "plays with another seed")->type_name("N");
///     return line.Run(count, arguments, [&] { Play(seed); });
class CommandLine final : public CLI::App {
public:
    CommandLine(std::string program, std::string whatItDoes)
        : CLI::App(std::move(whatItDoes), std::move(program)) {}

    /// Checks how often something is to be done, or with how many.
    static CLI::Validator Count() { return CLI::Range(1, 1'000'000); }

    /// The program ends with this number when it was only asked for help (0), or when it cannot do
    /// what it was told (2). The reason is written already.
    std::optional<int> Read(int count, const char* const* arguments) {
        try {
            parse(count, arguments);
            return std::nullopt;
        } catch (const CLI::ParseError& problem) {
            return exit(problem) == 0 ? 0 : 2;
        }
    }

    /// Reads, and then does the program's work, which may answer a number to end with. The
    /// reason for a failure is written.
    template <std::invocable Work>
    int Run(int count, const char* const* arguments, Work work) {
        if (const auto end = Read(count, arguments)) return *end;
        try {
            if constexpr (std::same_as<std::invoke_result_t<Work>, int>) {
                return work();
            } else {
                work();
                return 0;
            }
        } catch (const std::exception& problem) {
            std::cerr << get_name() << ": " << problem.what() << '\n';
            return failure;
        }
    }

    /// What the program ends with when its work has failed.
    int failure = 1;
};

}  // namespace ruvo
