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
Keys WrittenKeys() {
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
bool IsWritten(const Keys& keys, const std::string& name) {
    if (keys.contains(name)) return true;
    const std::size_t place = name.find('{');
    const std::string stem = name.substr(0, place);
    for (auto key = keys.lower_bound(stem); key != keys.end() && key->starts_with(stem); ++key) {
        if (place != name.npos) {
            static const std::regex places("\\{\\d\\}");
            if (std::regex_match(*key, std::regex(std::regex_replace(name, places, "\\w+")))) {
                return true;
            }
            continue;
        }
        const char next = (*key)[stem.size()];
        if (stem.ends_with('/') || next == '/' || std::isdigit(next)) return true;
    }
    return false;
}

TEST(Keys, EveryReferencedKeyHasText) {
    const Keys keys = WrittenKeys();
    Keys themes;
    for (const std::string& key : keys) themes.insert(key.substr(0, key.find('/')));

    // These match the arguments of functions that expect keys, and all other strings that look like
    // keys.
    const std::regex shown("(?:getText|SetLangKey)\\(\\s*\"([^\"]+)\"");
    const std::regex named("\"(([A-Za-z]\\w*)/[\\w/{}-]*)\"");
    const std::regex ofAlliance("(?:AlliancePopupText|showRole)\\(\\s*\"([^\"]+)\"");
    std::size_t found = 0;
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
            const auto expect = [&](const std::string& name) {
                ++found;
                EXPECT_TRUE(IsWritten(keys, name))
                    << file.path() << " uses the unknown key " << name;
            };
            visit(shown, [&](const auto& match) { expect(match[1]); });
            visit(named, [&](const auto& match) {
                if (themes.contains(match[2].str())) expect(match[1]);
            });
            visit(ofAlliance, [&](const auto& match) {
                for (const char* const part : {"/title", "/disc"}) {
                    expect("alliance/" + match[1].str() + part);
                }
            });
        }
    }
    EXPECT_GT(found, keys.size() / 2);
}

}  // namespace
}  // namespace ruvo
