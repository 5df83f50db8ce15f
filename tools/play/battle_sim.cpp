#include <chrono>
#include <cmath>
#include <iostream>
#include <optional>

#include "base/CommandLine.h"
#include "host/Application.h"
#include "tools/play/battle/BattleSample.h"

/// Plays a sample battle and tells how it went.
namespace ruvo {
namespace {

struct Options {
    std::string sample;
    bool trace = false;
    std::optional<int32_t> seed;
    int32_t repeat = 0;
};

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
    ruvo::Options options;
    ruvo::CommandLine line("battle_sim", "Plays a sample battle and tells how it went.");
    line.add_option("SAMPLE", options.sample, "the battle, such as tests/battle/raid.json")
        ->required();
    line.add_flag("--trace", options.trace, "writes what happens, one line of JSON for each round");
    line.add_option("--seed", options.seed, "plays with another seed")->type_name("N");
    line.add_option("--repeat", options.repeat, "plays the battle N times more and measures")
        ->type_name("N")
        ->check(CLI::NonNegativeNumber);
    line.footer("It answers 0 for a victory, 1 for any other end, and 2 for bad input.");
    line.failure = 2;
    return line.Run(count, arguments, [&] {
        const ruvo::host::Application application;
        return ruvo::Run(options);
    });
}
