#pragma once

#include "definitions/def/Skills.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

/// What the pages of the help are made of.
namespace ruvo {

/// At the top of a page: makes it as high as its blocks, so that it scrolls to the end.
class GameTipHUDContent : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    void OnStarted() override;

private:
    void FitToBlocks();

public:
    static constexpr auto fields = Fields();
};

/// A part of a page, from one side to the other.
class GameTipHUDContentBlock : public host::Component {
public:
    using Requires = std::tuple<host::RectTransform>;

    host::RectTransform& rectTransform() const { return *host::RectTransform::Of(&GetNode()); }

    static constexpr auto fields = Fields();
};

/// The five kinds of eggs. The rarest is "Image (0)".
class GameTipHUDEggGroup : public host::Component {
public:
    void OnCreated() override;

    static constexpr auto fields = Fields();
};

/// What a sign beside a fighter means. Other skills keep the sign and the text of the template.
class GameTipHUDStatusCell : public host::Component {
public:
    void OnCreated() override { RefreshView(); }
    void RefreshView();

private:
    /// An attribute that is raised or lowered.
    void SetText(std::string_view nameK);

    Def::SkillTypeGroup status{};
    bool isUpgrade = true;
    host::Part<host::Image> img{this, "img"};
    host::Part<UIText> txtMid{this, "Mid"};

public:
    static constexpr auto fields = Fields(Field("status", &GameTipHUDStatusCell::status),
                                          Field("isUpgrade", &GameTipHUDStatusCell::isUpgrade));
};

}  // namespace ruvo
