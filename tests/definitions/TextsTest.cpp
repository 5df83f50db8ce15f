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
    Texts() {
        AddTexts(R"({"langData": [
            {"languageCode": "en", "languageKeyValuePairs": [
                {"key": "common/time/day", "value": "d"}, {"key": "common/time/hour", "value": "h"},
                {"key": "common/time/minute", "value": "m"}, {"key": "common/time/second", "value": "s"},
                {"key": "common/lessThan", "value": "<"}, {"key": "common/lastlogin/unit", "value": " ago"},
                {"key": "common/lastlogin/now", "value": "now"}, {"key": "hatch/timeup", "value": "ready"},
                {"key": "common/atk", "value": "attack"}, {"key": "two", "value": "old"},
                {"key": "two", "value": "one<br>two"}]},
            {"languageCode": "tc", "languageKeyValuePairs": [{"key": "common/time/hour", "value": "時"}]}
        ]})");
    }

    static void AddTexts(std::string_view pack) {
        Service<LangaugePack>().AddLanguageData(LangaugePack(ParseJson(pack, "test"), "test"));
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
    AddTexts(R"({"langData": [{"languageCode": "en", "languageKeyValuePairs": [
        {"key": "two", "value": "other"}, {"key": "new", "value": "fresh"}]}]})");
    EXPECT_EQ(LanguageMgr::getText("two"), "one\ntwo");
    EXPECT_EQ(LanguageMgr::getText("new"), "fresh");
    EXPECT_EQ(LanguageMgr::getText("absent"), "absent");
    AddTexts(
        R"({"langData": [{"languageCode": "en", "languageKeyValuePairs": [{"key": "late", "value": "x"}]}]})");
    EXPECT_EQ(LanguageMgr::getText("late"), "x");

    const auto setDownload = [](const char* value) {
        const std::string pairs =
            Format(R"([{"key": "late", "value": "{0}"}, {"key": "event", "value": "{0}"}])", value);
        Service<LangaugePack>().SetDownloadedTexts(LangaugePack(
            ParseJson(
                R"({"langData": [{"languageCode": "en", "languageKeyValuePairs": )" + pairs + "}]}",
                "test"),
            "test"));
    };
    setDownload("May");
    setDownload("June");
    EXPECT_EQ(LanguageMgr::getText("event"), "June");
    EXPECT_EQ(LanguageMgr::getText("late"), "x");
}

TEST_F(Texts, LanguageChangeIsSavedAndReported) {
    auto& languageMgr = Service<LanguageMgr>();
    LanguageMgr::LanguageType reportedLanguage = LANG_EN;
    const auto subscription =
        languageMgr.OnLanguageChanged.Subscribe([&](auto type) { reportedLanguage = type; });
    languageMgr.setLanguage(LANG_TC);
    EXPECT_EQ(reportedLanguage, LANG_TC);
    EXPECT_EQ(languageMgr.hr, "時");
    EXPECT_EQ(Service<host::Preferences>().GetInt("language"), 1);
    languageMgr.setLanguage(LANG_JP);
    EXPECT_EQ(languageMgr.hr, "common/time/hour");
    EXPECT_EQ(languageMgr.GetNextLang(), LANG_EN);
}

TEST(Language, DefaultsToStoredOrDeviceLanguage) {
    struct Case {
        const char* locale;
        int32_t stored;
        LanguageMgr::LanguageType expectedLanguage;
    };
    const std::string previousLocale = std::getenv("LC_ALL") ? std::getenv("LC_ALL") : "";
    for (const auto& [locale, stored, first] : {Case{"ja_JP.UTF-8", -1, LANG_EN},
                                                {"zh_CN.UTF-8", -1, LANG_TC},
                                                {"zh_TW", 7, LANG_TC},
                                                {"zh", -1, LANG_EN},
                                                {"vi_VN", -1, LANG_Vietnamese},
                                                {"vi_VN", 2, LANG_SC}}) {
        const host::Application application;
        setenv("LC_ALL", locale, 1);
        Service<host::Preferences>().SetInt("language", stored);
        EXPECT_EQ(Service<LanguageMgr>().getLanguage(), first) << locale << " " << stored;
    }
    setenv("LC_ALL", previousLocale.c_str(), 1);
}

TEST_F(Texts, NumbersAndTimesAreFormatted) {
    EXPECT_EQ(LanguageMgr::GetNumberString(1234567), "1,234,567");
    EXPECT_EQ(LanguageMgr::GetTimeFormat(5.75, 7, 30, 20), "5<size=20>h</size>07<size=20>m</size>");
    EXPECT_EQ(LanguageMgr::GetTimeFormat(0.9, 7, 3, 20), "7<size=20>m</size>03<size=20>s</size>");
    EXPECT_EQ(LanguageMgr::GetTimeFormat(0, 0, 0, 26), "0<size=26>s</size>");
}

