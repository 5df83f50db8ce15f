#pragma once

#include <optional>

#include "creatures/GameCharacterGridViewItemCell.h"
#include "definitions/def/Social.h"
#include "host/motion/Animator.h"
#include "social/model/Mail.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// What a mail says, with its places filled. What the mail lacks is left empty.
std::string DescribeMail(const Mail& mail);

/// A mail of the list, with what it brings.
class MailGridViewItem : public GridViewItem {
public:
    void OnCreated() override;
    void OnFrame() override { ShowTimeLeft(); }

    void setContent(const Mail& mail);
    /// The unread mails can be claimed, the others tell when they were.
    void SetDisplayMode(const Mail& mail, Def::MailPage mode);

    std::function<void(MailGridViewItem&)> onClickClaim;

private:
    void SetLayout(const Mail& mail);
    void ShowTimeLeft();
    void ShowIcon(std::string_view sprite);
    void RefreshRuvoIcon(const ItemInstance& gift);

    /// Until when it can be claimed, in Unix seconds; none when nothing is said of that.
    std::optional<int64_t> dueDate;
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
