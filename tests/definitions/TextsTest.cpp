#include <gtest/gtest.h>

#include <cstdlib>

#include "base/Json.h"
#include "core/DateTimeHelper.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Icons.h"
#include "definitions/LangaugePack.h"
#include "definitions/LanguageMgr.h"
#include "definitions/Names.h"
#include "definitions/ServerTime.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/TimeTexts.h"
#include "definitions/UIExtraData.h"
#include "definitions/rows/Skills.h"
#include "host/Application.h"
#include "host/device/Preferences.h"
#include "host/time/Clock.h"

namespace ruvo {
namespace {

using enum LanguageMgr::LanguageType;

class Texts : public testing::Test {
protected:
    using TextsByKey = std::vector<std::pair<std::string, std::string>>;

    Texts() {
        AddTexts("en", {{"common/time/day", "d"},
                        {"common/time/hour", "h"},
                        {"common/time/minute", "m"},
                        {"common/time/second", "s"},
                        {"common/lessThan", "<"},
                        {"common/lastlogin/unit", " ago"},
                        {"common/lastlogin/now", "now"},
                        {"hatch/timeup", "ready"},
                        {"common/atk", "attack"}});
        AddTexts("tc", {{"common/time/hour", "時"}});
    }

    static LangaugePack CreatePack(const char* language, const TextsByKey& texts) {
        Json pack;
        Json& entry = pack["langData"][0];
        entry["languageCode"] = language;
        for (const auto& [key, value] : texts) {
            entry["languageKeyValuePairs"].push_back({{"key", key}, {"value", value}});
        }
        return LangaugePack(pack, "test");
    }
    static void AddTexts(const char* language, const TextsByKey& texts) {
        Service<LangaugePack>().AddLanguageData(CreatePack(language, texts));
    }
    static void AddSprites(std::initializer_list<const char*> names) {
        for (const char* name : names) {
            Service<CCSpriteController>().addSprite(std::make_shared<host::Sprite>(
                name, std::make_shared<host::Texture>(host::Bitmap(1, 1))));
        }
    }
    static std::string Name(const host::SpritePtr& sprite) {
        return sprite ? sprite->Name() : "none";
    }

    host::Application application;
};

TEST_F(Texts, PacksDoNotOverrideExistingTexts) {
    AddTexts("en", {{"title", "first"}});
    EXPECT_EQ(LanguageMgr::getText("title"), "first");
    AddTexts("en", {{"title", "second"}, {"new", "fresh"}});
    EXPECT_EQ(LanguageMgr::getText("title"), "first");
    EXPECT_EQ(LanguageMgr::getText("new"), "fresh");
    EXPECT_EQ(LanguageMgr::getText("absent"), "absent") << "a missing text is replaced by its key";
}

TEST_F(Texts, LastTextOfPackCounts) {
    AddTexts("en", {{"title", "old"}, {"title", "one<br>two"}});
    EXPECT_EQ(LanguageMgr::getText("title"), "one\ntwo") << "<br> is a line break";
}

TEST_F(Texts, DownloadsReplaceOnlyPreviousDownloads) {
    AddTexts("en", {{"title", "original"}});
    for (const char* month : {"May", "June"}) {
        Service<LangaugePack>().SetDownloadedTexts(
            CreatePack("en", {{"title", month}, {"event", month}}));
    }
    EXPECT_EQ(LanguageMgr::getText("event"), "June");
    EXPECT_EQ(LanguageMgr::getText("title"), "original");
}

TEST_F(Texts, LanguageChangeIsSavedAndReported) {
    auto& languageMgr = Service<LanguageMgr>();
    LanguageMgr::LanguageType reportedLanguage = LANG_EN;
    const auto subscription =
        languageMgr.OnLanguageChanged.Subscribe([&](auto type) { reportedLanguage = type; });
    languageMgr.setLanguage(LANG_TC);
    EXPECT_EQ(reportedLanguage, LANG_TC);
    EXPECT_EQ(Service<host::Preferences>().GetInt("language"), 1)
        << "stored numbers mustn't change";
}

TEST_F(Texts, TimeUnitsFollowLanguage) {
    auto& languageMgr = Service<LanguageMgr>();
    languageMgr.setLanguage(LANG_TC);
    EXPECT_EQ(languageMgr.hr, "時");
    languageMgr.setLanguage(LANG_JP);
    EXPECT_EQ(languageMgr.hr, "common/time/hour") << "there is no Japanese text";
}

TEST_F(Texts, EnglishFollowsLastLanguage) {
    auto& languageMgr = Service<LanguageMgr>();
    languageMgr.setLanguage(LANG_JP);
    EXPECT_EQ(languageMgr.GetNextLang(), LANG_EN);
}

struct InitialLanguage : testing::Test {
    ~InitialLanguage() override { setenv("LC_ALL", previousLocale.c_str(), 1); }

