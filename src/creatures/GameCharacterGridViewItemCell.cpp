#include "creatures/GameCharacterGridViewItemCell.h"

#include <stdexcept>

#include "base/Services.h"
#include "base/Text.h"
#include "creatures/model/BattleCharacters.h"
#include "definitions/Icons.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Creatures.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

namespace {

constexpr std::string_view cellTemplate = "Prefab/Cell/CharacterGridViewItem";
/// The reference width of a cell, at which its content has a scale of 1.
constexpr float refSizeX = 253;

}  // namespace

void GameCharacterGridViewItemCell::OnCreated() {
    GridViewItem::OnCreated();
    SetActiveNew(false);
    ResetDisplay();
    OnChangeDisplayType();
    OnSizeChanged();
}

void GameCharacterGridViewItemCell::OnSizeChanged() {
    const Vector3 scale(rectTransform().Width() / refSizeX);
    for (const char* kind : {"child", "Eggchild", "Jailchild", "Itemchild"}) {
        if (host::Node* const part = GetNode().Find(kind)) part->transform.SetScale(scale);
    }
}

void GameCharacterGridViewItemCell::setData(std::shared_ptr<Ruvo> ruvo,
                                            Def::SortingOptions sortOption, bool ignoreStatus) {
    cacheRuvo = std::move(ruvo);
    if (!cacheRuvo) {
        SetCharType(CharType::Ruvo);
        SetUnknownSelectedRuvo(false);
        return;
    }
    setRuvoStaticData(cacheRuvo->RuvoData());
    ChangeTextMode(sortOption);
    if (ignoreStatus) return;
    if (cacheRuvo->Status() == RuvoStatus::kLocateAuctions) SetAuction(true);
    if (cacheRuvo->Status() == RuvoStatus::kKidnapped) SetKidnapped(true);
}

void GameCharacterGridViewItemCell::setRuvoStaticData(const RuvoData& ruvodata) {
    SetCharType(CharType::Ruvo);
    ChangeTextMode(TextMode::none);
    imgBgUnknown->SetActive(false);
    imgIcon->SetSprite(Def::GetBattleRuvoIcon(ruvodata.id));
    imgIcon->SetEnabled(imgIcon->GetSprite() != nullptr);
    imgBg->SetColor(Def::GetNatureColor(ruvodata.nature, false));
    imgNature->SetSprite(Def::GetNatureIcon(ruvodata.nature));
}

void GameCharacterGridViewItemCell::setRuvoStaticData(int32_t speciesId) {
    const RuvoData* const species = Service<StaticDataContainer>().GetRuvoData().Find(speciesId);
    if (species) {
        setRuvoStaticData(*species);
    } else {
        SetCharType(CharType::Ruvo);
        SetUnknownSelectedRuvo(true);
    }
}

void GameCharacterGridViewItemCell::SetJailRuvo(const Ruvo* captive) {
    if (!jailChild) return;
    SetCharType(CharType::Jail);
    jailChild->SetData(captive);
}

void GameCharacterGridViewItemCell::SetJailRuvo(int32_t speciesId) {
    if (!jailChild) return;
    SetCharType(CharType::Jail);
    const bool isKnown = Service<StaticDataContainer>().GetRuvoData().Find(speciesId);
    jailChild->SetUnknown(!isKnown);
    if (isKnown) jailChild->SetData(speciesId);
}

void GameCharacterGridViewItemCell::SetEggData(int32_t grade) {
    if (!eggChild) return;
    SetCharType(CharType::Egg);
    eggChild->SetData(grade);
}

void GameCharacterGridViewItemCell::SetEggData(const Ruvo* egg) {
    if (!eggChild) return;
    SetCharType(CharType::Egg);
    eggChild->SetData(egg);
}

void GameCharacterGridViewItemCell::SetItemData(int32_t itemId, bool displayname) {
    if (!itemChild) return;
    SetCharType(CharType::Item);
    itemChild->SetData(itemId);
    itemChild->setItemNameVisible(displayname);
}

void GameCharacterGridViewItemCell::SetCharType(CharType type) {
    mode = type;
    OnChangeDisplayType();
    ResetDisplay();
}

