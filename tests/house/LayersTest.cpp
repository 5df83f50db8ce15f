#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <regex>
#include <set>
#include <string>
#include <vector>

namespace {

using Names = std::vector<std::string>;

/// A layer's folders, and the folders that it may include in addition to itself and `base`.
struct Layer {
    Names folders;
    Names allowedFolders;
};

const Names anyFolder = {""};

/// Returns `names` with the `ui` layer and all layers below it appended.
Names WithLayersBelow(Names names) {
    for (const char* const name : {"ui", "*/model", "battle/rules", "wire", "definitions", "core",
                                   "host/objects", "host/time", "host/device", "host/render",
                                   "host/sculpt", "host/motion", "host/ui", "host"}) {
        names.emplace_back(name);
    }
    return names;
}

/// Files that may include a specific header from a higher layer.
const std::set<std::pair<std::string, std::string>> exemptions = {
    {"connection/NetworkBaseReceiver.cpp", "connection/answers/MessageHandlers.h"},
    {"battle/scene/MainGameScene.cpp", "app/MainApplication.h"},
    {"social/friends/FriendPages.cpp", "app/MainApplication.h"},
};

/// All layers. A file belongs to the first layer that contains it, so folders named `model` come
/// first.
const std::vector<Layer> layers = {
    {{"*/model"},
     {"*/model", "wire", "definitions", "core", "host/objects", "host/time", "host/device",
      "host"}},
    {{"battle/rules"},
     {"*/model", "wire", "definitions", "core", "host/objects", "host/time", "host"}},
    {{"practice-server"}, {"wire", "definitions", "core", "host/time", "host/device", "host"}},
    // All other layers, from top to bottom.
    {{"app"}, anyFolder},
    {{"connection/answers"},
     WithLayersBelow({"home", "dungeons", "economy", "alliance", "social", "tutorial", "battle",
                      "connection", "creatures"})},
    {{"home"},
     WithLayersBelow({"dungeons", "economy", "alliance", "social", "tutorial", "battle",
                      "connection", "creatures"})},
    {{"dungeons", "economy", "alliance", "social", "tutorial", "battle"},
     WithLayersBelow({"connection", "creatures"})},
    {{"connection"}, WithLayersBelow({})},
    {{"creatures"}, WithLayersBelow({})},
    {{"ui"}, WithLayersBelow({})},
    {{"wire"}, {"definitions", "core"}},
    {{"definitions"}, {"core", "host/objects", "host/time", "host/device", "host/render", "host"}},
    {{"core"}, {"host/objects", "host/time", "host/device", "host"}},
    {{"host"}, {}},
    {{"base"}, {}},
};

/// Whether a file is in a folder. If `excludesSubfolders` is true, files in subfolders don't count.
bool IsInFolder(const std::string& file, const std::string& folder,
                bool excludesSubfolders = false) {
    if (folder.empty()) return true;
    if (folder == "*/model") return file.find("/model/") != std::string::npos;
    if (!file.starts_with(folder + "/")) return false;
    return !excludesSubfolders || file.find('/', folder.size() + 1) == std::string::npos;
}

/// Whether a file isn't linked into the game.
bool IsUnused(const std::string& file) {
    return file.find("/waiting/") != std::string::npos;
}

const Layer* FindLayer(const std::string& file) {
    for (const Layer& layer : layers) {
        for (const std::string& folder : layer.folders) {
            if (IsInFolder(file, folder)) return &layer;
        }
    }
    return nullptr;
}

/// Whether a layer may include a file. Permission to include `host` or `connection` doesn't cover
/// their subfolders.
bool MayInclude(const Layer& layer, const std::string& included) {
    if (included.starts_with("base/") || FindLayer(included) == &layer) return true;
    return std::any_of(
        layer.allowedFolders.begin(), layer.allowedFolders.end(), [&](const auto& folder) {
            return IsInFolder(included, folder, folder == "host" || folder == "connection");
        });
}

std::vector<std::filesystem::path> FindSourceFiles(const Names& rootFolders = {"src",
                                                                               "practice-server"}) {
    std::vector<std::filesystem::path> files;
    for (const std::string& rootFolder : rootFolders) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(rootFolder)) {
            const auto extension = entry.path().extension();
            if (extension == ".h" || extension == ".cpp") files.push_back(entry.path());
        }
    }
    return files;
}

/// Returns a file's path as used in `#include`: relative to the project's root for the practice
/// server, otherwise relative to `src`.
std::string GetIncludePath(const std::filesystem::path& path) {
    return *path.begin() == "src" ? path.lexically_relative("src").string() : path.string();
}

TEST(House, FilesIncludeOnlyLowerLayers) {
    const std::regex include("^#include \"(.+)\"");
    int includeCount = 0;
    for (const std::filesystem::path& path : FindSourceFiles()) {
        const std::string file = GetIncludePath(path);
        const Layer* layer = FindLayer(file);
        ASSERT_TRUE(layer) << file << " doesn't belong to any layer";
        std::ifstream stream(path);
        std::smatch match;
        for (std::string line; std::getline(stream, line);) {
            if (!std::regex_search(line, match, include)) continue;
            ++includeCount;
            const std::string included = match[1];
            EXPECT_TRUE(std::filesystem::exists(
                (IsInFolder(included, "practice-server") ? "" : "src/") + included))
                << file << " includes " << included << ", which must be a path relative to src/";
            EXPECT_TRUE(MayInclude(*layer, included) || exemptions.contains({file, included}))
                << file << " may not include " << included;
            EXPECT_TRUE(IsUnused(file) || !IsUnused(included))
                << file << " must not include unused code: " << included;
        }
    }
    EXPECT_GT(includeCount, 0);
}

TEST(House, LayerRulesRejectForbiddenIncludes) {
    const auto isAllowed = [](const std::string& file, const std::string& included) {
        return MayInclude(*FindLayer(file), included);
    };
    EXPECT_TRUE(isAllowed("battle/rules/A.h", "creatures/model/Ruvo.h"));
    EXPECT_TRUE(isAllowed("home/A.h", "battle/hud/B.h"));
    EXPECT_FALSE(isAllowed("battle/hud/A.h", "home/B.h"));
    EXPECT_FALSE(isAllowed("ui/A.h", "creatures/B.h"));
    EXPECT_FALSE(isAllowed("home/A.h", "connection/answers/B.h"));
    EXPECT_TRUE(isAllowed("core/A.h", "host/Application.h"));
    EXPECT_TRUE(isAllowed("practice-server/A.h", "wire/Message.h"));
    EXPECT_FALSE(isAllowed("practice-server/A.h", "player/model/Player.h"));
    EXPECT_FALSE(isAllowed("core/A.h", "host/ui/Button.h"));
    EXPECT_FALSE(isAllowed("wire/A.h", "host/objects/Node.h"));
    EXPECT_FALSE(isAllowed("creatures/model/Ruvo.h", "creatures/List.h"));
    EXPECT_FALSE(isAllowed("battle/rules/A.h", "battle/hud/B.h"));
}

TEST(House, AllCodeIsFormatted) {
    if (std::system("command -v clang-format-19 >/dev/null") != 0) {
        GTEST_SKIP()
            << "clang-format-19 isn't installed, and other versions format some lines differently";
    }
    const Names allSourceFolders = {"src", "practice-server", "tests", "tools", "bench"};
    std::string command = "clang-format-19 --dry-run -Werror";
    for (const auto& path : FindSourceFiles(allSourceFolders))
        command += " '" + path.string() + "'";
    EXPECT_EQ(std::system(command.c_str()), 0)
        << "Run clang-format-19 -i on the files listed above";
}

}  // namespace
