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

TEST(Keys, EveryReferencedKeyHasText) {
    const Keys keys = LoadKeys();
    Keys topics;
    for (const std::string& key : keys) topics.insert(key.substr(0, key.find('/')));

    // These match the arguments of functions that expect keys, and all other strings that look like
    // keys.
    const std::regex keyArgument("(?:getText|SetLangKey)\\(\\s*\"([^\"]+)\"");
    const std::regex keyLikeString("\"(([A-Za-z]\\w*)/[\\w/{}-]*)\"");
    const std::regex allianceArgument("(?:AlliancePopupText|showRole)\\(\\s*\"([^\"]+)\"");
    std::size_t referenceCount = 0;
    for (const char* const top : {"src", "practice-server", "assets/builtin", "assets/waiting"}) {
        for (const auto& file : std::filesystem::recursive_directory_iterator(top)) {
            const auto type = file.path().extension();
            if (type != ".h" && type != ".cpp" && type != ".json") continue;
            const std::string text = host::ReadFile(file.path()).value();
            const auto visit = [&](const std::regex& pattern, const auto& check) {
                for (std::sregex_iterator i(text.begin(), text.end(), pattern), end; i != end;
                     ++i) {
                    check(*i);
                }
            };
            const auto expectKnownKey = [&](const std::string& name) {
                ++referenceCount;
                EXPECT_TRUE(IsKnownKey(keys, name))
                    << file.path() << " uses the unknown key " << name;
            };
            visit(keyArgument, [&](const auto& match) { expectKnownKey(match[1]); });
            visit(keyLikeString, [&](const auto& match) {
                if (topics.contains(match[2].str())) expectKnownKey(match[1]);
            });
            visit(allianceArgument, [&](const auto& match) {
                for (const char* const part : {"/title", "/disc"}) {
                    expectKnownKey("alliance/" + match[1].str() + part);
                }
            });
        }
    }
    EXPECT_GT(referenceCount, keys.size() / 2);
}

}  // namespace
}  // namespace ruvo
