#include <chrono>
#include <cmath>
#include <iostream>
#include <optional>

#include "base/CommandLine.h"
#include "host/Application.h"
#include "tools/play/battle/BattleSample.h"

/// Simulates a sample battle and prints the result.
namespace ruvo {
namespace {

struct Options {
    std::string sample;
    bool printsTrace = false;
    std::optional<int32_t> seed;
    int32_t repeatCount = 0;
};

int Run(const Options& options) {
    BattleSample sample = LoadBattleSample(options.sample);
    if (options.seed) sample.setup.seed = *options.seed;

    std::string trace;
    const BattleOutcome outcome = PlayBattle(sample, options.printsTrace ? &trace : nullptr);
    if (options.printsTrace) {
        std::cout << trace;
    } else {
        const char* const resultTexts[] = {"is not decided", "is lost", "is won", "ends in a draw"};
        std::cout << "The battle " << resultTexts[static_cast<std::size_t>(outcome.result)]
                  << " after " << outcome.completedRounds << " rounds and "
                  << outcome.randomNumberCount << " random numbers.\n";
    }
    if (options.repeatCount > 0) {
        const auto start = std::chrono::steady_clock::now();
        for (int32_t i = 0; i < options.repeatCount; ++i) PlayBattle(sample);
        const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
        // Keeps the speed out of the trace, which is written to the standard output.
        std::ostream& out = options.printsTrace ? std::cerr : std::cout;
        out << std::llround(options.repeatCount / time.count()) << " battles a second\n";
    }
    return outcome.result == Battle::ResultState::Victory ? 0 : 1;
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    ruvo::Options options;
    ruvo::CommandLine line(
        "battle_sim",
        "Simulates a battle between two computer-controlled teams, and prints the result.");
    line.add_option("SAMPLE", options.sample,
                    "File with the battle, for example tests/battle/raid.json")
        ->required();
    line.add_flag("--trace", options.printsTrace,
                  "Print each round as a line of JSON instead of the result");
    line.add_option("--seed", options.seed, "Use another seed than the one in the file")
        ->type_name("N");
    line.add_option("--repeat", options.repeatCount,
                    "Simulate the battle N more times and print the speed")
        ->type_name("N")
        ->check(CLI::NonNegativeNumber.description(""));
    line.footer("Exit status: 0 for a victory, 1 for any other result, 2 for errors.");
    line.failureExitCode = 2;
    return line.Run(count, arguments, [&] {
        const ruvo::host::Application application;
        return ruvo::Run(options);
    });
}
