#include "creatures/info/GameCharacterInfoLayer.h"

#include <algorithm>

#include "app/model/AnalyticsRecords.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "connection/model/ServerLink.h"
#include "creatures/AttributeInfoHUD.h"
#include "creatures/UseLpPotionHUD.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Formulas.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Creatures.h"
#include "player/model/ProfileManager.h"
#include "tutorial/model/PopupTutorialMgr.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/resources/SoundManager.h"
#include "ui/screens/UIHolder.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {

namespace {

constexpr auto potionTutorial = PopupTutorialMgr::PopupTutorialType::UseLpPotion;

}  // namespace

void Def::PushCharacterInfoLayer(UIHolder& ui, std::shared_ptr<Ruvo> current,
                                 const RuvoList& sortList, bool ispreview) {
    using Screen = ruvo::GameCharacterInfoLayer;
    ui.Push(GameCharacterInfoLayer, {{Screen::SetDataSelectRuvo, std::move(current)},
                                     {Screen::SetDataSortedList, sortList},
                                     {Screen::SetPreviewZoomable, ispreview}});
}

void GameCharacterInfoLayer::OnCreated() {
    UIBaseView::OnCreated();
    zoomedOutBottomOffset = charPreview->OffsetMin().y;
    narrowExpBarWidth = expBarTransform->Width();
    Listen(levelUpButton->Clicked, [this] { OnClickLevelUp(); });
    Listen(previousButton->Clicked, [this] { ChangeCurrentRuvo(-1); });
    Listen(btnNext->Clicked, [this] { ChangeCurrentRuvo(1); });
    Listen(zoomButton->Clicked, [this] { ZoomRuvo(); });
    Listen(btnInfo->Clicked, [] { OpenPopup<AttributeInfoHUD>(); });
    Listen(lpButton->Clicked, [this] {
        if (selectedRuvo) Def::PushUseLpPotionHUD(*selectedRuvo);
    });
    Listen(zoomAnimation->OnMovingCallback, [this](float zoom) { OnZoomChanged(zoom); });
    Listen(zoomAnimation->OnMoveEndCallback, [this] {
        isZoomed = !isZoomed;
        RefreshZoomIcon();
        GetAlphaComponent().SetBlocksRaycasts(true);
    });
    expBar->OnBarUpdate = [this](float fill) { OnExpBarUpdate(fill); };
}

void GameCharacterInfoLayer::SetData(const Dictionary& data) {
    if (auto ruvo = data.Get(SetDataSelectRuvo)) {
        selectedRuvo = std::move(*ruvo);
    }
    sortRuvo = data.Get(SetDataSortedList).value_or(RuvoList());
    isZoomable = data.Get(SetPreviewZoomable).value_or(isZoomable);
}

void GameCharacterInfoLayer::Show() {
    UIBaseView::Show();
    setContent();
}

void GameCharacterInfoLayer::OnViewDidHide() {
    EngineAnalyticsManager::Instance().PushRecordingEvent<PetLvUpAnalytics>();
}

void GameCharacterInfoLayer::OnEnabled() {
    Player& me = Me();
    ListenWhileEnabled(me.OnPlayerPropertyChanged,
                       [this](PlayerProperty, int32_t) { AnimateExpGain(); });
    ListenWhileEnabled(me.Ruvos().OnRuvoChanged, [this](const RuvoList& changed) {
        const auto isShown = [&](const auto& ruvo) { return ruvo->UID() == selectedRuvo->UID(); };
        if (!selectedRuvo || std::ranges::none_of(changed, isShown)) return;
        attributes->setRuvo(selectedRuvo);
        RefreshLp();
        auto& lessons = Service<PopupTutorialMgr>();
        if (lessons.IsStartingTutorial() && !lessons.IsFinish(potionTutorial)) {
            lessons.ShowCurrentTutorialUi(potionTutorial);
        }
    });
}

void GameCharacterInfoLayer::setContent() {
    if (!selectedRuvo) return;
    const Ruvo& ruvo = *selectedRuvo;
    name->setRuvo(ruvo, isZoomable);
    skills->UpdateView(ruvo.IsHideDetail() ? std::vector<int32_t>() : ruvo.SkillList());
    previewBackground->SetColor(Def::GetNatureColor(ruvo.RuvoData().nature, false));
    if (IsHatched(ruvo)) ruvoWindow->SetRuvo(selectedRuvo);

    isZoomed = false;
    RefreshZoomIcon();
    zoomAnimation->OnMoving(0);
    OnZoomChanged(0);
    GetAlphaComponent().SetBlocksRaycasts(true);
    UpdateVisibleParts();
    RefreshView();
    RefreshLp();
    RefreshPagingButtons();
    StartPotionTutorial();
}

