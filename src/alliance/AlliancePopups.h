#pragma once

#include <functional>
#include <string>

#include "base/Text.h"
#include "definitions/LanguageMgr.h"
#include "ui/popups/CommonHUD.h"

namespace ruvo {

/// Closes the popup automatically when the player's membership status changes.
void CloseOnMembershipChange(HUD& popup);

/// The base class for popups that close when the player's membership status changes.
template <std::derived_from<HUD> Popup>
class MemberOnlyPopup : public Popup {
public:
    void OnEnabled() override {
        Popup::OnEnabled();
        CloseOnMembershipChange(*this);
    }
};

/// A popup for messages and questions about the alliance, with an optional image.
class AllianceCommonHUD : public MemberOnlyPopup<AnswerHUD> {
public:
    static constexpr auto kTemplate = Def::AllianceCommonHUD;
    /// The name of the sprite to show.
    static constexpr DataKey<std::string> kImagePath{"imagePath"};

    void OnCreated() override;

    void setData(const Dictionary& data) override;
    void setContent(std::string_view title, std::string_view text) override;

private:
    host::Part<UIText> txtTitle{this, "Bg/TitleBG/Title"};
    host::Part<UIText> txtDesc{this, "Bg/Content/Text", host::Need::Optional};
    host::Part<host::Image> imgContent{this, "Bg/Content/Image", host::Need::Optional};
};

/// The localised title and text of an alliance popup. They have the keys "alliance/<theme>/title"
/// and "alliance/<theme>/disc". `values` fill the placeholders in the text.
struct AlliancePopupText {
    template <class... Values>
    explicit AlliancePopupText(const std::string& theme, const Values&... values)
        : title(LanguageMgr::getText("alliance/" + theme + "/title")),
          text(Format(LanguageMgr::getText("alliance/" + theme + "/disc"), values...)) {}

    std::string title, text;
};

/// Shows a message. `rsc` overrides the popup's default template.
void ShowAllianceMessage(const AlliancePopupText& message, std::string_view rsc = {});
/// Asks a yes/no question. `onYes` is called if the player confirms.
void ShowAllianceConfirmation(const AlliancePopupText& question, std::function<void()> onYes,
                              const Dictionary& data = {});

}  // namespace ruvo