TEST_F(Texts, TimesAreRelativeToServerTime) {
    constexpr int64_t now = 1'800'000'000, minute = 60, hour = 3600, day = 86400;
    Service<ServerTime>().UpdateServerTime(now);
    Service<host::Clock>().SetUtcNow(DateTimeHelper::FromUnixTime(now - 12345));

    EXPECT_EQ(Def::GetTimeRemain(now + 2 * day + hour), "2d");
    EXPECT_EQ(Def::GetTimeRemain(now + 2 * hour), "2h");
    EXPECT_EQ(Def::GetTimeRemain(now + minute - 1), "<1m");
    EXPECT_EQ(Def::GetTimeRemain(INT64_MIN), "<1m");
    const int64_t endTime = now + 2 * day + 5 * hour + 7 * minute;
    EXPECT_EQ(Def::GetTimeRemainLongFormat(endTime, 1), "2d");
    EXPECT_EQ(Def::GetTimeRemainLongFormat(endTime, 2), "2d5h");
    EXPECT_EQ(Def::GetTimeRemainLongFormat(endTime, 3), "2d5h7m");
    EXPECT_EQ(Def::GetTimeRemainLongFormat(now + 30, 0), "<1m");

    EXPECT_EQ(Def::GetLastLoginString(now), "now");
    EXPECT_EQ(Def::GetLastLoginString(now, "common/atk"), "attack");
    EXPECT_EQ(Def::GetLastLoginString(now - 59), "59s ago");
    EXPECT_EQ(Def::GetLastLoginString(now - 3 * day), "3d ago");
    EXPECT_EQ(Def::GetLastLoginString(now + 5), "0 ago");

    EXPECT_EQ(Def::GetHatchTimeLeft(-1), "ready");
    EXPECT_EQ(Def::GetHatchTimeLeft(now - 1), "ready");
    // A `float` would lose these seconds to rounding.
    EXPECT_EQ(Def::GetHatchTimeLeft(now + 30 * hour + 61),
              "30<size=20>h</size>01<size=20>m</size>");
    EXPECT_EQ(Def::GetHatchTimeLeft(now + 1), "1<size=20>s</size>");
}

TEST_F(Texts, SkillsAreDescribedByTheirGroup) {
    AddTexts(R"({"langData": [{"languageCode": "en", "languageKeyValuePairs": [
        {"key": "skill/1", "value": "{0}% $P$, {1}"}, {"key": "common/ap", "value": "magic"}]}]})");
    const auto describe = [](int group, float first, float second, bool isMagic) {
        const Json tables = {
            {"skillTypeData",
             {Json::object(), {{"id", 1}, {"group", group}, {"param", {first, second}}}}},
            {"skillDatas", {Json::object(), {{"id", 1}, {"skillType", 1}, {"isTypeAP", isMagic}}}}};
        StaticDataContainer data;
        data.Load(tables);
        return data.SkillData()[1].GetSkillLang();
    };
    EXPECT_EQ(describe(1, 0.5f, 2, false), "50% attack, {1}");
    EXPECT_EQ(describe(7, 0.3f, 0.125f, true), "30% magic, 12.5");
    EXPECT_EQ(describe(22, 0.6f, 3, false), "60% attack, 3");
    EXPECT_EQ(describe(17, 0.25f, 0, false), "75% attack, {1}");
    EXPECT_EQ(describe(26, 0, -2, false), "2% attack, {1}");
    EXPECT_EQ(describe(30, -4, 0, false), "4% attack, {1}");
    EXPECT_EQ(describe(23, 1, 0, false), "{0}% attack, {1}");
    EXPECT_EQ(describe(4, 1, 0, false), "");
}

TEST_F(Texts, ItemsHaveNamesAndIcons) {
    Service<StaticDataContainer>().Load(ParseJson(R"({"itemData": [{}, {"_id": 1, "_category": 1},
        {"_id": 2, "_category": 7, "_refId": 3}, {"_id": 3, "_category": 10, "_refId": 4}, {"_id": 4, "_category": 5}]})",
                                                  "test"));
    AddSprites({"UI_Icon_Coins_Big", "UI_Shield_Icon04"});
    EXPECT_EQ(Def::GetItemName(1), "common/item/1");
    EXPECT_EQ(Def::GetItemName(2), "common/RuvoCapacity/3");
    EXPECT_EQ(Def::GetItemName(99), "");
    EXPECT_EQ(Name(Def::GetItemIcon(1)), "UI_Icon_Coins_Big");
    EXPECT_EQ(Name(Def::GetItemIcon(2)), "none");
    EXPECT_EQ(Name(Def::GetItemIcon(3)), "UI_Shield_Icon04");
    EXPECT_EQ(Name(Def::GetItemIcon(4)), "");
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

TEST(UIExtraData, ReturnsDefaultsForMissingEntries) {
    UIExtraData data;
    data.Load(ParseJson(R"({
        "uiScene3DPair": [{"bgName": "lab", "uiName": ["A"]}, {"bgName": "lab", "uiName": ["B", "C"]}],
        "uiColorCode": [{"key": "com_rank_1", "color": "#ff0000"}, {"key": "com_rank_1", "color": "#00ff00"},
                        {"key": "unknown", "color": "#0000ff"}, {"key": "com_light_front", "color": "#00ff00"}]
    })",
                        "test"));
    EXPECT_EQ(data.GetUiNameByScene3D("lab", 0), "A");
    EXPECT_EQ(data.GetUiNameByScene3D("lab", 1), "C");
    EXPECT_EQ(data.GetUiNameByScene3D("lab", 2), "");
    EXPECT_EQ(data.GetScene3DNameByUI("C"), "lab");
    EXPECT_EQ(data.GetUiColorCode(Def::UiColorCode::commonRank1), (host::Color{1, 0, 0, 1}));
    EXPECT_EQ(data.GetUiColorCode(Def::UiColorCode::commonLightFront), (host::Color{0, 0, 1, 1}));
    EXPECT_EQ(data.GetUiColorCode(Def::UiColorCode::commonRank2),
              (host::Color{0.5f, 0.5f, 0.5f, 1}));
    EXPECT_TRUE(data.GetCoatData(Def::CoatType::Total).empty());
}

}  // namespace
}  // namespace ruvo
