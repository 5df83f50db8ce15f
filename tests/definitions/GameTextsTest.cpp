#include <gmock/gmock.h>

#include <filesystem>
#include <regex>
#include <set>

#include "base/Json.h"
#include "base/Text.h"
#include "definitions/Languages.h"
#include "definitions/StaticTables.h"
#include "host/device/Files.h"
#include "tests/definitions/GameTables.h"

namespace ruvo {
namespace {

using testing::AnyOf;
using testing::Each;
using testing::Eq;
using testing::IsEmpty;
using testing::Not;

Json ReadJsonFile(const std::filesystem::path& path) {
    return ParseJson(host::ReadFile(path).value(), path.string());
}

/// Returns the texts in `assets/texts`, keyed by text key and language.
const Json& GameTexts() {
    static const Json texts = [] {
        Json allTexts;
        for (const auto& file : std::filesystem::directory_iterator("assets/texts")) {
            allTexts.update(ReadJsonFile(file));
        }
        return allTexts;
    }();
    return texts;
}

TEST(GameTexts, AreTranslatedToEveryLanguage) {
    for (const auto& [key, translations] : GameTexts().items()) {
        for (const Language& language : languages) {
            EXPECT_NE(translations.value(language.code, ""), "")
                << key << " has no text in " << language.code;
        }
    }
}

/// Returns the placeholders in a text, such as "{0}" and "$P$".
std::multiset<std::string> FindPlaceholders(const std::string& text) {
    static const std::regex placeholder("\\{[^}]*\\}|\\$[^$]*\\$");
    return {std::sregex_token_iterator(text.begin(), text.end(), placeholder), {}};
}

TEST(GameTexts, HaveSamePlaceholdersInEveryLanguage) {
    for (const auto& [key, translations] : GameTexts().items()) {
        for (const auto& [language, text] : translations.items()) {
            EXPECT_EQ(FindPlaceholders(text), FindPlaceholders(translations.value("en", "")))
                << key << " in " << language;
        }
    }
}

TEST(GameTexts, ExistForTableRows) {
    constexpr std::pair<const char*, const char*> textsForNumbers[] = {
        {"common/ruvo/", "ruvoDatas.id"},
        {"common/shopitem/", "shopData.id"},
        {"common/nature/", "ruvoDatas.nature"},
        {"common/bodysize/", "ruvoDatas.bodySize"},
        {"alliance/skill/description", "allianceSkillData.type"},
        {"skill/", "skillDatas.skillType"},
        {"dungeon/mission/", "dungeonChapterData.Levels.dungeonMissions.type"},
        {"dungeon/chapter/", "dungeonChapterData.ChapterID"},
        {"dungeon/level/type/", "dungeonChapterData.Levels.nameType"},
        {"mission/title/", "quests.catagroy"},
        {"mission/type/", "quests.type"},
        {"qte/qteresult/type/", "battleQTEResultData.type"}};
    for (const auto& [prefix, path] : textsForNumbers) {
        for (const auto& [place, number] : FindValues(path)) {
            const std::string key = prefix + number.dump();
            EXPECT_TRUE(GameTexts().contains(key)) << key << " is missing, as needed by " << place;
        }
    }
}

/// Whether a text has this key, or one that the code creates from it: "skill/{0}" and "error/code"
/// stand for keys such as "skill/1" and "error/code/1".
bool IsKnownKey(const std::string& key) {
    if (GameTexts().contains(key)) return true;
    const std::regex pattern(std::regex_replace(key, std::regex("\\{\\d\\}"), "\\w+") +
                             "(\\b|\\d).*");
    return std::ranges::any_of(GameTexts().items(), [&](const auto& text) {
        return std::regex_match(text.key(), pattern);
    });
}

TEST(GameTexts, ExistForKeysPassedToFunctions) {
    for (const char* function : {"getText", "SetTextKey", "ShowMessage", "ShowConfirmation"}) {
        for (const auto& [key, file] : FindArguments(function)) {
            EXPECT_TRUE(IsKnownKey(key)) << file << " uses the unknown key " << key;
        }
    }
}

/// Returns the first part of a key, such as "skill" in "skill/1".
std::string GetTopic(const std::string& key) {
    return key.substr(0, key.find('/'));
}

struct KeyOrPath {
    std::string text, file;
    /// Whether it is the value of a template's member "key", which is never a path.
    bool isKeyMember = false;
};

/// Returns all strings in source files and templates that look like a key, such as "skill/{0}".
/// Some of them are paths.
std::vector<KeyOrPath> FindKeysAndPaths() {
    const std::regex keyOrPath(R"re("([A-Za-z]\w*/[\w/{}-]*)")re");
    std::vector<KeyOrPath> references;
    for (const char* const folder :
         {"src", "practice-server", "assets/builtin", "assets/waiting"}) {
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
            const auto type = file.path().extension();
            if (type != ".h" && type != ".cpp" && type != ".json") continue;
            const std::string source = host::ReadFile(file.path()).value();
            for (std::sregex_iterator i(source.begin(), source.end(), keyOrPath), end; i != end;
                 ++i) {
                const bool isKeyMember = i->prefix().str().ends_with("\"key\": ");
                references.push_back({(*i)[1], file.path(), isKeyMember});
            }
        }
    }
    return references;
}

TEST(GameTexts, ExistForKeysInSourcesAndTemplates) {
    std::set<std::string> topics;
    for (const auto& [key, text] : GameTexts().items()) topics.insert(GetTopic(key));
    const std::vector<KeyOrPath> keysAndPaths = FindKeysAndPaths();
    ASSERT_THAT(keysAndPaths, Not(IsEmpty()));
    for (const auto& [key, file, isKeyMember] : keysAndPaths) {
        const bool isPath = !isKeyMember && !topics.contains(GetTopic(key));
        if (isPath) continue;
        EXPECT_TRUE(IsKnownKey(key)) << file << " uses the unknown key " << key;
    }
}

TEST(GameTexts, ExistForAlliancePopups) {
    for (const char* function : {"AlliancePopupText", "showRoleChange"}) {
        for (const auto& [popup, file] : FindArguments(function)) {
            for (const char* const part : {"/title", "/disc"}) {
                const std::string key = "alliance/" + popup + part;
                EXPECT_TRUE(GameTexts().contains(key)) << file << " uses the unknown key " << key;
            }
        }
    }
}

/// Returns the numbers in a text, after `amount` has replaced its placeholder.
std::vector<int32_t> FindNumbers(const std::string& text, int32_t amount) {
    static const std::regex number("[0-9]+");
    const std::string formatted = Format(text, amount);
    std::vector<int32_t> numbers;
    for (std::sregex_iterator i(formatted.begin(), formatted.end(), number), end; i != end; ++i) {
        numbers.push_back(std::stoi(i->str()));
    }
    return numbers;
}

/// Fails if the text states another number than the item's amount, in any language.
void ExpectStatesAmount(const std::string& key, int32_t item) {
    const int32_t amount = Tables().itemData[item].amount;
    for (const auto& [language, text] : GameTexts().at(key).items()) {
        // The amounts of shields are in hours, but their texts may use days.
        EXPECT_THAT(FindNumbers(text, amount), Each(AnyOf(Eq(amount), Eq(amount / 24.0))))
            << key << " in " << language << " doesn't match itemData[" << item << "]";
    }
}

TEST(GameTexts, StateCorrectAmountsOfShopItems) {
    for (const ShopData& offer : Tables().shopData) {
        if (offer.itemType != Def::ShopContentType::Item) continue;
        ExpectStatesAmount("common/shopitem/" + std::to_string(offer.id), offer.items.at(0).id);
    }
}

TEST(GameTexts, StateCorrectAmountsOfMissionRewards) {
    for (const QuestData& quest : Rows(Tables().quests)) {
        ExpectStatesAmount("quest/reward_desc/" + std::to_string(quest.id),
                           Tables().rewards[quest.rewardId.at(0)].items.id);
    }
}

/// Fails for each text in a template that should have a key. Only symbols and numbers need none.
void ExpectNoHardCodedText(const Json& json, const std::string& place) {
    static const std::regex word("[A-Za-z]{3}");
    for (const auto& [name, value] : json.items()) {
        if (value.is_structured()) ExpectNoHardCodedText(value, place + " " + name);
        if (name != "text" || !value.is_string()) continue;
        const auto& text = value.get_ref<const std::string&>();
        EXPECT_TRUE(text.starts_with('$') || GameTexts().contains(text) ||
                    !std::regex_search(text, word))
            << place << " has the text \"" << text << "\", but no key";
    }
}

/// Templates with texts that have no key. Most of them are samples, which the code replaces.
const std::set<std::string> templatesWithSampleTexts = {
    // Films and pieces
    "GamePrisonCarCutScene", "cell", "creatureName", "parent",
    // Cells
    "DungeonGridViewItem", "EggSlotCell", "GameAggressionRivalView", "GameMissionLayerGridViewItem",
    "PVPBattlePairGridViewItem", "RuvoSelectHUDTitleCell", "ShopItemGridViewItem",
    "ShopPackageGridViewItem", "SubDungeonGridViewItem", "TradeCharCell",
    // Popups
    "ChatDialog", "GameSettingHUD", "HatchBoostHUD", "PVPTeamSelectHUD", "RealtimeInviteHUD",
    "RuvoSelectHUD", "ShopBuyItemHUD", "SkillDetailHUD",
    // Screens
    "GameCharacterInfoLayer", "GameGetNewCharacterLayer", "GameMainMenu", "GameRerollEggLayer",
    "HomeDefaultLayer", "TeamSelectLayer", "TradeLayer"};

/// Whether players can see the template's texts.
bool HasFinalTexts(const std::filesystem::path& file) {
    const bool isForDevelopers = file.parent_path().filename() == "Developer";
    return file.extension() == ".json" && !isForDevelopers &&
           !templatesWithSampleTexts.contains(file.stem());
}

TEST(GameTexts, AreNotHardCodedInTemplates) {
    const std::filesystem::path templates = "assets/builtin";
    for (const char* const folder : {"Films", "Pieces", "Prefab", "UILayer"}) {
        for (const auto& file : std::filesystem::recursive_directory_iterator(templates / folder)) {
            if (!HasFinalTexts(file)) continue;
            ExpectNoHardCodedText(ReadJsonFile(file), file.path().filename());
        }
    }
}

}  // namespace
}  // namespace ruvo
