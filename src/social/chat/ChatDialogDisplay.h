#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/lists/GridViewItem.h"
#include "ui/screens/UIText.h"

namespace ruvo {

/// A line of the chat: a bubble with words, or a sticker.
class ChatDialogDisplay : public GridViewItem {
public:
    /// The player's own lines stand at the right.
    void SetContent(bool isOwn, std::string_view from, std::string_view content);

private:
    void SetSide(bool isOwn);
    void FitBubble();

    host::Part<UIText> txtTitle{this, "Title"};
    host::Part<host::RectTransform> contentContainer{this, "Content"};
    host::Part<host::RectTransform> imageArrow{this, "Content/Arrow"};
    host::Part<host::Image> imgDiaglogBackground{this, "Content/Bubble"};
    host::Part<UIText> txtContent{this, "Content/Text"};
    host::Part<host::Image> contentImage{this, "Content/Sticker"};
    /// Between the words and the edge of their bubble.
    Vector2 padding{10, 0};

public:
    static constexpr auto fields = Fields(Field("padding", &ChatDialogDisplay::padding));
};

}  // namespace ruvo
