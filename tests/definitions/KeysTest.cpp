#include <gtest/gtest.h>

#include <filesystem>
#include <regex>
#include <set>

#include "base/Json.h"
#include "definitions/Languages.h"
#include "host/device/Files.h"

namespace ruvo {
namespace {

// Checks that all text keys used in code and templates exist.

using Keys = std::set<std::string, std::less<>>;

/// Returns all text keys, and checks that each has a text in every language.
Keys LoadKeys() {
    Keys keys;
    for (const auto& file : std::filesystem::directory_iterator("assets/texts")) {
        const std::string name = file.path().string();
        const Json texts = ParseJson(host::ReadFile(name).value(), name);
        for (const auto& [key, written] : texts.items()) {
            for (const auto& [code, font] : languages) {
                EXPECT_FALSE(written.value(code, "").empty())
                    << name << " has no text for " << key << " in " << code;
            }
            keys.insert(key);
        }
    }
    return keys;
}

/// Whether `name` is a known key, the prefix of one, such as "error/code/", or a pattern that
/// matches one, such as "common/ruvo/{0}".
bool IsKnownKey(const Keys& keys, const std::string& name) {
    if (keys.contains(name)) return true;
    const std::size_t placeholderStart = name.find('{');
    const std::string prefix = name.substr(0, placeholderStart);
    for (auto key = keys.lower_bound(prefix); key != keys.end() && key->starts_with(prefix);
         ++key) {
        if (placeholderStart != name.npos) {
            static const std::regex placeholder("\\{\\d\\}");
            if (std::regex_match(*key, std::regex(std::regex_replace(name, placeholder, "\\w+")))) {
                return true;
            }
            continue;
        }
        const char next = (*key)[prefix.size()];
        if (prefix.ends_with('/') || next == '/' || std::isdigit(next)) return true;
    }
    return false;
}

/// Returns the keys that a source file or template refers to. `topics` contains the first part of
/// each known key.
std::vector<std::string> FindReferencedKeys(const std::string& text, const Keys& topics) {
    std::vector<std::string> references;
    const auto visit = [&](const std::regex& pattern, const auto& onMatch) {
        for (std::sregex_iterator i(text.begin(), text.end(), pattern), end; i != end; ++i) {
            onMatch(*i);
        }
    };
    // The arguments of functions that expect keys.
    static const std::regex keyArgument(
        "(?:getText|SetTextKey|ShowMessage|ShowConfirmation)\\(\\s*\"([^\"]+)\"");
    visit(keyArgument, [&](const auto& match) { references.push_back(match[1]); });

    // All other strings that look like keys.
    static const std::regex keyLikeString("\"(([A-Za-z]\\w*)/[\\w/{}-]*)\"");
    visit(keyLikeString, [&](const auto& match) {
        if (topics.contains(match[2].str())) references.push_back(match[1]);
    });

    // Alliance popups have a title and a text.
    static const std::regex allianceArgument(
        "(?:AlliancePopupText|showRoleChange)\\(\\s*\"([^\"]+)\"");
    visit(allianceArgument, [&](const auto& match) {
        for (const char* const part : {"/title", "/disc"}) {
            references.push_back("alliance/" + match[1].str() + part);
        }
    });
    return references;
}

/// Returns the paths of all source files and templates.
std::vector<std::filesystem::path> FindSourcesAndTemplates() {
    std::vector<std::filesystem::path> paths;
    for (const char* const top : {"src", "practice-server", "assets/builtin", "assets/waiting"}) {
        for (const auto& file : std::filesystem::recursive_directory_iterator(top)) {
            const auto type = file.path().extension();
            if (type == ".h" || type == ".cpp" || type == ".json") paths.push_back(file.path());
        }
    }
    return paths;
}

TEST(Keys, EveryReferencedKeyHasText) {
    const Keys keys = LoadKeys();
    Keys topics;
    for (const std::string& key : keys) topics.insert(key.substr(0, key.find('/')));

    std::size_t referenceCount = 0;
    for (const std::filesystem::path& path : FindSourcesAndTemplates()) {
        const std::string text = host::ReadFile(path).value();
        for (const std::string& key : FindReferencedKeys(text, topics)) {
            EXPECT_TRUE(IsKnownKey(keys, key)) << path << " uses the unknown key " << key;
            ++referenceCount;
        }
    }
    EXPECT_GT(referenceCount, keys.size() / 2) << "the patterns for references don't match anymore";
}

}  // namespace
}  // namespace ruvo
