#include "battle/hud/CharacterGUI.h"

namespace ruvo {

using Slot = Def::MainGameTeamLocator;

void CharacterGUI::Init(MainGameMgr& value) {
    battle = &value;
    const auto onClick = [this](CharStateDisplay& bar) { OnClickIcon(bar); };
    for (const Bars* const bars : {&charStateList, &charStateList_enemy}) {
        for (const auto& bar : *bars) bar->SetOnClickListener(onClick);
    }
    bossState_enemy->SetOnClickListener(onClick);
    ShowAllCharState(false);
}

void CharacterGUI::ShowAllCharState(bool isShow) {
    const bool isBossFight = IsBossFight();
    for (const auto& bar : charStateList) bar->GetNode().SetActive(isShow);
    for (const auto& bar : charStateList_enemy) bar->GetNode().SetActive(isShow && !isBossFight);
    bossState_enemy->GetNode().SetActive(isShow && isBossFight);
}

void CharacterGUI::SetActiveAllCharState() {
    Battle& rules = battle->GetBattle();
    const auto show = [](const Bars& bars, const ZeqCharacterControlManager& team) {
        for (std::size_t i = 0; i < bars.size(); ++i) {
            bars[i]->SetActive(team.GetCharacterByPos(Slot(i)) != nullptr);
        }
    };
    show(charStateList, rules.selfTeam);
    if (IsBossFight()) {
        bossState_enemy->SetActive(GetCharacterBoss() != nullptr);
    } else {
        show(charStateList_enemy, rules.enemyTeam);
    }
    UpdateAllCharDisplayPos();
}

ZeqCharacter* CharacterGUI::GetCharacterBoss() const {
    for (ZeqCharacter* const one : battle->GetBattle().enemyTeam.AllCharacters()) {
        if (one->IsBoss()) return one;
    }
    return nullptr;
}

CharStateDisplay& CharacterGUI::GetDisplay(const ZeqCharacter& c) const {
    return c.IsBoss() ? *bossState_enemy : GetDisplay(c.TeamSide(), c.CurrentLocator());
}

CharStateDisplay& CharacterGUI::GetDisplay(Def::TeamSide side, Slot pos) const {
    const Bars& bars = side == Def::TeamSide::Enemy ? charStateList_enemy : charStateList;
    return *bars.at(static_cast<std::size_t>(pos));
}

void CharacterGUI::InitStateDisplay(const ZeqCharacter& c, float hp) {
    CharStateDisplay& bar = GetDisplay(c);
    bar.ClearAllBuff();
    bar.Init(c.MaxHP(), true, c.PetID());
    bar.SetCurrentHp(hp);
    // The display may have grown, because the displays of empty slots are smaller.
    UpdateAllCharDisplayPos();
}

void CharacterGUI::ChangeHpBarValue(const ZeqCharacter& c, float damage) {
    CharStateDisplay& bar = GetDisplay(c);
    bar.ChangeHp_ByDamage(damage);
    if (c.IsDead()) bar.ClearAllBuff();
}

void CharacterGUI::ChangeHpBarValue(const ZeqCharacter& c) {
    GetDisplay(c).ChangeHp(c.HP());
}

void CharacterGUI::AddOrUpdateBuffDisplay(const ZeqCharacter& c, const BattleDisplayBuff& buff) {
    // The same step may give a creature a buff and defeat it.
    if (!c.IsDead()) GetDisplay(c).CharacterAddBuffOrUpdate(buff);
}

void CharacterGUI::RemoveCharState(const ZeqCharacter& c) {
    CharStateDisplay& bar = GetDisplay(c);
    if (c.TeamSide() == Def::TeamSide::Enemy) bar.SetActive(false);
    if (&bar == currentSelecting.Get()) currentSelecting = nullptr;
    bar.ClearAllBuff();
    UpdateAllCharDisplayPos();
}

void CharacterGUI::UpdateSelectTarget(const ZeqCharacter* c) {
    if (currentSelecting) currentSelecting->SetTargetActive(false);
    currentSelecting = c ? &GetDisplay(*c) : nullptr;
    if (currentSelecting) currentSelecting->SetTargetActive(true);
}

void CharacterGUI::OnClickIcon(CharStateDisplay& bar) {
    if (battle->CurrentGameState() != MainGameMgr::GameState::Input) return;
    ZeqCharacter* chosen = nullptr;
    if (&bar == bossState_enemy.Get()) chosen = GetCharacterBoss();
    for (std::size_t i = 0; i < charStateList_enemy.size(); ++i) {
        if (&bar == charStateList_enemy[i].Get()) {
            chosen = battle->GetBattle().enemyTeam.GetCharacterByPos(Slot(i));
        }
    }
    if (chosen) DoSelectCharacter(*chosen);
}

void CharacterGUI::DoSelectCharacter(ZeqCharacter& c) {
    battle->OnSelectTargetChange(c, &GetDisplay(c) != currentSelecting.Get());
}

void CharacterGUI::UpdateAllCharDisplayPos() {
    const auto width = [](const host::RectTransform& rect) {
        return rect.Width() * rect.GetNode().transform.Scale().x;
    };
    const auto line = [&](const Bars& bars, std::array<Slot, 3> order, float direction) {
        const auto rectOf = [&](Slot slot) {
            return host::RectTransform::Of(&bars[static_cast<std::size_t>(slot)]->GetNode());
        };
        host::RectTransform &first = *rectOf(order[0]), &middle = *rectOf(order[1]),
                            &last = *rectOf(order[2]);
        const auto standBeside = [&](const host::RectTransform& before, host::RectTransform& rect) {
            rect.SetAnchoredPosition({before.AnchoredPosition().x + direction * width(before),
                                      rect.AnchoredPosition().y});
        };
        standBeside(first, middle);
        standBeside(middle, last);
        // Keeps the middle display in place, even if another one is missing.
        auto& row = *host::RectTransform::Of(first.GetNode().Parent());
        row.SetAnchoredPosition({direction * (row.Width() / 2 - width(first) - width(middle) / 2),
                                 row.AnchoredPosition().y});
    };
    line(charStateList, {Slot::Left, Slot::Mid, Slot::Right}, 1);
    if (!IsBossFight()) line(charStateList_enemy, {Slot::Right, Slot::Mid, Slot::Left}, -1);
}

}  // namespace ruvo
