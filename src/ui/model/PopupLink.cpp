#include "ui/model/PopupLink.h"

#include "base/Services.h"
#include "definitions/LanguageMgr.h"

namespace ruvo {

void Tell(std::string_view titleKey, std::string text, std::function<void()> onConfirm) {
    Service<PopupLink>().show({.title = LanguageMgr::getText(titleKey),
                               .text = std::move(text),
                               .onYes = std::move(onConfirm)});
}

void Ask(std::string_view titleKey, std::string text, std::function<void()> onYes,
         Dictionary data) {
    Service<PopupLink>().show({.kind = PopupRequest::Kind::Question,
                               .title = LanguageMgr::getText(titleKey),
                               .text = std::move(text),
                               .data = std::move(data),
                               .onYes = std::move(onYes)});
}

void Ask(host::Component& asker, std::string_view titleKey, std::string text,
         std::function<void()> onYes, Dictionary data) {
    Ask(
        titleKey, std::move(text),
        [self = host::Ref(&asker), act = std::move(onYes)] {
            if (self) act();
        },
        std::move(data));
}

}  // namespace ruvo
