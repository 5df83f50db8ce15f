#include "base/CommandLine.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Files.h"
#include "host/time/Clock.h"
#include "practice-server/FileServer.h"

/// Packs the game's downloads for a web server.
int main(int count, char** arguments) {
    std::filesystem::path bundles, target;
    std::string baseUrl;
    ruvo::CommandLine line("pack_assets", "Packs the game's downloads for a web server.");
    line.add_option("BUNDLES", bundles, "Folder with a subfolder for each bundle: assets/bundles")
        ->required();
    line.add_option("TARGET", target, "Output folder")->required();
    line.add_option("ADDRESS", baseUrl,
                    "URL of the files on the web server, for example\nhttps://example.org/game/")
        ->required();
    return line.Run(count, arguments, [&] {
        const ruvo::host::Application application;
        // The schedule of events depends on the date, so the clock has to run.
        ruvo::Service<ruvo::host::Clock>().FollowSystemClock();
        if (!baseUrl.ends_with('/')) baseUrl += '/';
        for (const auto& [path, bytes] : ruvo::practice::PackAssets(bundles, baseUrl)) {
            ruvo::host::WriteFile(target / path, bytes);
        }
    });
}