void GameCharacterInfoLayer::StartPotionTutorial() const {
    // Players can still page through the creatures while the screen fades out. This must not start
    // a tutorial.
    if (Holder()->Current() != this) return;
    const bool canUsePotion = !isZoomable && IsHatched(*selectedRuvo) && IsCharacterOwned();
    if (canUsePotion && selectedRuvo->LP() == 0)
        Service<PopupTutorialMgr>().StartLesson(potionTutorial);
}

void GameCharacterInfoLayer::UpdateVisibleParts() {
    const bool isHatched = IsHatched(*selectedRuvo);
    modelContainer->SetActive(isHatched);
    portraitContainer->SetActive(!isHatched);
    if (!isHatched) {
        icon->ShowEgg(selectedRuvo->FindEggRate());
        // Moves the egg below its name.
        icon->SetLayout({.position = {0, -40, 0}, .scale = Vector3(0.8f)});
    }

    const bool hasLevel = isHatched && !isZoomable;
    for (host::Node* const part : {&*card, &*level, &txtExp->GetNode(), &expBar->GetNode()}) {
        part->SetActive(hasLevel);
    }
    zoomButton->GetNode().SetActive(isHatched && isZoomable);
    lpButton->GetNode().SetActive(!isZoomable);
    lpButton->SetInteractable(isHatched && IsCharacterOwned());
}

void GameCharacterInfoLayer::OnFrame() {
    if (!ruvoWindow->IsModelMissing() || portraitContainer->IsActive()) return;
    portraitContainer->SetActive(true);
    icon->SetRuvo(selectedRuvo->SpeciesId());
    icon->SetLayout(selectedRuvo->RuvoData().infoDisplay);
}

void GameCharacterInfoLayer::RefreshView() {
    const Ruvo& ruvo = *selectedRuvo;
    const RuvoData& species = ruvo.RuvoData();
    levelUpState = LevelUp::None;
    displayedExp = ruvo.Exp();
    const int32_t start = species.GetRequiredExp(ruvo.Level());
    expToNextLevel = species.GetRequiredExp(ruvo.Level() + 1) - start;
    expBar->SetData(displayedExp, displayedExp, species.expType);
    txtLv->SetText(std::to_string(ruvo.Level()));
    txtExp->SetText(expToNextLevel > 0 ? Format("EXP {0}/{1}", displayedExp - start, expToNextLevel)
                                       : Format("EXP {0}", LanguageMgr::getText("common/max")));
    attributes->setRuvo(selectedRuvo);
    RefreshLevelUpButton();
}

void GameCharacterInfoLayer::RefreshLevelUpButton() {
    levelUpCost = Def::FindLevelUpCost(selectedRuvo->RuvoData(), selectedRuvo->Exp()).value_or(0);
    const bool canLevelUp =
        levelUpCost > 0 && !isZoomable && IsCharacterOwned() && IsHatched(*selectedRuvo);
    levelUpButton->GetNode().SetActive(canLevelUp);
    // Without the button, the bar and its text take up the full width of the card.
    constexpr float fullWidth = 488;
    for (host::RectTransform* const part : {&*expTextTransform, &*expBarTransform}) {
        part->SetSize({canLevelUp ? narrowExpBarWidth : fullWidth, part->Height()});
    }
    levelUpButton->SetInteractable(true);
}

void GameCharacterInfoLayer::RefreshLp() {
    lpText->SetText(std::to_string(selectedRuvo->LP()));
    maxLpText->SetText(std::to_string(selectedRuvo->MaxLP()));
}

void GameCharacterInfoLayer::RefreshPagingButtons() {
    const auto current = std::ranges::find(sortRuvo, selectedRuvo);
    const bool isListed = current != sortRuvo.end();
    previousButton->GetNode().SetActive(isListed && current != sortRuvo.begin());
    btnNext->GetNode().SetActive(isListed && current + 1 != sortRuvo.end());
}

