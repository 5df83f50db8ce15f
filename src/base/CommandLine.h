#pragma once

#include <CLI/App.hpp>
#include <CLI/Config.hpp>
#include <CLI/Formatter.hpp>
#include <optional>
#include <string>

namespace ruvo {

/// Reads what a program is started with:
///
///     CommandLine line("battle_sim", "Plays a sample battle and tells how it went.");
///     line.add_option("--seed", seed, "plays with another seed")->type_name("N");
///     if (const auto end = line.Read(count, arguments)) return *end;
class CommandLine final : public CLI::App {
public:
    CommandLine(std::string program, std::string whatItDoes)
        : CLI::App(std::move(whatItDoes), std::move(program)) {}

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
};

}  // namespace ruvo
