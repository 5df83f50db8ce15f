#include "dungeons/model/DungeonManager.h"

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/Formulas.h"
#include "definitions/LanguageMgr.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "ui/model/PopupLink.h"

namespace ruvo::DungeonManager {

namespace {

using enum Def::EnterDungeonConditionType;

/// What the warning names.
std::string Asked(const EnterDungeonConditionSetting& setting) {
    switch (setting.type) {
        case kSize:
        case kNORSize:
            return LanguageMgr::getText(Format("common/bodysize/{0}", setting.param));
        case kNature:
        case kNORNature:
            return LanguageMgr::getText(Format("common/nature/{0}", setting.param));
        case kPetId:
        case kNORPetId:
            return Def::GetRuvoName(setting.param);
    }
    return {};
}

void PushConditionHUD(const EnterDungeonConditionSetting& setting) {
    const std::string text = LanguageMgr::getText(
        Format("battleReady/notFullfill/type{0}", static_cast<int32_t>(setting.type)));
    Tell("common/warning", Format(text, Asked(setting)));
}

}  // namespace

bool Fulfills(const EnterDungeonConditionSetting& setting, const RuvoList& members) {
    std::vector<int32_t> species;
    for (const auto& ruvo : members) {
        if (ruvo) species.push_back(ruvo->PID());
    }
    return Def::FulfillsCondition(setting, species);
}

bool CheckEnterDungeon(const DungeonLevelData& level, const RuvoList& members) {
    const auto& data = Service<StaticDataContainer>();
    const auto* const chapter = data.GetDungeonChapterData().Find(level.chapter);
    if (chapter && !data.DungeonFilter(**chapter)) {
        Tell("common/warning", LanguageMgr::getText("battleReady/eventOver"));
        return false;
    }
    for (const EnterDungeonConditionSetting& setting : level.enterDungeonSettings) {
        if (Fulfills(setting, members)) continue;
        PushConditionHUD(setting);
        return false;
    }
    return true;
}

}  // namespace ruvo::DungeonManager
