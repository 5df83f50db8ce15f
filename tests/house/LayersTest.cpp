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

/// What stands in a layer, and what it may include besides itself and `base`.
struct Layer {
    Names folders;
    Names mayInclude;
};

const Names everything = {""};

/// For the layers that players see: these, the interface, and all below.
Names Below(Names names) {
    for (const char* const name : {"ui", "*/model", "battle/rules", "wire", "definitions", "core",
                                   "host/objects", "host/time", "host/device", "host/render",
                                   "host/sculpt", "host/motion", "host/ui", "host"}) {
        names.emplace_back(name);
    }
    return names;
}

/// The few doors through which a lower layer reaches a higher one.
const std::set<std::pair<std::string, std::string>> doors = {
    {"connection/NetworkBaseReceiver.cpp", "connection/answers/Answers.h"},
    {"battle/scene/MainGameScene.cpp", "app/MainApplication.h"},
    {"social/friends/FriendPages.cpp", "app/MainApplication.h"},
};

/// The first layer that holds a file is its layer; folders named `model` come first.
const std::vector<Layer> layers = {
    {{"*/model"},
     {"*/model", "wire", "definitions", "core", "host/objects", "host/time", "host/device",
      "host"}},
    {{"battle/rules"},
     {"*/model", "wire", "definitions", "core", "host/objects", "host/time", "host"}},
    {{"practice-server"}, {"wire", "definitions", "core", "host/time", "host/device", "host"}},
    // What players see, from the top.
    {{"app"}, everything},
    {{"connection/answers"},
     Below({"home", "dungeons", "economy", "alliance", "social", "tutorial", "battle", "connection",
            "creatures"})},
    {{"home"},
     Below({"dungeons", "economy", "alliance", "social", "tutorial", "battle", "connection",
            "creatures"})},
    {{"dungeons", "economy", "alliance", "social", "tutorial", "battle"},
     Below({"connection", "creatures"})},
    {{"connection"}, Below({})},
    {{"creatures"}, Below({})},
    {{"ui"}, Below({})},
    {{"wire"}, {"definitions", "core"}},
    {{"definitions"}, {"core", "host/objects", "host/time", "host/device", "host/render", "host"}},
    {{"core"}, {"host/objects", "host/time", "host/device", "host"}},
    {{"host"}, {}},
    {{"base"}, {}},
};

/// Whether a file lies in a folder. "host" as an included layer means the files right in it.
bool LiesIn(const std::string& file, const std::string& folder, bool directly = false) {
    if (folder.empty()) return true;
    if (folder == "*/model") return file.find("/model/") != std::string::npos;
    if (!file.starts_with(folder + "/")) return false;
    return !directly || file.find('/', folder.size() + 1) == std::string::npos;
}

/// Whether a file is left out of the game.
bool Waits(const std::string& file) {
    return file.find("/waiting/") != std::string::npos;
}

const Layer* LayerOf(const std::string& file) {
    for (const Layer& layer : layers) {
        for (const std::string& folder : layer.folders) {
            if (LiesIn(file, folder)) return &layer;
        }
    }
    return nullptr;
}

bool MayInclude(const Layer& layer, const std::string& included) {
    if (included.starts_with("base/") || LayerOf(included) == &layer) return true;
    return std::any_of(layer.mayInclude.begin(), layer.mayInclude.end(), [&](const auto& folder) {
        return LiesIn(included, folder, folder == "host");
    });
}

std::vector<std::filesystem::path> SourceFiles(const Names& tops = {"src", "practice-server"}) {
    std::vector<std::filesystem::path> files;
    for (const std::string& top : tops) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(top)) {
            const auto extension = entry.path().extension();
            if (extension == ".h" || extension == ".cpp") files.push_back(entry.path());
        }
    }
    return files;
}

/// The practice server's files are named from the project's top, all others from src.
std::string NameInIncludes(const std::filesystem::path& path) {
    return *path.begin() == "src" ? path.lexically_relative("src").string() : path.string();
}

TEST(House, EveryFileIncludesOnlyWhatStandsBelowIt) {
    const std::regex include("^#include \"(.+)\"");
    int lines = 0;
    for (const std::filesystem::path& path : SourceFiles()) {
        const std::string file = NameInIncludes(path);
        const Layer* layer = LayerOf(file);
        ASSERT_TRUE(layer) << file << " stands in no layer";
        std::ifstream stream(path);
        std::smatch match;
        for (std::string line; std::getline(stream, line);) {
            if (!std::regex_search(line, match, include)) continue;
            ++lines;
            const std::string included = match[1];
            EXPECT_TRUE(std::filesystem::exists(
                (LiesIn(included, "practice-server") ? "" : "src/") + included))
                << file << " includes " << included << ", which is not written from src/";
            EXPECT_TRUE(MayInclude(*layer, included) || doors.contains({file, included}))
                << file << " may not include " << included;
            EXPECT_TRUE(Waits(file) || !Waits(included))
                << "What waits in " << included << " is reached by " << file;
        }
    }
    EXPECT_GT(lines, 0);
}

TEST(House, TheLayersKeepApart) {
    const auto may = [](const std::string& file, const std::string& included) {
        return MayInclude(*LayerOf(file), included);
    };
    EXPECT_TRUE(may("battle/rules/A.h", "creatures/model/Ruvo.h"));
    EXPECT_TRUE(may("home/A.h", "battle/hud/B.h"));
    EXPECT_FALSE(may("battle/hud/A.h", "home/B.h"));
    EXPECT_FALSE(may("ui/A.h", "creatures/B.h"));
    EXPECT_TRUE(may("core/A.h", "host/Application.h"));
    EXPECT_TRUE(may("practice-server/A.h", "wire/Message.h"));
    EXPECT_FALSE(may("practice-server/A.h", "player/model/Player.h"));
    EXPECT_FALSE(may("core/A.h", "host/ui/Button.h"));
    EXPECT_FALSE(may("wire/A.h", "host/objects/Node.h"));
    EXPECT_FALSE(may("creatures/model/Ruvo.h", "creatures/List.h"));
    EXPECT_FALSE(may("battle/rules/A.h", "battle/hud/B.h"));
}

TEST(House, AllCodeHasTheSameLayout) {
    if (std::system("command -v clang-format-19 >/dev/null") != 0) {
        GTEST_SKIP() << "Other versions than clang-format-19 lay out some lines differently";
    }
    const Names everywhere = {"src", "practice-server", "tests", "tools", "bench"};
    std::string command = "clang-format-19 --dry-run -Werror";
    for (const auto& path : SourceFiles(everywhere)) command += " '" + path.string() + "'";
    EXPECT_EQ(std::system(command.c_str()), 0)
        << "clang-format-19 -i mends the files that it names above";
}

}  // namespace
