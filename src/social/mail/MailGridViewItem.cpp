#include "social/mail/MailGridViewItem.h"

#include <algorithm>

#include "base/OneLine.h"
#include "base/Services.h"
#include "base/Text.h"
#include "core/DateTimeHelper.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/TimeTexts.h"
#include "definitions/rows/Items.h"
#include "social/model/MailsManager.h"

namespace ruvo {

namespace {

std::string FormatDate(int64_t moment) {
    const auto parts = DateTimeHelper::FromUnixTime(moment).GetParts();
    return Format("{0:00}/{1:00}/{2:0000}", parts.day, parts.month, parts.year);
}

}  // namespace

std::string FormatMailText(const Mail& mail) {
    std::vector<TextArgument> values(mail.parameters.begin(), mail.parameters.end());
    const bool isDaily = mail.title == MailsManager::MailDailyRewardTitle;
    const bool isStar = mail.title == MailsManager::MailStarRewardTitle;
    if (mail.title == MailsManager::MailInvadedTitle) {
        values = {MailsManager::GetParameter(mail, 1)};
    } else if ((isDaily || isStar) && !mail.gift.empty()) {
        const int32_t gift = mail.gift.front().id;
        int32_t amount = 0;
        // Adds up all entries of the same item, since each creature is a separate entry.
        for (const ItemInstance& item : mail.gift) amount += item.id == gift ? item.quantity : 0;
        values = {Def::GetItemName(gift), LanguageMgr::GetNumberString(amount)};
        if (isStar) {
            const std::string chapter(MailsManager::GetParameter(mail, 0));
            values.emplace_back(LanguageMgr::getText("dungeon/chapter/" + chapter));
        }
    }
    constexpr std::size_t maxPlaceholders = 10;
    values.resize(std::max(values.size(), maxPlaceholders), "");
    return Format(LanguageMgr::getText(mail.desc), values);
}

void MailGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    ruvoIcon = &Def::CreateGameCharacterGridViewItemCell(*rectRuvoLocator);
    Listen(btnClaim->Clicked, [this] {
        if (onClickClaim) onClickClaim(*this);
    });
}

void MailGridViewItem::setContent(const Mail& mail) {
    txtTitle->SetText(LanguageMgr::getText(mail.title));
    txtDesc->SetText(ToOneLine(FormatMailText(mail)));
}

void MailGridViewItem::SetDisplayMode(const Mail& mail, Def::MailPage mode) {
    const bool isUnread = mode == Def::MailPage::SystemMailPage;
    // Resets the button's transform, since the cell may have been recycled during its animation.
    btnClaimAnimator->GetNode().transform.SetRotation(host::FromEuler({0, 0, 0}));
    btnClaimAnimator->GetNode().transform.SetScale(Vector3(1));
    btnClaimAnimator->SetParameter("IsPlay", isUnread);
    btnClaimAnimator->GetNode().SetActive(isUnread);
    expiryTime.reset();
    if (isUnread) {
        SetLayout(mail);
        const bool staysUntilClaimed = mail.expireDate >= DateTimeHelper::maxUnixTime;
        if (!staysUntilClaimed) expiryTime = mail.expireDate;
        ShowTimeLeft();
    } else {
        ShowIcon("UI_Home_Icon_Mail_Read");
        txtExpire->SetText(
            Format(LanguageMgr::getText("mail/claimDate"), FormatDate(mail.claimDate)));
    }
    txtExpire->GetNode().SetActive(!isUnread || expiryTime);
}

void MailGridViewItem::SetLayout(const Mail& mail) {
    const bool isReport = mail.title == MailsManager::MailInvadedTitle;
    const bool hasGift = !isReport && !mail.gift.empty();
    if (hasGift) {
        RefreshRuvoIcon(mail.gift.front());
    } else if (isReport) {
        const bool isHeld = MailsManager::GetNumber(mail, 0).value_or(0) >= 1;
        ShowIcon(isHeld ? "UI_Home_Icon_War_Win" : "UI_Home_Icon_War_Lose");
    } else {
        ShowIcon("UI_Home_Icon_Mail");
    }
    btnClaim->setText(LanguageMgr::getText(hasGift ? "mail/claim" : "mail/btn/read"));
}

void MailGridViewItem::ShowTimeLeft() {
    if (!expiryTime) return;
    txtExpire->SetText(
        Format(LanguageMgr::getText("common/mail/due"), Def::GetTimeRemain(*expiryTime)));
}

void MailGridViewItem::ShowIcon(std::string_view sprite) {
    imgIcon->SetSprite(Service<CCSpriteController>().getSpriteByName(sprite));
    imgIcon->GetNode().SetActive(true);
    ruvoIcon->GetNode().SetActive(false);
}

void MailGridViewItem::RefreshRuvoIcon(const ItemInstance& gift) {
    using enum Def::ItemCategory;
    switch (Service<StaticDataContainer>().GetItemData()[gift.id].category) {
        case Ruvo:
        case Egg:
            if (gift.extra && gift.extra->Status() != RuvoStatus::kLocateEgg) {
                ruvoIcon->setData(gift.extra, Def::SortingOptions::Level, false);
            } else {
                ruvoIcon->SetEggData(gift.extra.get());
            }
            break;
        case RuvoSnapshot:
            ruvoIcon->SetJailRuvo(gift.extra.get());
            break;
        default:
            ruvoIcon->SetItemData(gift.id, true);
    }
    imgIcon->GetNode().SetActive(false);
    ruvoIcon->GetNode().SetActive(true);
}

}  // namespace ruvo
