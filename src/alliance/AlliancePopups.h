#pragma once

#include <functional>
#include <string>

#include "base/Text.h"
#include "definitions/LanguageMgr.h"
#include "ui/popups/CommonHUD.h"

namespace ruvo {

/// Makes a popup close automatically when the player's membership or application status changes.
void CloseOnMembershipChange(HUD& popup);

/// A mixin that applies `CloseOnMembershipChange` to a popup.
template <std::derived_from<HUD> Popup>
class MembershipBoundPopup : public Popup {
public:
    void OnEnabled() override {
        Popup::OnEnabled();
        CloseOnMembershipChange(*this);
    }
};

/// A popup for alliance messages and confirmations, with an optional image.
class AllianceCommonHUD : public MembershipBoundPopup<AnswerHUD> {
public:
    static constexpr auto kTemplate = Def::AllianceCommonHUD;
    /// Key for the name of the sprite shown in the popup.
    static constexpr DataKey<std::string> kImagePath{"imagePath"};

    void OnCreated() override;

    void setData(const Dictionary& data) override;
    void setContent(std::string_view title, std::string_view text) override;

private:
    host::Part<UIText> txtTitle{this, "Bg/TitleBG/Title"};
    host::Part<UIText> txtDesc{this, "Bg/Content/Text", host::Presence::Optional};
    host::Part<host::Image> imgContent{this, "Bg/Content/Image", host::Presence::Optional};
};

/// The localised title and text of an alliance popup. Their localisation keys are
/// "alliance/<messageKey>/title" and "alliance/<messageKey>/disc". `values` replace the
/// placeholders in the text.
struct AlliancePopupText {
    template <class... Values>
    explicit AlliancePopupText(const std::string& messageKey, const Values&... values)
        : title(LanguageMgr::getText("alliance/" + messageKey + "/title")),
          text(Format(LanguageMgr::getText("alliance/" + messageKey + "/disc"), values...)) {}

    std::string title, text;
};

/// Shows an alliance message in a popup with `CloseOnMembershipChange`. `templateName` overrides
/// the popup's default template.
void ShowAllianceMessage(const AlliancePopupText& message, std::string_view templateName = {});
/// Shows a confirmation popup that calls `onYes` if the player confirms.
void ShowAllianceConfirmation(const AlliancePopupText& question, std::function<void()> onYes,
                              const Dictionary& data = {});

}  // namespace ruvo
