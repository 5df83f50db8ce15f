#include "battle/hud/CharStateDisplay.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/Icons.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Skills.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

constexpr host::Color black{0, 0, 0, 1}, deadColor{0.45f, 0.42f, 0.55f, 1};

/// Returns the colour for a fraction of the maximum HP, from red (0) to white (1).
host::Color GetHpColor(float fraction) {
    return {1, fraction, fraction, 1};
}

}  // namespace

void CharStateDisplay::OnCreated() {
    buffStatus->GetNode().SetActive(false);
    buff->GetNode().SetActive(false);
    Listen(button->Clicked, [this] {
        if (onClick) onClick(*this);
    });
}

void CharStateDisplay::Init(float fullHp, bool active, int32_t speciesId) {
    isLerping = false;
    currentHP = targetHP = maxHP = fullHp;
    imgIcon->SetSprite(Def::GetBattleRuvoIcon(speciesId));
    const RuvoData* const species = Service<StaticDataContainer>().GetRuvoData().Find(speciesId);
    const Def::Nature nature = species ? species->nature : Def::Nature();
    portraitBackgroundColor = Def::GetNatureColor(nature, false);
    imgNature->SetSprite(Def::GetNatureIcon(nature));
    SetActive(active);
    UpdateHpDisplay();
    SetTargeted(false);
}

void CharStateDisplay::SetActive(bool active) {
    isActive = active;
    constexpr host::Color grey{0.3f, 0.3f, 0.3f, 1}, paleGrey{0.7f, 0.7f, 0.7f, 1};
    imgBg->SetColor(active ? black : grey);
    imgHpBarBG->SetColor(active ? black : grey);
    imgIconBG->SetColor(active ? portraitBackgroundColor : paleGrey);
    // Hides the empty slots of incomplete teams.
    group->SetAlpha(active ? 1 : 0);
    GetNode().transform.SetScale(active ? Vector3(1) : Vector3(0.8f));
    button->SetInteractable(active);
    imgIcon->GetNode().SetActive(active);
    if (active) return;
    isLerping = false;
    imgHpBar->SetColor(black);
    imgHpBar->SetFillAmount(1);
    txtHp->SetText("--");
    SetTargeted(false);
}

void CharStateDisplay::ChangeHp_ByDamage(float damage) {
    ChangeHp((isLerping ? targetHP : currentHP) - damage);
}

void CharStateDisplay::ChangeHp(float target) {
    if (!isActive) return;
    targetHP = std::max(target, 0.0f);
    tempHP = currentHP;
    lerpTime = 0;
    if (isLerping) return;
    isLerping = true;
    const float fraction = maxHP > 0 ? std::abs(targetHP - currentHP) / maxHP : 0;
    lerpDuration = std::min(fraction, 1.0f) * LERP_TIME;
}

void CharStateDisplay::OnFrame() {
    if (!isLerping) return;
    lerpTime += Service<host::Clock>().DeltaTime();
    isLerping = lerpTime < lerpDuration;
    SetCurrentHp(isLerping ? tempHP + (targetHP - tempHP) * lerpTime / lerpDuration : targetHP);
}

void CharStateDisplay::SetCurrentHp(float hp) {
    if (!isActive) return;
    currentHP = hp;
    UpdateHpDisplay();
}

void CharStateDisplay::UpdateHpDisplay() {
    if (!isActive) return;
    // A revived creature may have more HP than the maximum.
    const float fraction = maxHP > 0 ? std::clamp(currentHP / maxHP, 0.0f, 1.0f) : 1;
    txtHp->SetText(std::to_string(Truncate(currentHP)));
    imgHpBar->SetFillAmount(fraction);
    imgHpBar->SetColor(GetHpColor(fraction));
    imgIcon->SetColor(currentHP > 0 ? host::Color() : deadColor);
}

void CharStateDisplay::CharacterAddBuffOrUpdate(const BattleDisplayBuff& record) {
    const SkillTypeData* const skillType =
        Service<StaticDataContainer>().GetSkillTypeData(record.skillTypeId);
    if (!isActive || !skillType || skillType->group == Def::SkillTypeGroup::DeathATK ||
        skillType->group == Def::SkillTypeGroup::SuicideATK) {
        return;
    }
    UICharDisplayBuff& display = GetBuffDisplay(skillType->group);
    if (record.level != 0 && record.duration != 0) {
        display.GetNode().SetActive(true);
        display.AddBuff(record, skillType->group);
    } else {
        display.RemoveBuff(record);
    }
}

UICharDisplayBuff& CharStateDisplay::GetBuffDisplay(Def::SkillTypeGroup group) const {
    switch (group) {
        case Def::SkillTypeGroup::PoisonATK:
        case Def::SkillTypeGroup::ParalysisATK:
        case Def::SkillTypeGroup::ConfusionATK:
        case Def::SkillTypeGroup::DeathATK:
        case Def::SkillTypeGroup::SuicideATK:
            return *buffStatus;
        default:
            return *buff;
    }
}

void CharStateDisplay::ClearAllBuff() {
    buffStatus->Clear();
    buff->Clear();
}

}  // namespace ruvo