    /// Returns the code of the language in which the game starts. By default, none is stored.
    static std::string_view Choose(const char* locale, int32_t storedLanguage = -1) {
        const host::Application application;
        setenv("LC_ALL", locale, 1);
        Service<host::Preferences>().SetInt("language", storedLanguage);
        return LanguageMgr::getSuffix();
    }

    const std::string previousLocale = std::getenv("LC_ALL") ? std::getenv("LC_ALL") : "";
};

TEST_F(InitialLanguage, DependsOnLocale) {
    EXPECT_EQ(Choose("vi_VN"), "vi");
    EXPECT_EQ(Choose("zh_CN.UTF-8"), "tc");
    EXPECT_EQ(Choose("zh"), "en") << "the country is missing";
    EXPECT_EQ(Choose("ja_JP.UTF-8"), "en") << "players have to choose Japanese themselves";
}

TEST_F(InitialLanguage, IsStoredOneIfValid) {
    constexpr int32_t simplifiedChinese = 2;
    constexpr int32_t invalid = 7;
    EXPECT_EQ(Choose("vi_VN", simplifiedChinese), "sc");
    EXPECT_EQ(Choose("zh_TW", invalid), "tc");
}

TEST_F(Texts, NumbersHaveThousandsSeparators) {
    EXPECT_EQ(LanguageMgr::GetNumberString(1234567), "1,234,567");
}

TEST_F(Texts, DurationsHaveTwoUnits) {
    constexpr int unitSize = 20;
    // The other arguments are hours, minutes and seconds.
    EXPECT_EQ(LanguageMgr::GetTimeFormat(5.75, 7, 30, unitSize),
              "5<size=20>h</size>07<size=20>m</size>");
    EXPECT_EQ(LanguageMgr::GetTimeFormat(0.9, 7, 3, unitSize),
              "7<size=20>m</size>03<size=20>s</size>");
    EXPECT_EQ(LanguageMgr::GetTimeFormat(0, 0, 0, 26), "0<size=26>s</size>")
        << "less than a minute has only one unit";
}

class ServerTimeTexts : public Texts {
protected:
    ServerTimeTexts() {
        Service<ServerTime>().UpdateServerTime(now);
        // The device's clock is wrong.
        Service<host::Clock>().SetUtcNow(DateTimeHelper::FromUnixTime(now - 12345));
    }
    static constexpr int64_t now = 1'800'000'000, minute = 60, hour = 3600, day = 86400;
};

TEST_F(ServerTimeTexts, RemainingTimeIsRoundedDown) {
    EXPECT_EQ(Def::GetTimeRemain(now + 2 * day + hour), "2d");
    EXPECT_EQ(Def::GetTimeRemain(now + 2 * hour), "2h");
    EXPECT_EQ(Def::GetTimeRemain(now + minute - 1), "<1m");
    EXPECT_EQ(Def::GetTimeRemain(INT64_MIN), "<1m");
}

TEST_F(ServerTimeTexts, RemainingTimeCanHaveSeveralUnits) {
    const int64_t endTime = now + 2 * day + 5 * hour + 7 * minute;
    EXPECT_EQ(Def::GetTimeRemainLongFormat(endTime, 1), "2d");
    EXPECT_EQ(Def::GetTimeRemainLongFormat(endTime, 2), "2d5h");
    EXPECT_EQ(Def::GetTimeRemainLongFormat(endTime, 3), "2d5h7m");
    EXPECT_EQ(Def::GetTimeRemainLongFormat(now + 30, 0), "<1m");
}

TEST_F(ServerTimeTexts, LastLoginIsRoundedDown) {
    EXPECT_EQ(Def::GetLastLoginString(now), "now");
    EXPECT_EQ(Def::GetLastLoginString(now, "common/atk"), "attack") << "another text for \"now\"";
    EXPECT_EQ(Def::GetLastLoginString(now - 59), "59s ago");
    EXPECT_EQ(Def::GetLastLoginString(now - 3 * day), "3d ago");
    EXPECT_EQ(Def::GetLastLoginString(now + 5), "0 ago") << "the login is in the future";
}

TEST_F(ServerTimeTexts, HatchingTimeIsExact) {
    constexpr int64_t canHatch = -1;
    EXPECT_EQ(Def::GetHatchTimeLeft(canHatch), "ready");
    EXPECT_EQ(Def::GetHatchTimeLeft(now - 1), "ready");
    // A `float` would lose these seconds to rounding.
    EXPECT_EQ(Def::GetHatchTimeLeft(now + 30 * hour + minute + 1),
              "30<size=20>h</size>01<size=20>m</size>");
    EXPECT_EQ(Def::GetHatchTimeLeft(now + 1), "1<size=20>s</size>");
}

/// A fixture in which every skill has the text "{0}% $P$, {1}".
struct SkillTexts : Texts {
    SkillTexts() { AddTexts("en", {{"skill/1", "{0}% $P$, {1}"}, {"common/ap", "magic"}}); }

