#include <gmock/gmock.h>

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

using testing::ElementsAre;
using testing::IsEmpty;
using enum LanguageMgr::LanguageType;

constexpr int64_t minute = 60, hour = 60 * minute, day = 24 * hour;

/// A fixture for texts and sprites. The language is English, and the time units are "d", "h", "m"
/// and "s".
class Texts : public testing::Test {
protected:
    using TextsByKey = std::vector<std::pair<std::string, std::string>>;

    Texts() {
        AddTexts("en", {{"common/time/day", "d"},
                        {"common/time/hour", "h"},
                        {"common/time/minute", "m"},
                        {"common/time/second", "s"}});
        Service<LanguageMgr>().setLanguage(LANG_EN);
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
    static void DownloadTexts(const TextsByKey& texts) {
        Service<LangaugePack>().SetDownloadedTexts(CreatePack("en", texts));
    }
    static void AddSprites(std::initializer_list<const char*> names) {
        for (const char* name : names) {
            Service<CCSpriteController>().addSprite(std::make_shared<host::Sprite>(
                name, std::make_shared<host::Texture>(host::Bitmap(1, 1))));
        }
    }
    static std::string GetName(const host::SpritePtr& sprite) {
        return sprite ? sprite->Name() : "none";
    }

    host::Application application;
};

TEST_F(Texts, AddedPackKeepsExistingTexts) {
    AddTexts("en", {{"title", "first"}});
    AddTexts("en", {{"title", "second"}, {"subtitle", "new"}});
    EXPECT_EQ(LanguageMgr::getText("title"), "first");
    EXPECT_EQ(LanguageMgr::getText("subtitle"), "new");
}

TEST_F(Texts, LastTextOfPackCounts) {
    AddTexts("en", {{"title", "first"}, {"title", "last"}});
    EXPECT_EQ(LanguageMgr::getText("title"), "last");
}

TEST_F(Texts, MissingTextIsReplacedByItsKey) {
    EXPECT_EQ(LanguageMgr::getText("title"), "title");
}

TEST_F(Texts, BrTagIsLineBreak) {
    AddTexts("en", {{"title", "one<br>two"}});
    EXPECT_EQ(LanguageMgr::getText("title"), "one\ntwo");
}

TEST_F(Texts, DownloadReplacesPreviousDownload) {
    DownloadTexts({{"event", "May"}});
    DownloadTexts({{"event", "June"}});
    EXPECT_EQ(LanguageMgr::getText("event"), "June");
}

TEST_F(Texts, DownloadKeepsBuiltInTexts) {
    AddTexts("en", {{"title", "built in"}});
    DownloadTexts({{"title", "downloaded"}});
    EXPECT_EQ(LanguageMgr::getText("title"), "built in");
}

TEST_F(Texts, LanguageChangeIsReported) {
    auto& languageMgr = Service<LanguageMgr>();
    std::vector<LanguageMgr::LanguageType> reportedLanguages;
    const auto subscription = languageMgr.OnLanguageChanged.Subscribe(
        [&](auto language) { reportedLanguages.push_back(language); });
    languageMgr.setLanguage(LANG_TC);
    EXPECT_THAT(reportedLanguages, ElementsAre(LANG_TC));
}

TEST_F(Texts, LanguageIsSavedAsFixedNumber) {
    constexpr int32_t numberInExistingInstallations = 1;
    Service<LanguageMgr>().setLanguage(LANG_TC);
    EXPECT_EQ(Service<host::Preferences>().GetInt("language"), numberInExistingInstallations);
}

TEST_F(Texts, TimeUnitsFollowLanguage) {
    AddTexts("tc", {{"common/time/hour", "時"}});
    auto& languageMgr = Service<LanguageMgr>();
    EXPECT_EQ(languageMgr.hr, "h");
    languageMgr.setLanguage(LANG_TC);
    EXPECT_EQ(languageMgr.hr, "時");
}

TEST_F(Texts, MissingTimeUnitIsReplacedByItsKey) {
    auto& languageMgr = Service<LanguageMgr>();
    languageMgr.setLanguage(LANG_JP);
    EXPECT_EQ(languageMgr.hr, "common/time/hour");
}

TEST_F(Texts, EnglishFollowsLastLanguage) {
    auto& languageMgr = Service<LanguageMgr>();
    languageMgr.setLanguage(LANG_JP);
    EXPECT_EQ(languageMgr.GetNextLang(), LANG_EN);
}

struct InitialLanguage : testing::Test {
    ~InitialLanguage() override { setenv("LC_ALL", previousLocale.c_str(), 1); }

