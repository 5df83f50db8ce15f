#include "base/CommandLine.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Files.h"
#include "host/time/Clock.h"
#include "practice-server/FileServer.h"

/// Packs the game's downloads for a web server.
int main(int count, char** arguments) {
    std::filesystem::path bundles, target;
    std::string address;
    ruvo::CommandLine line("pack_assets", "Packs the game's downloads for a web server.");
    line.add_option("BUNDLES", bundles, "the folder with a folder for each bundle: assets/bundles")
        ->required();
    line.add_option("TARGET", target, "where the files go")->required();
    line.add_option("ADDRESS", address,
                    "where the web server will offer them: https://example.org/game/")
        ->required();
    return line.Run(count, arguments, [&] {
        const ruvo::host::Application application;
        // The events take their turns from today on.
        ruvo::Service<ruvo::host::Clock>().RunByItself();
        if (!address.ends_with('/')) address += '/';
        for (const auto& [path, bytes] : ruvo::practice::PackAssets(bundles, address)) {
            ruvo::host::WriteFile(target / path, bytes);
        }
    });
}
