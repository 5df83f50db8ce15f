#include "tutorial/GameTipParts.h"

#include "base/Log.h"
#include "base/Services.h"
#include "base/Text.h"
#include "definitions/CCSpriteController.h"

namespace ruvo {

void GameTipHUDContent::OnStarted() {
    Start([](GameTipHUDContent& page) -> host::Routine {
        co_await host::EndOfFrame();
        page.FitToBlocks();
    }(*this));
}

void GameTipHUDContent::FitToBlocks() {
    float height = 0;
    std::string heights;
    for (const auto* const block : GetNode().GetAllInChildren<GameTipHUDContentBlock>()) {
        if (!block->GetNode().IsActiveInHierarchy()) continue;
        height += block->rectTransform().Height();
        heights += Format(" {0}", block->rectTransform().Height());
    }
    Log::Info("Block:" + heights);
    auto& page = *host::RectTransform::Of(&GetNode());
    page.SetSize({page.Width(), height});
}

void GameTipHUDEggGroup::OnCreated() {
    constexpr int grades = 5;
    for (int i = 0; i < grades; ++i) {
        const host::Node* const egg = GetNode().Find(Format("Image ({0})", grades - 1 - i));
        if (auto* const image = egg ? egg->Get<host::Image>() : nullptr) {
            image->SetSprite(Service<CCSpriteController>().getSpriteByName(
                Format("UI_Hatch_Eggs_Lv{0}", i + 1)));
        }
    }
}

void GameTipHUDStatusCell::RefreshView() {
    const auto explain = [this](std::string_view icon, std::string_view key) {
        img->SetSprite(
            Service<CCSpriteController>().getSpriteByName(Format("UI_Battle_Icon_Buff_{0}", icon)));
        txtMid->SetText(LanguageMgr::getText(key));
    };
    const auto explainChange = [this](std::string_view icon, std::string_view nameK) {
        img->SetSprite(Service<CCSpriteController>().getSpriteByName(
            Format("UI_Battle_Icon_Buff_{0}{1}", isUpgrade ? "E_" : "", icon)));
        SetText(nameK);
    };
    using enum Def::SkillTypeGroup;
    switch (status) {
        case PoisonATK:
            return explain("Poison", "help/RuvoInfo/9");
        case ParalysisATK:
            return explain("Dizzy", "help/RuvoInfo/10");
        case ConfusionATK:
            return explain("Choas", "help/RuvoInfo/11");
        case DamageReflect:
            return explain("Counter", "help/RuvoInfo/12");
        case Undeath:
            return explain("Tough", "help/RuvoInfo/13");
        case Shield:
            return explain("Shield", "help/RuvoInfo/14");
        case NatureProtect:
            return explain("Safe", "help/RuvoInfo/15");
        case Critical:
            return explain("Aim", "help/RuvoInfo/16");
        case StateATK:
            return explain("Slam", "help/RuvoInfo/17");
        case StateProtect:
            return explain("Protect", "help/RuvoInfo/18");
        case Taunt:
            return explain("Taunt", "help/RuvoInfo/19");
        case AD:
            return explainChange("Atk", "attribute/infoPopup/ATK");
        case AR:
            return explainChange("Def", "attribute/infoPopup/DEF");
        case AP:
            return explainChange("Mag", "attribute/infoPopup/MATK");
        case MR:
            return explainChange("MDef", "attribute/infoPopup/MDEF");
        case Accuracy:
            return explainChange("Target", "attribute/infoPopup/Hit");
        case Guard:
            return explainChange("Escape", "attribute/infoPopup/Evade");
        default:
            return;
    }
}

void GameTipHUDStatusCell::SetText(std::string_view nameK) {
    const std::string_view key = isUpgrade ? "help/RuvoInfo/Upgrade" : "help/RuvoInfo/Downgrade";
    txtMid->SetText(Format(LanguageMgr::getText(key), LanguageMgr::getText(nameK)));
}

}  // namespace ruvo
