#include "ui/model/PopupLink.h"

#include "base/Services.h"
#include "definitions/LanguageMgr.h"

namespace ruvo {

namespace {

std::function<void()> WhileThere(host::Component& asker, std::function<void()> act) {
    return [self = host::Ref(&asker), act = std::move(act)] {
        if (self) act();
    };
}

}  // namespace

void Tell(std::string_view titleKey, std::string text, std::function<void()> onConfirm) {
    Service<PopupLink>().show({.title = LanguageMgr::getText(titleKey),
                               .text = std::move(text),
                               .onYes = std::move(onConfirm)});
}

HUD* Ask(std::string_view titleKey, std::string text, std::function<void()> onYes,
         Dictionary data) {
    return Service<PopupLink>().show({.kind = PopupRequest::Kind::Question,
                                      .title = LanguageMgr::getText(titleKey),
                                      .text = std::move(text),
                                      .data = std::move(data),
                                      .onYes = std::move(onYes)});
}

HUD* Ask(host::Component& asker, std::string_view titleKey, std::string text,
         std::function<void()> onYes, Dictionary data) {
    return Ask(titleKey, std::move(text), WhileThere(asker, std::move(onYes)), std::move(data));
}

HUD* Ask(host::Component& asker, std::string_view titleKey, std::string text,
         std::function<void()> onYes, std::function<void()> onNo) {
    return Service<PopupLink>().show({.kind = PopupRequest::Kind::Question,
                                      .title = LanguageMgr::getText(titleKey),
                                      .text = std::move(text),
                                      .onYes = WhileThere(asker, std::move(onYes)),
                                      .onNo = WhileThere(asker, std::move(onNo))});
}

}  // namespace ruvo