    /// Starts the game on a device with this locale and returns the code of the game's language.
    static std::string_view Start(const char* locale, int32_t savedLanguage = noLanguage) {
        const host::Application application;
        setenv("LC_ALL", locale, 1);
        Service<host::Preferences>().SetInt("language", savedLanguage);
        return LanguageMgr::getSuffix();
    }

    static constexpr int32_t noLanguage = -1;
    const std::string previousLocale = std::getenv("LC_ALL") ? std::getenv("LC_ALL") : "";
};

TEST_F(InitialLanguage, DependsOnLocale) {
    EXPECT_EQ(Start("vi_VN"), "vi");
    EXPECT_EQ(Start("zh_CN.UTF-8"), "tc");
}

TEST_F(InitialLanguage, IsChineseOnlyIfLocaleHasCountry) {
    EXPECT_EQ(Start("zh_CN"), "tc");
    EXPECT_EQ(Start("zh"), "en");
}

TEST_F(InitialLanguage, IsEnglishInJapan) {
    EXPECT_EQ(Start("ja_JP.UTF-8"), "en") << "players should have to choose Japanese themselves";
}

TEST_F(InitialLanguage, SavedLanguageOverridesLocale) {
    constexpr int32_t simplifiedChinese = 2;
    EXPECT_EQ(Start("vi_VN", simplifiedChinese), "sc");
}

TEST_F(InitialLanguage, InvalidSavedLanguageIsIgnored) {
    constexpr int32_t invalidLanguage = 7;
    EXPECT_EQ(Start("vi_VN", invalidLanguage), "vi");
}

TEST_F(Texts, NumbersHaveThousandsSeparators) {
    EXPECT_EQ(LanguageMgr::GetNumberString(1234567), "1,234,567");
}

TEST_F(Texts, DurationsHaveTwoUnits) {
    constexpr int unitSize = 26;
    EXPECT_EQ(LanguageMgr::GetTimeFormat(5 * hour + 7 * minute + 59, unitSize),
              "5<size=26>h</size>07<size=26>m</size>");
    EXPECT_EQ(LanguageMgr::GetTimeFormat(7 * minute + 3, unitSize),
              "7<size=26>m</size>03<size=26>s</size>");
}

TEST_F(Texts, DurationsUnderOneMinuteHaveOneUnit) {
    EXPECT_EQ(LanguageMgr::GetTimeFormat(0, 26), "0<size=26>s</size>");
}

TEST_F(Texts, FractionalHoursAreRoundedDown) {
    constexpr double minutes = 45, seconds = 0;
    EXPECT_EQ(LanguageMgr::GetTimeFormat(5.75, minutes, seconds, 26),
              "5<size=26>h</size>45<size=26>m</size>");
    EXPECT_EQ(LanguageMgr::GetTimeFormat(0.75, minutes, seconds, 26),
              "45<size=26>m</size>00<size=26>s</size>");
}

class ServerTimeTexts : public Texts {
protected:
    ServerTimeTexts() {
        AddTexts("en", {{"common/lessThan", "<"},
                        {"common/lastlogin/unit", " ago"},
                        {"common/lastlogin/now", "now"},
                        {"hatch/timeup", "ready"}});
        Service<ServerTime>().UpdateServerTime(now);
        // The device's clock is wrong.
        Service<host::Clock>().SetUtcNow(DateTimeHelper::FromUnixTime(now - 5 * hour));
    }
    static constexpr int64_t now = 1'800'000'000;
};

TEST_F(ServerTimeTexts, RemainingTimeIsRoundedDownToLargestUnit) {
    EXPECT_EQ(Def::GetTimeRemain(now + 2 * day + 23 * hour), "2d");
    EXPECT_EQ(Def::GetTimeRemain(now + 2 * hour), "2h");
}

TEST_F(ServerTimeTexts, RemainingTimeHasNoSeconds) {
    EXPECT_EQ(Def::GetTimeRemain(now + minute - 1), "<1m");
    EXPECT_EQ(Def::GetTimeRemainLongFormat(now + minute - 1, /*limit=*/0), "<1m");
}

TEST_F(ServerTimeTexts, PastTimeIsLessThanOneMinuteAway) {
    EXPECT_EQ(Def::GetTimeRemain(now - day), "<1m");
    EXPECT_EQ(Def::GetTimeRemain(INT64_MIN), "<1m") << "the difference shouldn't overflow";
}

TEST_F(ServerTimeTexts, RemainingTimeCanHaveSeveralUnits) {
    const auto describe = [](int maxUnits) {
        return Def::GetTimeRemainLongFormat(now + 2 * day + 5 * hour + 7 * minute, maxUnits);
    };
    EXPECT_EQ(describe(1), "2d");
    EXPECT_EQ(describe(2), "2d5h");
    EXPECT_EQ(describe(3), "2d5h7m");
}

TEST_F(ServerTimeTexts, LastLoginIsRoundedDownToLargestUnit) {
    EXPECT_EQ(Def::GetLastLoginString(now - 59), "59s ago");
    EXPECT_EQ(Def::GetLastLoginString(now - 3 * day - 23 * hour), "3d ago");
}

TEST_F(ServerTimeTexts, LastLoginIsNeverInFuture) {
    EXPECT_EQ(Def::GetLastLoginString(now + 5), "0 ago");
}

TEST_F(ServerTimeTexts, CurrentLoginHasItsOwnText) {
    EXPECT_EQ(Def::GetLastLoginString(now), "now");
}

TEST_F(ServerTimeTexts, TextForCurrentLoginCanBeReplaced) {
    AddTexts("en", {{"friends/online", "online"}});
    EXPECT_EQ(Def::GetLastLoginString(now, "friends/online"), "online");
}

TEST_F(ServerTimeTexts, EggIsReadyAfterItsTime) {
    constexpr int64_t canHatch = -1;
    EXPECT_EQ(Def::GetHatchTimeLeft(now + 1), "1<size=20>s</size>");
    EXPECT_EQ(Def::GetHatchTimeLeft(now - 1), "ready");
    EXPECT_EQ(Def::GetHatchTimeLeft(canHatch), "ready");
}

TEST_F(ServerTimeTexts, HatchingTimeIsExact) {
    // A `float` would round these times to multiples of 128 seconds.
    EXPECT_EQ(Def::GetHatchTimeLeft(now + 30 * hour + minute + 1),
              "30<size=20>h</size>01<size=20>m</size>");
}

struct SkillTexts : Texts {
    /// Returns a skill's description, which is created from the text for skills of its type.
    static std::string Describe(const char* text, Def::SkillTypeGroup group,
                                const std::vector<float>& parameters, bool isTypeAP = false) {
        DownloadTexts({{"skill/1", text}});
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
    const struct {
        const char* shown;
        Def::SkillTypeGroup group;
        std::vector<float> parameters;
        const char* text;
        const char* description;
    } cases[] = {
        {"one percentage", ATK, {0.5f, 2}, "{0}%", "50%"},
        {"two percentages", PoisonATK, {0.3f, 0.125f}, "{0}%, {1}%", "30%, 12.5%"},
        {"a percentage and a number", ComboHitATK, {0.6f, 3}, "{0}%, {1}", "60%, 3"},
        {"the prevented percentage", Shield, {0.25f}, "{0}%", "75%"},
        {"a number without its sign", Fever, {-4}, "{0}", "4"},
        {"the second number", ChangeBallColorOccurrenceRate, {0, -2}, "{0}", "2"},
        {"no parameters", Taunt, {1}, "taunts", "taunts"},
        {"nothing", FirstStrikeATK, {1}, "{0}%", ""},
    };
    for (const auto& [shown, group, parameters, text, description] : cases) {
        EXPECT_EQ(Describe(text, group, parameters), description) << "should show " << shown;
    }
}

TEST_F(SkillTexts, NameTheAttributeThatSkillUses) {
    AddTexts("en", {{"common/atk", "attack"}, {"common/ap", "magic"}});
    constexpr auto group = Def::SkillTypeGroup::ATK;
    EXPECT_EQ(Describe("uses $P$", group, {}, /*isTypeAP=*/false), "uses attack");
    EXPECT_EQ(Describe("uses $P$", group, {}, /*isTypeAP=*/true), "uses magic");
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
    static constexpr int32_t coins = 1, capacity = 2, shield = 3, speedUp = 4;
};

TEST_F(ItemLabels, NameDependsOnCategory) {
    AddTexts("en", {{"common/item/1", "coins"}, {"common/RuvoCapacity/3", "larger castle"}});
    EXPECT_EQ(Def::GetItemName(coins), "coins");
    EXPECT_EQ(Def::GetItemName(capacity), "larger castle");
}

TEST_F(ItemLabels, UnknownItemHasNoName) {
    EXPECT_EQ(Def::GetItemName(99), "");
}

TEST_F(ItemLabels, IconDependsOnCategory) {
    AddSprites({"UI_Icon_Coins_Big", "UI_Shield_Icon04"});
    EXPECT_EQ(GetName(Def::GetItemIcon(coins)), "UI_Icon_Coins_Big");
    EXPECT_EQ(GetName(Def::GetItemIcon(shield)), "UI_Shield_Icon04");
}

TEST_F(ItemLabels, ItemWithoutSpriteHasNoIcon) {
    EXPECT_EQ(Def::GetItemIcon(coins), nullptr);
}

TEST_F(ItemLabels, ItemWithoutUseHasBlankIcon) {
    const host::SpritePtr icon = Def::GetItemIcon(speedUp);
    ASSERT_TRUE(icon);
    EXPECT_EQ(icon->Name(), "");
}

TEST_F(Texts, StickerCodesHaveSprites) {
    const std::pair<const char*, const char*> stickers[] = {{"🙋", "sticker-001"},
                                                            {"[!]", "sticker-019"},
                                                            {"[?]", "sticker-020"},
                                                            {"[21]", "sticker-021"},
                                                            {"[60]", "sticker-060"}};
    for (const auto& [code, sprite] : stickers) {
        AddSprites({sprite});
        EXPECT_EQ(GetName(Def::EmojiToSprite(code)), sprite) << code;
    }
}

TEST_F(Texts, StickerCodesMayHaveExtraBracketsAndSpaces) {
    AddSprites({"sticker-007"});
    for (const char* code : {"[[7]]", "[ 7 ]", "[ +7 ]"}) {
        EXPECT_EQ(GetName(Def::EmojiToSprite(code)), "sticker-007") << code;
    }
}

TEST_F(Texts, OtherTextsAreNotStickers) {
    // Invalid numbers mustn't be read as 0.
    AddSprites({"sticker-000", "sticker-007"});
    for (const char* text : {"", "hello", "7", "[]", "[x]", "[7x]", "[8]", "[99999999999]"}) {
        EXPECT_EQ(Def::EmojiToSprite(text), nullptr) << '"' << text << '"';
    }
}

TEST_F(Texts, SpritesCanBeLocalised) {
    AddSprites({"banner", "bannertc"});
    const auto& sprites = Service<CCSpriteController>();
    EXPECT_EQ(GetName(sprites.getSpriteByName_Lang("banner")), "banner");
    Service<LanguageMgr>().setLanguage(LANG_TC);
    EXPECT_EQ(GetName(sprites.getSpriteByName_Lang("banner")), "bannertc");
}

struct UiTables : testing::Test {
    void Load(std::string_view json) { data.Load(ParseJson(json, "test")); }

