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
    zoomedOutBottom = charPreview->OffsetMin().y;
    narrowBarWidth = expBarTransform->Width();
    Listen(btnLevelUp->Clicked, [this] { OnClickLevelUp(); });
    Listen(btnPrevious->Clicked, [this] { ChangeCurrentRuvo(-1); });
    Listen(btnNext->Clicked, [this] { ChangeCurrentRuvo(1); });
    Listen(btnZoom->Clicked, [this] { ZoomRuvo(); });
    Listen(btnInfo->Clicked, [] { OpenPopup<AttributeInfoHUD>(); });
    Listen(btnLp->Clicked, [this] {
        if (selectedRuvo) Def::PushUseLpPotionHUD(*selectedRuvo);
    });
    Listen(zoomSlide->OnMovingCallback, [this](float zoom) { OnZooming(zoom); });
    Listen(zoomSlide->OnMoveEndCallback, [this] {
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
    if (IsHatched(ruvo)) window->SetRuvo(selectedRuvo);

    isZoomed = false;
    RefreshZoomIcon();
    zoomSlide->OnMoving(0);
    OnZooming(0);
    GetAlphaComponent().SetBlocksRaycasts(true);
    UpdateVisibleParts();
    RefreshView();
    RefreshLp();
    RefreshPaging();
    StartPotionTutorial();
}

void GameCharacterInfoLayer::StartPotionTutorial() const {
    // Players can still page through the creatures while the screen fades out. This must not start
    // a tutorial.
    if (Holder()->Current() != this) return;
    const bool canHavePotion = !isZoomable && IsHatched(*selectedRuvo) && IsOwned();
    if (canHavePotion && selectedRuvo->LP() == 0)
        Service<PopupTutorialMgr>().StartLesson(potionTutorial);
}

void GameCharacterInfoLayer::UpdateVisibleParts() {
    const bool isHatched = IsHatched(*selectedRuvo);
    world->SetActive(isHatched);
    portrait->SetActive(!isHatched);
    if (!isHatched) {
        icon->ShowEgg(selectedRuvo->FindEggRate());
        // Moves the egg below its name.
        icon->SetLayout({.pos = {0, -40, 0}, .scale = Vector3(0.8f)});
    }

    const bool hasLevel = isHatched && !isZoomable;
    for (host::Node* const part : {&*card, &*level, &txtExp->GetNode(), &expBar->GetNode()}) {
        part->SetActive(hasLevel);
    }
    btnZoom->GetNode().SetActive(isHatched && isZoomable);
    btnLp->GetNode().SetActive(!isZoomable);
    btnLp->SetInteractable(isHatched && IsOwned());
}

void GameCharacterInfoLayer::OnFrame() {
    if (!window->IsEmpty() || portrait->IsActive()) return;
    portrait->SetActive(true);
    icon->SetRuvo(selectedRuvo->PID());
    icon->SetLayout(selectedRuvo->RuvoData().infoDisplay);
}

void GameCharacterInfoLayer::RefreshView() {
    const Ruvo& ruvo = *selectedRuvo;
    const RuvoData& species = ruvo.RuvoData();
    levelUp = LevelUp::None;
    displayedExp = ruvo.Exp();
    const int32_t start = species.GetRequiredExp(ruvo.Level());
    expToNextLevel = species.GetRequiredExp(ruvo.Level() + 1) - start;
    expBar->SetData(displayedExp, displayedExp, species.exp);
    txtLv->SetText(std::to_string(ruvo.Level()));
    txtExp->SetText(expToNextLevel > 0 ? Format("EXP {0}/{1}", displayedExp - start, expToNextLevel)
                                       : Format("EXP {0}", LanguageMgr::getText("common/max")));
    attributes->setRuvo(selectedRuvo);
    RefreshLevelBtn();
}

void GameCharacterInfoLayer::RefreshLevelBtn() {
    levelUpCost = Def::FindLevelUpCost(selectedRuvo->RuvoData(), selectedRuvo->Exp()).value_or(0);
    const bool canLevelUp = levelUpCost > 0 && !isZoomable && IsOwned() && IsHatched(*selectedRuvo);
    btnLevelUp->GetNode().SetActive(canLevelUp);
    // Without the button, the bar and its text take up the full width of the card.
    constexpr float whole = 488;
    for (host::RectTransform* const part : {&*expTransform, &*expBarTransform}) {
        part->SetSize({canLevelUp ? narrowBarWidth : whole, part->Height()});
    }
    btnLevelUp->SetInteractable(true);
}

void GameCharacterInfoLayer::RefreshLp() {
    txtLp->SetText(std::to_string(selectedRuvo->LP()));
    txtMaxLp->SetText(std::to_string(selectedRuvo->MaxLP()));
}

void GameCharacterInfoLayer::RefreshPaging() {
    const auto place = std::ranges::find(sortRuvo, selectedRuvo);
    const bool isListed = place != sortRuvo.end();
    btnPrevious->GetNode().SetActive(isListed && place != sortRuvo.begin());
    btnNext->GetNode().SetActive(isListed && place + 1 != sortRuvo.end());
}

bool GameCharacterInfoLayer::IsOwned() const {
    return Me().Ruvos().hasRuvo(selectedRuvo->UID());
}

void GameCharacterInfoLayer::ChangeCurrentRuvo(int offset) {
    const auto place = std::ranges::find(sortRuvo, selectedRuvo);
    const auto next = (place == sortRuvo.end() ? -1 : place - sortRuvo.begin()) + offset;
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
    ShowConfirmation(*this, "charInfo/title", question, [this] { SendLevelUp(); });
}

void GameCharacterInfoLayer::SendLevelUp() {
    const Ruvo& ruvo = *selectedRuvo;
    const bool isSent = Service<ServerLink>().send(C2SRuvoLevelUp::Build(levelUpCost, ruvo.UID()),
                                                   *this, [this] { RefreshView(); });
    if (!isSent) return;
    EngineAnalyticsManager::Instance().GetRecordingEvent<PetLvUpAnalytics>().AddLvUpDataQ(
        ruvo.UID(), ruvo.PID(), ruvo.Exp(), levelUpCost);
    levelUp = LevelUp::Pending;
    btnLevelUp->SetInteractable(false);
}

void GameCharacterInfoLayer::AnimateExpGain() {
    if (!selectedRuvo || selectedRuvo->Exp() <= displayedExp) return;
    expBar->SetData(displayedExp, selectedRuvo->Exp(), selectedRuvo->RuvoData().exp, {},
                    [this](bool isAnimationEnd) { OnExpBarEnd(isAnimationEnd); });
    displayedExp = selectedRuvo->Exp();
    expBar->PlayAnimation();
}

void GameCharacterInfoLayer::OnExpBarUpdate(float fill) {
    const int32_t gained = Ceil(fill * static_cast<float>(expToNextLevel));
    txtExp->SetText(Format("EXP {0}/{1}", gained, expToNextLevel));
}

void GameCharacterInfoLayer::OnExpBarEnd(bool isAnimationEnd) {
    if (!isAnimationEnd) return;
    if (levelUp == LevelUp::Pending) {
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
    zoomSlide->Play(!isZoomed);
}

void GameCharacterInfoLayer::RefreshZoomIcon() {
    imgZoom->SetSprite(isZoomed ? sprZoomOut : sprZoomIn);
}

void GameCharacterInfoLayer::OnZooming(float zoom) {
    window->SetZoom(zoom);
    // When zoomed in, the window covers the whole screen, with a margin for notches and its round
    // corners.
    constexpr float openEdge = -160;
    charPreview->SetOffsets({charPreview->OffsetMin().x, glm::mix(zoomedOutBottom, openEdge, zoom)},
                            charPreview->OffsetMax());
}

}  // namespace ruvo
