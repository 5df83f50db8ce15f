#pragma once

#include <optional>

#include "creatures/GameCharacterGridViewItemCell.h"
#include "definitions/def/Social.h"
#include "host/motion/Animator.h"
#include "social/model/Mail.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Returns a mail message's text with its placeholders filled in. Missing values become empty
/// strings.
std::string FormatMailText(const Mail& mail);

/// A list item that displays a mail message and an icon for its contents.
class MailGridViewItem : public GridViewItem {
public:
    void OnCreated() override;
    void OnFrame() override { UpdateRemainingTime(); }

    void setContent(const Mail& mail);
    /// Shows a claim button for unread mail, or the claim date for read mail.
    void SetDisplayMode(const Mail& mail, Def::MailPage mode);

    std::function<void(MailGridViewItem&)> onClickClaim;

private:
    void SetLayout(const Mail& mail);
    void UpdateRemainingTime();
    void SetIcon(std::string_view sprite);
    void RefreshRuvoIcon(const ItemInstance& gift);

    /// The displayed expiry time, if any, as a Unix timestamp in seconds.
    std::optional<int64_t> expiryTime;
    host::Ref<GameCharacterGridViewItemCell> ruvoIcon;
    host::Part<host::Image> imgIcon{this, "Content/Icon/Image"};
    host::Part<host::RectTransform> rectRuvoLocator{this, "Content/Icon/IconLocator"};
    host::Part<UIText> txtTitle{this, "Content/Title/Title/Text"};
    host::Part<UIText> txtDesc{this, "Content/Title/Description/Text"};
    host::Part<UIText> txtExpire{this, "Content/TxtExpire"};
    host::Part<host::Animator> claimButtonAnimator{this, "Content/RewardClaimAnim"};
    host::Part<UIButton> btnClaim{this, "Content/RewardClaimAnim/Claim"};
};

}  // namespace ruvo
