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

std::string FormatDate(int64_t timestamp) {
    const auto date = DateTimeHelper::FromUnixTime(timestamp).GetCalendarFields();
    return Format("{0:00}/{1:00}/{2:0000}", date.day, date.month, date.year);
}

}  // namespace

std::string FormatMailText(const Mail& mail) {
    std::vector<FormatArgument> values(mail.parameters.begin(), mail.parameters.end());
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
    claimButtonAnimator->GetNode().transform.SetRotation(host::FromEuler({0, 0, 0}));
    claimButtonAnimator->GetNode().transform.SetScale(Vector3(1));
    claimButtonAnimator->SetParameter("IsPlay", isUnread);
    claimButtonAnimator->GetNode().SetActive(isUnread);
    expiryTime.reset();
    if (isUnread) {
        SetLayout(mail);
        const bool neverExpires = mail.expireDate >= DateTimeHelper::maxUnixTime;
        if (!neverExpires) expiryTime = mail.expireDate;
        UpdateRemainingTime();
    } else {
        SetIcon("UI_Home_Icon_Mail_Read");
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
        const bool isDefended = MailsManager::GetIntParameter(mail, 0).value_or(0) >= 1;
        SetIcon(isDefended ? "UI_Home_Icon_War_Win" : "UI_Home_Icon_War_Lose");
    } else {
        SetIcon("UI_Home_Icon_Mail");
    }
    btnClaim->setText(LanguageMgr::getText(hasGift ? "mail/claim" : "mail/btn/read"));
}

void MailGridViewItem::UpdateRemainingTime() {
    if (!expiryTime) return;
    txtExpire->SetText(
        Format(LanguageMgr::getText("common/mail/due"), Def::GetTimeRemain(*expiryTime)));
}

void MailGridViewItem::SetIcon(std::string_view sprite) {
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