    UIExtraData data;
};

TEST_F(UiTables, ScreenComesFromFirstRowThatIsLongEnough) {
    Load(R"({"uiScene3DPair": [{"bgName": "lab", "uiName": ["Breeding"]},
                               {"bgName": "lab", "uiName": ["Eggs", "Nests"]}]})");
    EXPECT_EQ(data.GetUiNameByScene3D("lab", 0), "Breeding");
    EXPECT_EQ(data.GetUiNameByScene3D("lab", 1), "Nests");
}

TEST_F(UiTables, BuildingHasOnlyItsOwnScreens) {
    Load(R"({"uiScene3DPair": [{"bgName": "arena", "uiName": ["Ranking", "Duels"]},
                               {"bgName": "lab", "uiName": ["Breeding"]}]})");
    EXPECT_EQ(data.GetUiNameByScene3D("lab", 0), "Breeding");
    EXPECT_EQ(data.GetUiNameByScene3D("lab", 1), "");
}

TEST_F(UiTables, ScreensBelongToBuilding) {
    Load(R"({"uiScene3DPair": [{"bgName": "lab", "uiName": ["Breeding"]},
                               {"bgName": "arena", "uiName": ["Ranking", "Duels"]}]})");
    EXPECT_EQ(data.GetScene3DNameByUI("Duels"), "arena");
}

