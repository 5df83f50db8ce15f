#include "dungeons/model/DungeonManager.h"

#include <algorithm>
#include <array>

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/Formulas.h"
#include "definitions/LanguageMgr.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Creatures.h"
#include "ui/model/PopupPresenter.h"

namespace ruvo::DungeonManager {

namespace {

using enum Def::EnterDungeonConditionType;

/// Returns the names of all species that may enter the level. Used in warnings about size
/// conditions, because the game doesn't show a creature's size.
std::string GetAdmittedSpeciesNames(const DungeonLevelData& level) {
    std::string names;
    for (const RuvoData& species : Service<StaticDataContainer>().GetRuvoData()) {
        const auto admits = [&](const EnterDungeonConditionSetting& setting) {
            return setting.type == kPetId ||
                   Def::MeetsEntryCondition(setting, std::array{species.id});
        };
        if (species.id < 1 || !std::ranges::all_of(level.enterDungeonSettings, admits)) continue;
        const std::string name = Def::GetRuvoName(species.id);
        names = names.empty() ? name : Format(LanguageMgr::getText("common/list"), names, name);
    }
    return names;
}

/// Returns the text to insert into the warning about `setting`.
std::string GetConditionText(const EnterDungeonConditionSetting& setting,
                             const DungeonLevelData& level) {
    switch (setting.type) {
        case kSize:
        case kNORSize:
            return GetAdmittedSpeciesNames(level);
        case kNature:
        case kNORNature:
            return LanguageMgr::getText(Format("common/nature/{0}", setting.param));
        case kPetId:
        case kNORPetId:
            return Def::GetRuvoName(setting.param);
    }
    return {};
}

void PushConditionHUD(const EnterDungeonConditionSetting& setting, const DungeonLevelData& level) {
    const std::string text = LanguageMgr::getText(
        Format("battleReady/notFullfill/type{0}", static_cast<int32_t>(setting.type)));
    ShowMessage("common/warning", Format(text, GetConditionText(setting, level)));
}

}  // namespace

bool TeamFulfillsCondition(const EnterDungeonConditionSetting& setting, const RuvoList& members) {
    std::vector<int32_t> species;
    for (const auto& ruvo : members) {
        if (ruvo) species.push_back(ruvo->SpeciesId());
    }
    return Def::MeetsEntryCondition(setting, species);
}

bool EnsureCanEnterDungeon(const DungeonLevelData& level, const RuvoList& members) {
    const auto& data = Service<StaticDataContainer>();
    const auto* const chapter = data.GetDungeonChapterData().Find(level.chapter);
    if (chapter && !data.DungeonFilter(**chapter)) {
        ShowMessage("common/warning", LanguageMgr::getText("battleReady/eventOver"));
        return false;
    }
    for (const EnterDungeonConditionSetting& setting : level.enterDungeonSettings) {
        if (TeamFulfillsCondition(setting, members)) continue;
        PushConditionHUD(setting, level);
        return false;
    }
    return true;
}

}  // namespace ruvo::DungeonManager
