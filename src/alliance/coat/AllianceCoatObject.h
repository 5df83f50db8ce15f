#pragma once

#include "alliance/model/AllianceInfo.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// An alliance's coat of arms: a shape, a pattern and an emblem in colours of their own, and a
/// ribbon with the name. It is as large as its rectangle.
class AllianceCoatObject : public host::Component, public host::SizeHandler {
public:
    using Requires = std::tuple<host::RectTransform, host::CanvasGroup>;

    /// A new one that fills a place of a screen.
    static AllianceCoatObject& Create(host::RectTransform& locator);

    void OnSizeChanged() override;

    /// Without a name there is no ribbon.
    void SetView(const AllianceBadge& badges, std::string_view name);

    /// Lets an image show a single part of a coat.
    static void ShowLayer(host::Image& image, Def::CoatType layer, const AllianceBadge& badges);

    host::RectTransform& RectTrans() const { return *host::RectTransform::Of(&GetNode()); }
    host::CanvasGroup& GetCanvasGroup() const { return *GetNode().Get<host::CanvasGroup>(); }

private:
    void FitRibbon();

    host::Part<host::Node> child{this, "child"};
    host::Part<host::Image> imgBg{this, "child/BG"};
    host::Part<host::Image> imgPattern{this, "child/Pattern"};
    host::Part<host::Image> imgIcon{this, "child/Icon"};
    host::Part<host::RectTransform> imgName{this, "child/ImgName"};
    host::Part<UIText> txtName{this, "child/ImgName/UIText"};
};

}  // namespace ruvo
