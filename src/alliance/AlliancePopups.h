#pragma once

#include <functional>
#include <string>

#include "base/Text.h"
#include "definitions/LanguageMgr.h"
#include "ui/popups/CommonHUD.h"

namespace ruvo {

/// Closes a popup as soon as the player's membership, or the request for one, begins or ends.
void CloseWithMembership(HUD& popup);

/// A popup that stands on the pages for members, or for whoever asks to be one, and goes with them.
template <std::derived_from<HUD> Popup>
class MembersPopup : public Popup {
public:
    void OnEnabled() override {
        Popup::OnEnabled();
        CloseWithMembership(*this);
    }
};

/// A message or a question of the alliance, with a picture if one is given.
class AllianceCommonHUD : public MembersPopup<AnswerHUD> {
public:
    static constexpr auto kTemplate = Def::AllianceCommonHUD;
    /// The name of a picture.
    static constexpr DataKey<std::string> kImagePath{"imagePath"};

    void OnCreated() override;

    void setData(const Dictionary& data) override;
    void setContent(std::string_view title, std::string_view text) override;

private:
    host::Part<UIText> txtTitle{this, "Bg/TitleBG/Title"};
    host::Part<UIText> txtDesc{this, "Bg/Content/Text", host::Need::Optional};
    host::Part<host::Image> imgContent{this, "Bg/Content/Image", host::Need::Optional};
};

/// What a popup of the alliance says: the texts with the keys "alliance/…/title" and
/// "alliance/…/disc", in which the given values have their places.
struct AllianceText {
    template <class... Values>
    explicit AllianceText(const std::string& theme, const Values&... values)
        : title(LanguageMgr::getText("alliance/" + theme + "/title")),
          text(Format(LanguageMgr::getText("alliance/" + theme + "/disc"), values...)) {}

    std::string title, text;
};

/// In the usual popup, or in one with a template of its own.
void TellAlliance(const AllianceText& message, std::string_view rsc = {});
/// Only a yes does something.
void AskAlliance(const AllianceText& question, std::function<void()> onYes,
                 const Dictionary& data = {});

}  // namespace ruvo