void GameCharacterGridViewItemCell::OnChangeDisplayType() {
    childRect->SetActive(mode == CharType::Ruvo);
    if (eggChild) eggChild->GetNode().SetActive(mode == CharType::Egg);
    if (jailChild) jailChild->GetNode().SetActive(mode == CharType::Jail);
    if (itemChild) itemChild->GetNode().SetActive(mode == CharType::Item);
}

GameCharacterCellPart* GameCharacterGridViewItemCell::GetCurrentPart() const {
    switch (mode) {
        case CharType::Egg:
            return eggChild.Get();
        case CharType::Jail:
            return jailChild.Get();
        case CharType::Item:
            return itemChild.Get();
        default:
            return nullptr;
    }
}

void GameCharacterGridViewItemCell::ResetDisplay() {
    currentDisplayStatus = DisplayStatus::none;
    isActive = true;
    ActiveGrayImage(false);
    if (auto* const other = GetCurrentPart()) return other->SetSelected(isSelect, "");
    RefreshRectSelect();
    imgSelect->SetActive(isSelect);
    imgKidnap->SetActive(false);
    rectNew->SetActive(false);
    imgEgg->GetNode().SetActive(false);
    imgIcon->GetNode().SetActive(true);
    imgUnknown->SetActive(false);
}

void GameCharacterGridViewItemCell::ActiveGrayImage(bool value) {
    if (auto* const other = GetCurrentPart()) {
        return other->SetGray(value && (isSelect || mode == CharType::Item));
    }
    imgGray->SetActive(value || isSelect || !isActive ||
                       currentDisplayStatus != DisplayStatus::none);
}

void GameCharacterGridViewItemCell::RefreshRectSelect() {
    rectSelect->SetActive(isSelect || currentDisplayStatus != DisplayStatus::none);
    switch (currentDisplayStatus) {
        case DisplayStatus::none:
            break;
        case DisplayStatus::OnTeam:
            txtSelCount->SetText(LanguageMgr::getText("common/onTeam"));
            break;
        case DisplayStatus::Kidnapped:
            txtSelCount->SetText(LanguageMgr::getText("common/kidnapping"));
            break;
        case DisplayStatus::OnMarket:
            txtSelCount->SetText(LanguageMgr::getText("common/selling"));
            break;
    }
}

void GameCharacterGridViewItemCell::SetKidnapped(bool value) {
    ResetDisplay();
    if (value) currentDisplayStatus = DisplayStatus::Kidnapped;
    imgKidnap->SetActive(IsKidnap());
    ActiveGrayImage(IsKidnap());
    RefreshRectSelect();
}

void GameCharacterGridViewItemCell::SetAuction(bool active) {
    ResetDisplay();
    if (active) currentDisplayStatus = DisplayStatus::OnMarket;
    ActiveGrayImage(active);
    RefreshRectSelect();
}

void GameCharacterGridViewItemCell::SetOnTeam(bool value) {
    if (isSelect) return;
    if (value) currentDisplayStatus = DisplayStatus::OnTeam;
    ActiveGrayImage(value);
    if (mode == CharType::Ruvo) RefreshRectSelect();
}

void GameCharacterGridViewItemCell::SetActive(bool value) {
    isActive = value;
    ActiveGrayImage(!value);
}

void GameCharacterGridViewItemCell::SetSelected(bool value, int32_t count) {
    if (value && !isActive) return;
    const std::string text =
        count == -1 ? LanguageMgr::getText("common/selecting") : std::to_string(count);
    isSelect = value;
    ActiveGrayImage(value);
    if (auto* const other = GetCurrentPart()) return other->SetSelected(isSelect, text);
    if (isSelect) txtSelCount->SetText(text);
    // Replaces the number with the status if the creature is unavailable.
    RefreshRectSelect();
    imgSelect->SetActive(isSelect);
}