bool GameCharacterInfoLayer::IsCharacterOwned() const {
    return Me().Ruvos().hasRuvo(selectedRuvo->UID());
}

void GameCharacterInfoLayer::ChangeCurrentRuvo(int offset) {
    const auto current = std::ranges::find(sortRuvo, selectedRuvo);
    const auto next = (current == sortRuvo.end() ? -1 : current - sortRuvo.begin()) + offset;
    if (next < 0 || next >= std::ssize(sortRuvo)) return;
    selectedRuvo = sortRuvo[static_cast<std::size_t>(next)];
    setContent();
}

void GameCharacterInfoLayer::OnClickLevelUp() {
    if (!Def::CanPay(Def::CurrencyType::Coins, levelUpCost)) return;
    const std::string question = Format(LanguageMgr::getText("charInfo/levelUpConfirm"),
                                        LanguageMgr::GetNumberString(levelUpCost),
                                        Def::GetCurrencyName(Def::CurrencyType::Coins)) +
                                 "\n" + Def::GetBalanceText(Def::CurrencyType::Coins);
    ShowConfirmation(*this, "charInfo/title", question, [this] { SendLevelUpRequest(); });
}

void GameCharacterInfoLayer::SendLevelUpRequest() {
    const Ruvo& ruvo = *selectedRuvo;
    const bool isSent = Service<ServerLink>().send(C2SRuvoLevelUp::Build(levelUpCost, ruvo.UID()),
                                                   *this, [this] { RefreshView(); });
    if (!isSent) return;
    EngineAnalyticsManager::Instance().GetRecordingEvent<PetLvUpAnalytics>().AddLvUpDataQ(
        ruvo.UID(), ruvo.SpeciesId(), ruvo.Exp(), levelUpCost);
    levelUpState = LevelUp::Pending;
    levelUpButton->SetInteractable(false);
}

void GameCharacterInfoLayer::AnimateExpGain() {
    if (!selectedRuvo || selectedRuvo->Exp() <= displayedExp) return;
    expBar->SetData(displayedExp, selectedRuvo->Exp(), selectedRuvo->RuvoData().expType, {},
                    [this](bool isAnimationEnd) { OnExpBarEnd(isAnimationEnd); });
    displayedExp = selectedRuvo->Exp();
    expBar->PlayAnimation();
}

void GameCharacterInfoLayer::OnExpBarUpdate(float fill) {
    const int32_t displayedProgress = Ceil(fill * static_cast<float>(expToNextLevel));
    txtExp->SetText(Format("EXP {0}/{1}", displayedProgress, expToNextLevel));
}

void GameCharacterInfoLayer::OnExpBarEnd(bool isAnimationEnd) {
    if (!isAnimationEnd) return;
    if (levelUpState == LevelUp::Pending) {
        levelUpEffect->Play();
        SoundManager::Instance().PlaySoundEffect(Def::SoundID::UI_PetLvUp, 0);
        LevelUpAttr();
    }
    RefreshView();
}

void GameCharacterInfoLayer::LevelUpAttr() {
    constexpr float seconds = 0.3f;
    for (auto* const value : attributes->GetNode().GetAllInChildren<RuvoAttributeBasicUICell>()) {
        host::Node& text = *value->GetNode().Find("BgR/txtValue");
        // Stops the previous shake and resets the scale, because shakes start from the current
        // scale.
        host::StopTweens(text);
        text.transform.SetScale(Vector3(1));
        host::Play(host::ShakeScale(text, 1, seconds));
    }
}

void GameCharacterInfoLayer::ZoomRuvo() {
    GetAlphaComponent().SetBlocksRaycasts(false);
    zoomAnimation->Play(!isZoomed);
}

void GameCharacterInfoLayer::RefreshZoomIcon() {
    zoomIcon->SetSprite(isZoomed ? sprZoomOut : sprZoomIn);
}

void GameCharacterInfoLayer::OnZoomChanged(float zoom) {
    ruvoWindow->SetZoom(zoom);
    // When zoomed in, the window covers the whole screen, with a margin for notches and its round
    // corners.
    constexpr float zoomedInBottomOffset = -160;
    charPreview->SetOffsets(
        {charPreview->OffsetMin().x, glm::mix(zoomedOutBottomOffset, zoomedInBottomOffset, zoom)},
        charPreview->OffsetMax());
}

}  // namespace ruvo
