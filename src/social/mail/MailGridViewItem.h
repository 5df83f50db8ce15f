#pragma once

#include <optional>

#include "creatures/GameCharacterGridViewItemCell.h"
#include "definitions/def/Social.h"
#include "host/motion/Animator.h"
#include "social/model/Mail.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Returns a mail's text with its placeholders filled in. Missing values are replaced with empty
/// strings.
std::string FormatMailText(const Mail& mail);

/// A list item for a mail, with an icon that represents its contents.
class MailGridViewItem : public GridViewItem {
public:
    void OnCreated() override;
    void OnFrame() override { ShowTimeLeft(); }

    void setContent(const Mail& mail);
    /// Shows a claim button for unread mail, or the claim date for read mail.
    void SetDisplayMode(const Mail& mail, Def::MailPage mode);

    std::function<void(MailGridViewItem&)> onClickClaim;

private:
    void SetLayout(const Mail& mail);
    void ShowTimeLeft();
    void ShowIcon(std::string_view sprite);
    void RefreshRuvoIcon(const ItemInstance& gift);

    /// The displayed expiry time in Unix seconds, if any.
    std::optional<int64_t> expiryTime;
    host::Ref<GameCharacterGridViewItemCell> ruvoIcon;
    host::Part<host::Image> imgIcon{this, "Content/Icon/Image"};
    host::Part<host::RectTransform> rectRuvoLocator{this, "Content/Icon/IconLocator"};
    host::Part<UIText> txtTitle{this, "Content/Title/Title/Text"};
    host::Part<UIText> txtDesc{this, "Content/Title/Description/Text"};
    host::Part<UIText> txtExpire{this, "Content/TxtExpire"};
    host::Part<host::Animator> btnClaimAnimator{this, "Content/RewardClaimAnim"};
    host::Part<UIButton> btnClaim{this, "Content/RewardClaimAnim/Claim"};
};

}  // namespace ruvo