void GameCharacterGridViewItemCell::SetUnknownSelectedRuvo(bool value) {
    const bool isUnavailable = currentDisplayStatus != DisplayStatus::none;
    ResetDisplay();
    if (mode == CharType::Item) return;
    if (auto* const other = GetCurrentPart()) return other->SetUnknown(value);
    // An unavailable creature stays grey, but its status label is hidden.
    ActiveGrayImage(isUnavailable);
    if (value) imgNature->SetSprite(Def::GetNatureIcon(Def::Nature::Total));
    imgBgUnknown->SetActive(value);
    imgUnknown->SetActive(value);
    imgIcon->GetNode().SetActive(!value);
    rectStatus->SetActive(!value);
}

void GameCharacterGridViewItemCell::ShowEggGrade() {
    const int32_t grade = cacheRuvo->FindEggRate();
    imgEgg->SetSprite(Def::GetEggIcon(grade));
    imgEgg->GetNode().SetActive(grade > 1);
}

void GameCharacterGridViewItemCell::ChangeTextMode(Def::SortingOptions sortOption) {
    using enum Def::SortingOptions;
    if (sortOption < Level || sortOption > Power) return;
    // `Time` also shows the level. All other options have the same values in `TextMode`.
    const bool isLevel = sortOption == Level || sortOption == Time;
    ChangeTextMode(isLevel ? TextMode::Level : static_cast<TextMode>(sortOption));
}

void GameCharacterGridViewItemCell::ChangeTextMode(TextMode textMode) {
    currentTextMode = textMode;
    UpdateText();
}

void GameCharacterGridViewItemCell::UpdateText() {
    rectStatus->SetActive(currentTextMode != TextMode::none);
    if (currentTextMode != TextMode::none) txtStatus->SetText(GetStatusText());
}

std::string GameCharacterGridViewItemCell::GetStatusText() const {
    if (currentTextMode == TextMode::Kidnapped) return LanguageMgr::getText("common/kidnapping");
    if (currentTextMode == TextMode::Selected) return LanguageMgr::getText("common/selecting");
    if (!cacheRuvo) return txtStatus->GetText();
    const Ruvo& ruvo = *cacheRuvo;
    switch (currentTextMode) {
        case TextMode::Level:
            return Format("<size=28>{0}</size> {1}", "Lv", ruvo.Level());
        case TextMode::HP:
            return std::to_string(ruvo.HP());
        case TextMode::AD:
            return std::to_string(ruvo.Attack());
        case TextMode::AP:
            return std::to_string(ruvo.AbilityAttack());
        case TextMode::AR:
            return std::to_string(ruvo.Defense());
        case TextMode::MR:
            return std::to_string(ruvo.AbilityDefense());
        case TextMode::LP:
            return Format("{0}/{1}", ruvo.LP(), ruvo.MaxLP());
        case TextMode::Power:
            return std::to_string(Def::GetBattleValue(ruvo));
        case TextMode::AlbumNumber:
            return Format("<size=28>No. {0:000}</size>", ruvo.RuvoData().albumNumber);
        default:
            return "";
    }
}

host::Node* Def::CreateGameCell(std::string_view path, host::RectTransform& parent,
                                Vector2 anchorMin, Vector2 anchorMax, Vector2 pivot) {
    const host::Node* const original = GetAssetsUtils::GetTemplate(path);
    if (!original) return nullptr;
    host::Node& cell = Clone(*original, &parent.GetNode());
    auto& rect = *host::RectTransform::Of(&cell);
    rect.SetAnchors(anchorMin, anchorMax);
    rect.SetPivot(pivot);
    rect.SetAnchoredPosition(Vector2(0));
    rect.SetSize(parent.Size());
    return &cell;
}

GameCharacterGridViewItemCell& Def::CreateGameCharacterGridViewItemCell(host::RectTransform& parent,
                                                                        Vector2 anchorMin,
                                                                        Vector2 anchorMax,
                                                                        Vector2 pivot) {
    const host::Node* const node =
        CreateGameCell(cellTemplate, parent, anchorMin, anchorMax, pivot);
    auto* const cell = node ? node->Get<GameCharacterGridViewItemCell>() : nullptr;
    if (!cell) throw std::logic_error("The creature cell template is missing");
    return *cell;
}

}  // namespace ruvo
