#include "battle/hud/CharacterGUI.h"

namespace ruvo {

using Slot = Def::MainGameTeamLocator;

void CharacterGUI::Init(MainGameMgr& value) {
    gameMgr = &value;
    const auto onClick = [this](CharStateDisplay& display) { OnClickIcon(display); };
    for (const StatusDisplays* const displays : {&charStateList, &charStateList_enemy}) {
        for (const auto& display : *displays) display->SetOnClickListener(onClick);
    }
    bossState_enemy->SetOnClickListener(onClick);
    ShowAllCharState(false);
}

void CharacterGUI::ShowAllCharState(bool isVisible) {
    const bool isBossFight = IsBossFight();
    for (const auto& display : charStateList) display->GetNode().SetActive(isVisible);
    for (const auto& display : charStateList_enemy)
        display->GetNode().SetActive(isVisible && !isBossFight);
    bossState_enemy->GetNode().SetActive(isVisible && isBossFight);
}

void CharacterGUI::SetActiveAllCharState() {
    Battle& battleState = gameMgr->GetBattle();
    const auto show = [](const StatusDisplays& displays, const ZeqCharacterControlManager& team) {
        for (std::size_t i = 0; i < displays.size(); ++i) {
            displays[i]->SetActive(team.GetCharacterByPos(Slot(i)) != nullptr);
        }
    };
    show(charStateList, battleState.selfTeam);
    if (IsBossFight()) {
        bossState_enemy->SetActive(GetCharacterBoss() != nullptr);
    } else {
        show(charStateList_enemy, battleState.enemyTeam);
    }
    UpdateAllCharDisplayPos();
}

ZeqCharacter* CharacterGUI::GetCharacterBoss() const {
    for (ZeqCharacter* const character : gameMgr->GetBattle().enemyTeam.AllCharacters()) {
        if (character->IsBoss()) return character;
    }
    return nullptr;
}

CharStateDisplay& CharacterGUI::GetDisplay(const ZeqCharacter& character) const {
    return character.IsBoss() ? *bossState_enemy
                              : GetDisplay(character.TeamSide(), character.CurrentLocator());
}

CharStateDisplay& CharacterGUI::GetDisplay(Def::TeamSide side, Slot slot) const {
    const StatusDisplays& displays =
        side == Def::TeamSide::Enemy ? charStateList_enemy : charStateList;
    return *displays.at(static_cast<std::size_t>(slot));
}

void CharacterGUI::InitStateDisplay(const ZeqCharacter& character, float hp) {
    CharStateDisplay& display = GetDisplay(character);
    display.ClearAllBuff();
    display.Init(character.MaxHP(), true, character.PetID());
    display.SetCurrentHp(hp);
    // The display may have grown, because the displays of empty slots are smaller.
    UpdateAllCharDisplayPos();
}

void CharacterGUI::ChangeHpBarValue(const ZeqCharacter& character, float damage) {
    CharStateDisplay& display = GetDisplay(character);
    display.ChangeHp_ByDamage(damage);
    if (character.IsDead()) display.ClearAllBuff();
}

void CharacterGUI::ChangeHpBarValue(const ZeqCharacter& character) {
    GetDisplay(character).ChangeHp(character.HP());
}

void CharacterGUI::AddOrUpdateBuffDisplay(const ZeqCharacter& character,
                                          const BattleDisplayBuff& buff) {
    // The same step may both buff and defeat a creature.
    if (!character.IsDead()) GetDisplay(character).CharacterAddBuffOrUpdate(buff);
}

void CharacterGUI::RemoveCharState(const ZeqCharacter& character) {
    CharStateDisplay& display = GetDisplay(character);
    if (character.TeamSide() == Def::TeamSide::Enemy) display.SetActive(false);
    if (&display == currentSelecting.Get()) currentSelecting = nullptr;
    display.ClearAllBuff();
    UpdateAllCharDisplayPos();
}

void CharacterGUI::UpdateSelectTarget(const ZeqCharacter* character) {
    if (currentSelecting) currentSelecting->SetTargeted(false);
    currentSelecting = character ? &GetDisplay(*character) : nullptr;
    if (currentSelecting) currentSelecting->SetTargeted(true);
}

void CharacterGUI::OnClickIcon(CharStateDisplay& display) {
    if (gameMgr->CurrentGameState() != MainGameMgr::GameState::Input) return;
    ZeqCharacter* target = nullptr;
    if (&display == bossState_enemy.Get()) target = GetCharacterBoss();
    for (std::size_t i = 0; i < charStateList_enemy.size(); ++i) {
        if (&display == charStateList_enemy[i].Get()) {
            target = gameMgr->GetBattle().enemyTeam.GetCharacterByPos(Slot(i));
        }
    }
    if (target) DoSelectCharacter(*target);
}

void CharacterGUI::DoSelectCharacter(ZeqCharacter& character) {
    gameMgr->OnSelectTargetChange(character, &GetDisplay(character) != currentSelecting.Get());
}

void CharacterGUI::UpdateAllCharDisplayPos() {
    const auto getWidth = [](const host::RectTransform& rect) {
        return rect.Width() * rect.GetNode().transform.Scale().x;
    };
    const auto arrangeRow = [&](const StatusDisplays& displays, std::array<Slot, 3> order,
                                float direction) {
        const auto getRect = [&](Slot slot) {
            return host::RectTransform::Of(&displays[static_cast<std::size_t>(slot)]->GetNode());
        };
        host::RectTransform &first = *getRect(order[0]), &middle = *getRect(order[1]),
                            &last = *getRect(order[2]);
        const auto placeBeside = [&](const host::RectTransform& previous,
                                     host::RectTransform& rect) {
            rect.SetAnchoredPosition(
                {previous.AnchoredPosition().x + direction * getWidth(previous),
                 rect.AnchoredPosition().y});
        };
        placeBeside(first, middle);
        placeBeside(middle, last);
        // Keeps the middle display in place, even if another one is missing.
        auto& row = *host::RectTransform::Of(first.GetNode().Parent());
        row.SetAnchoredPosition(
            {direction * (row.Width() / 2 - getWidth(first) - getWidth(middle) / 2),
             row.AnchoredPosition().y});
    };
    arrangeRow(charStateList, {Slot::Left, Slot::Mid, Slot::Right}, 1);
    if (!IsBossFight()) arrangeRow(charStateList_enemy, {Slot::Right, Slot::Mid, Slot::Left}, -1);
}

}  // namespace ruvo