    static std::string Describe(Def::SkillTypeGroup group, const std::vector<float>& parameters,
                                bool isTypeAP = false) {
        const Json tables = {
            {"skillTypeData",
             {Json::object(), {{"id", 1}, {"group", group}, {"param", parameters}}}},
            {"skillDatas",
             {Json::object(), {{"id", 1}, {"skillType", 1}, {"isTypeAP", isTypeAP}}}}};
        StaticDataContainer data;
        data.Load(tables);
        return data.SkillData()[1].GetSkillLang();
    }
};

TEST_F(SkillTexts, ShowParametersByGroup) {
    using enum Def::SkillTypeGroup;
    EXPECT_EQ(Describe(ATK, {0.5f, 2}), "50% attack, {1}") << "one percentage";
    EXPECT_EQ(Describe(PoisonATK, {0.3f, 0.125f}), "30% attack, 12.5") << "two percentages";
    EXPECT_EQ(Describe(ComboHitATK, {0.6f, 3}), "60% attack, 3") << "a percentage and a number";
    EXPECT_EQ(Describe(Shield, {0.25f}), "75% attack, {1}") << "the prevented damage";
    EXPECT_EQ(Describe(Fever, {-4}), "4% attack, {1}") << "a number without its sign";
    EXPECT_EQ(Describe(ChangeBallColorOccurrenceRate, {0, -2}), "2% attack, {1}")
        << "the second number without its sign";
    EXPECT_EQ(Describe(Taunt, {1}), "{0}% attack, {1}") << "no parameters";
    EXPECT_EQ(Describe(FirstStrikeATK, {1}), "") << "this group has no texts";
}

TEST_F(SkillTexts, NameTheAttributeThatSkillUses) {
    constexpr bool isTypeAP = true;
    EXPECT_EQ(Describe(Def::SkillTypeGroup::ATK, {0.5f}, isTypeAP), "50% magic, {1}");
}

struct ItemLabels : Texts {
    ItemLabels() {
        using enum Def::ItemCategory;
        Service<StaticDataContainer>().Load(
            {{"itemData",
              {Json::object(),
               {{"_id", coins}, {"_category", Coins}},
               {{"_id", capacity}, {"_category", RuvoCapacity}, {"_refId", 3}},
               {{"_id", shield}, {"_category", Shield}, {"_refId", 4}},
               {{"_id", speedUp}, {"_category", SpeedUpItem}}}}});
    }
    static constexpr int32_t coins = 1, capacity = 2, shield = 3, speedUp = 4, unknownItem = 99;
};

TEST_F(ItemLabels, NameDependsOnCategory) {
    EXPECT_EQ(Def::GetItemName(coins), "common/item/1");
    EXPECT_EQ(Def::GetItemName(capacity), "common/RuvoCapacity/3");
    EXPECT_EQ(Def::GetItemName(unknownItem), "");
}

TEST_F(ItemLabels, IconDependsOnCategory) {
    AddSprites({"UI_Icon_Coins_Big", "UI_Shield_Icon04"});
    EXPECT_EQ(Name(Def::GetItemIcon(coins)), "UI_Icon_Coins_Big");
    EXPECT_EQ(Name(Def::GetItemIcon(shield)), "UI_Shield_Icon04");
    EXPECT_EQ(Name(Def::GetItemIcon(capacity)), "none") << "its sprite is missing";
    EXPECT_EQ(Name(Def::GetItemIcon(speedUp)), "") << "this category has a blank icon";
}

TEST_F(Texts, StickerCodesMapToSprites) {
    AddSprites({"sticker-001", "sticker-007", "sticker-019", "sticker-020", "sticker-060"});
    for (const auto& [code, sprite] : {std::pair("🙋", "sticker-001"),
                                       {"[!]", "sticker-019"},
                                       {"[?]", "sticker-020"},
                                       {"[7]", "sticker-007"},
                                       {"[[7]]", "sticker-007"},
                                       {"[ +7 ]", "sticker-007"},
                                       {"[60]", "sticker-060"},
                                       {"[8]", "none"},
                                       {"[x]", "none"},
                                       {"[7x]", "none"},
                                       {"[]", "none"},
                                       {"[99999999999]", "none"},
                                       {"hello", "none"},
                                       {"", "none"}}) {
        EXPECT_EQ(Name(Def::EmojiToSprite(code)), sprite) << code;
    }
}

TEST_F(Texts, SpritesCanBeLocalised) {
    AddSprites({"banner", "bannertc"});
    const auto& sprites = Service<CCSpriteController>();
    EXPECT_EQ(Name(sprites.getSpriteByName_Lang("banner")), "banner");
    Service<LanguageMgr>().setLanguage(LANG_TC);
    EXPECT_EQ(Name(sprites.getSpriteByName_Lang("banner")), "bannertc");
    EXPECT_EQ(Name(sprites.getSpriteByName_Lang("absent")), "none");
}

struct UiTables : testing::Test {
    UiTables() {
        constexpr const char* tables = R"({
            "uiScene3DPair": [{"bgName": "lab", "uiName": ["A"]},
                              {"bgName": "lab", "uiName": ["B", "C"]}],
            "uiColorCode": [{"key": "com_rank_1", "color": "#ff0000"},
                            {"key": "com_rank_1", "color": "#00ff00"},
                            {"key": "unknown", "color": "#0000ff"},
                            {"key": "com_light_front", "color": "#00ff00"}]
        })";
        data.Load(ParseJson(tables, "test"));
    }
    UIExtraData data;
};

TEST_F(UiTables, BuildingsHaveScreens) {
    EXPECT_EQ(data.GetUiNameByScene3D("lab", 0), "A");
    EXPECT_EQ(data.GetUiNameByScene3D("lab", 1), "C") << "from the first row with two names";
    EXPECT_EQ(data.GetUiNameByScene3D("lab", 2), "");
    EXPECT_EQ(data.GetScene3DNameByUI("C"), "lab");
}

TEST_F(UiTables, FirstColourOfEachNameCounts) {
    constexpr host::Color red{1, 0, 0, 1}, blue{0, 0, 1, 1}, grey{0.5f, 0.5f, 0.5f, 1};
    EXPECT_EQ(data.GetUiColorCode(Def::UiColorCode::commonRank1), red);
    EXPECT_EQ(data.GetUiColorCode(Def::UiColorCode::commonLightFront), blue)
        << "unknown names are treated as this one";
    EXPECT_EQ(data.GetUiColorCode(Def::UiColorCode::commonRank2), grey) << "it isn't in the table";
}

TEST_F(UiTables, InvalidCoatTypeHasNoParts) {
    EXPECT_TRUE(data.GetCoatData(Def::CoatType::Total).empty());
}

}  // namespace
}  // namespace ruvo
