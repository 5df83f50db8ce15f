#include <charconv>
#include <chrono>
#include <cmath>
#include <iostream>
#include <optional>
#include <span>
#include <string_view>

#include "host/Application.h"
#include "tools/play/battle/BattleSample.h"

/// Plays a sample battle and tells how it went.
namespace ruvo {
namespace {

constexpr std::string_view usage =
    "battle_sim SAMPLE.json [--trace] [--seed N] [--repeat N]\n"
    "  --trace     writes what happens, one line of JSON for each round\n"
    "  --seed N    plays with another seed\n"
    "  --repeat N  plays the battle N times more and measures\n"
    "It answers 0 for a victory, 1 for any other end, and 2 for bad input.\n";

struct Options {
    std::string_view sample;
    bool help = false;
    bool trace = false;
    std::optional<int32_t> seed;
    int32_t repeat = 0;
};

int32_t ReadNumber(std::string_view name, std::string_view text) {
    int32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) {
        throw std::invalid_argument(std::string(name) + " needs a whole number.");
    }
    return number;
}

Options ReadOptions(std::span<char* const> arguments) {
    Options options;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string_view argument = arguments[i];
        const auto number = [&] {
            return ReadNumber(argument, ++i < arguments.size() ? arguments[i] : "");
        };
        if (argument == "--help") {
            options.help = true;
        } else if (argument == "--trace") {
            options.trace = true;
        } else if (argument == "--seed") {
            options.seed = number();
        } else if (argument == "--repeat") {
            options.repeat = number();
        } else if (argument.starts_with("-") || !options.sample.empty()) {
            throw std::invalid_argument("Unknown argument " + std::string(argument) + ".");
        } else {
            options.sample = argument;
        }
    }
    if (options.sample.empty() && !options.help) {
        throw std::invalid_argument("Which sample? See battle_sim --help.");
    }
    if (options.repeat < 0) throw std::invalid_argument("--repeat needs a number from 0 on.");
    return options;
}

int Run(const Options& options) {
    BattleSample sample = LoadBattleSample(options.sample);
    if (options.seed) sample.setup.seed = *options.seed;

    std::string trace;
    const BattleOutcome outcome = PlayBattle(sample, options.trace ? &trace : nullptr);
    if (options.trace) {
        std::cout << trace;
    } else {
        const char* const ends[] = {"is not decided", "is lost", "is won", "ends in a draw"};
        std::cout << "The battle " << ends[static_cast<std::size_t>(outcome.result)] << " after "
                  << outcome.rounds << " rounds and " << outcome.draws << " random numbers.\n";
    }
    if (options.repeat > 0) {
        const auto start = std::chrono::steady_clock::now();
        for (int32_t i = 0; i < options.repeat; ++i) PlayBattle(sample);
        const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
        // A trace stays alone.
        std::ostream& out = options.trace ? std::cerr : std::cout;
        out << std::llround(options.repeat / time.count()) << " battles a second\n";
    }
    return outcome.result == Battle::ResultState::Victory ? 0 : 1;
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    try {
        const auto options = ruvo::ReadOptions({arguments + 1, arguments + count});
        if (options.help) {
            std::cout << ruvo::usage;
            return 0;
        }
        const ruvo::host::Application application;
        return ruvo::Run(options);
    } catch (const std::exception& problem) {
        std::cerr << "battle_sim: " << problem.what() << '\n';
        return 2;
    }
}
