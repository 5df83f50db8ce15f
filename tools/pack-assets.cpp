#include <iostream>

#include "host/device/Files.h"
#include "practice-server/FileServer.h"

/// Packs the game's downloads for a web server.
int main(int count, char** arguments) {
    if (count != 4) {
        std::cerr
            << "pack_assets BUNDLES TARGET ADDRESS\n"
               "  BUNDLES   the folder with a folder for each bundle: assets/bundles\n"
               "  TARGET    where the files go\n"
               "  ADDRESS   where the web server will offer them: https://example.org/game/\n";
        return 2;
    }
    try {
        std::string address = arguments[3];
        if (!address.ends_with('/')) address += '/';
        const std::filesystem::path target = arguments[2];
        for (const auto& [path, bytes] : ruvo::practice::PackAssets(arguments[1], address)) {
            ruvo::host::WriteFile(target / path, bytes);
        }
        return 0;
    } catch (const std::exception& problem) {
        std::cerr << "pack_assets: " << problem.what() << '\n';
        return 1;
    }
}
