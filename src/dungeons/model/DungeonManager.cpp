#include "dungeons/model/DungeonManager.h"

#include <algorithm>

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/LanguageMgr.h"
#include "definitions/Names.h"
#include "ui/model/PopupLink.h"

namespace ruvo::DungeonManager {

namespace {

using enum Def::EnterDungeonConditionType;

bool Matches(const EnterDungeonConditionSetting& setting, const Ruvo& ruvo) {
    switch (setting.type) {
        case kSize:
        case kNORSize:
            return ruvo.RuvoData().bodySize == Def::Bodysize{setting.param};
        case kNature:
        case kNORNature:
            return ruvo.RuvoData().nature == Def::Nature{setting.param};
        default:
            return ruvo.PID() == setting.param;
    }
}

/// What the warning names.
std::string Asked(const EnterDungeonConditionSetting& setting) {
    switch (setting.type) {
        case kNature:
        case kNORNature:
            return LanguageMgr::getText(Format("common/nature/{0}", setting.param));
        case kPetId:
        case kNORPetId:
            return Def::GetRuvoName(setting.param);
        default:
            return {};
    }
}

void PushConditionHUD(const EnterDungeonConditionSetting& setting) {
    const std::string text = LanguageMgr::getText(
        Format("battleReady/notFullfill/type{0}", static_cast<int32_t>(setting.type)));
    Service<PopupLink>().show(
        {.title = LanguageMgr::getText("common/warning"), .text = Format(text, Asked(setting))});
}

}  // namespace

bool Fulfills(const EnterDungeonConditionSetting& setting, const RuvoList& members) {
    const auto matches = [&](const auto& ruvo) { return ruvo && Matches(setting, *ruvo); };
    switch (setting.type) {
        case kSize:
        case kNature:
            return std::ranges::all_of(
                members, [&](const auto& ruvo) { return !ruvo || Matches(setting, *ruvo); });
        case kPetId:
            return std::ranges::any_of(members, matches);
        case kNORSize:
        case kNORNature:
        case kNORPetId:
            return std::ranges::none_of(members, matches);
    }
    return true;
}

bool CheckEnterDungeon(const DungeonLevelData& level, const RuvoList& members) {
    for (const EnterDungeonConditionSetting& setting : level.enterDungeonSettings) {
        if (Fulfills(setting, members)) continue;
        PushConditionHUD(setting);
        return false;
    }
    return true;
}

}  // namespace ruvo::DungeonManager
