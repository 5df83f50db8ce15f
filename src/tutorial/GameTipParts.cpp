#include "tutorial/GameTipParts.h"

#include "base/Log.h"
#include "base/Services.h"
#include "base/Text.h"
#include "definitions/CCSpriteController.h"

namespace ruvo {

void GameTipHUDContent::OnStarted() {
    Start([](GameTipHUDContent& page) -> host::Coroutine {
        co_await host::EndOfFrame();
        page.ResizeToFitBlocks();
    }(*this));
}

void GameTipHUDContent::ResizeToFitBlocks() {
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
    const auto showStatus = [this](std::string_view icon, std::string_view key) {
        iconImage->SetSprite(
            Service<CCSpriteController>().getSpriteByName(Format("UI_Battle_Icon_Buff_{0}", icon)));
        txtMid->SetText(LanguageMgr::getText(key));
    };
    const auto showAttributeChange = [this](std::string_view icon, std::string_view nameK) {
        iconImage->SetSprite(Service<CCSpriteController>().getSpriteByName(
            Format("UI_Battle_Icon_Buff_{0}{1}", isUpgrade ? "E_" : "", icon)));
        SetText(nameK);
    };
    using enum Def::SkillTypeGroup;
    switch (status) {
        case PoisonATK:
            return showStatus("Poison", "help/RuvoInfo/9");
        case ParalysisATK:
            return showStatus("Dizzy", "help/RuvoInfo/10");
        case ConfusionATK:
            return showStatus("Choas", "help/RuvoInfo/11");
        case DamageReflect:
            return showStatus("Counter", "help/RuvoInfo/12");
        case Undeath:
            return showStatus("Tough", "help/RuvoInfo/13");
        case Shield:
            return showStatus("Shield", "help/RuvoInfo/14");
        case NatureProtect:
            return showStatus("Safe", "help/RuvoInfo/15");
        case Critical:
            return showStatus("Aim", "help/RuvoInfo/16");
        case StateATK:
            return showStatus("Slam", "help/RuvoInfo/17");
        case StateProtect:
            return showStatus("Protect", "help/RuvoInfo/18");
        case Taunt:
            return showStatus("Taunt", "help/RuvoInfo/19");
        case AD:
            return showAttributeChange("Atk", "attribute/infoPopup/ATK");
        case AR:
            return showAttributeChange("Def", "attribute/infoPopup/DEF");
        case AP:
            return showAttributeChange("Mag", "attribute/infoPopup/MATK");
        case MR:
            return showAttributeChange("MDef", "attribute/infoPopup/MDEF");
        case Accuracy:
            return showAttributeChange("Target", "attribute/infoPopup/Hit");
        case Guard:
            return showAttributeChange("Escape", "attribute/infoPopup/Evade");
        default:
            return;
    }
}

void GameTipHUDStatusCell::SetText(std::string_view nameK) {
    const std::string_view key = isUpgrade ? "help/RuvoInfo/Upgrade" : "help/RuvoInfo/Downgrade";
    txtMid->SetText(Format(LanguageMgr::getText(key), LanguageMgr::getText(nameK)));
}

}  // namespace ruvo