TEST_F(UiTables, FirstColourOfNameCounts) {
    Load(R"({"uiColorCode": [{"key": "com_rank_1", "color": "#ff0000"},
                             {"key": "com_rank_1", "color": "#00ff00"}]})");
    constexpr host::Color red{1, 0, 0, 1};
    EXPECT_EQ(data.GetUiColorCode(Def::UiColorCode::commonRank1), red);
}

TEST_F(UiTables, UnknownColourNameMeansLightFront) {
    Load(R"({"uiColorCode": [{"key": "unknown", "color": "#0000ff"}]})");
    constexpr host::Color blue{0, 0, 1, 1};
    EXPECT_EQ(data.GetUiColorCode(Def::UiColorCode::commonLightFront), blue);
}

TEST_F(UiTables, MissingColourIsGrey) {
    constexpr host::Color grey{0.5f, 0.5f, 0.5f, 1};
    EXPECT_EQ(data.GetUiColorCode(Def::UiColorCode::commonRank1), grey);
}

TEST_F(UiTables, OnlyValidCoatTypesHaveParts) {
    Load(R"({"coatData": {"bg": ["shield"], "pattern": ["stripes"], "icon": ["lion"]}})");
    EXPECT_THAT(data.GetCoatData(Def::CoatType::Icon), ElementsAre("lion"));
    EXPECT_THAT(data.GetCoatData(Def::CoatType::Total), IsEmpty());
}

}  // namespace
}  // namespace ruvo
