#include "ui/model/PopupPresenter.h"

#include "base/Services.h"
#include "definitions/LanguageMgr.h"

namespace ruvo {

namespace {

std::function<void()> IfAlive(host::Component& owner, std::function<void()> callback) {
    return [self = host::Ref(&owner), act = std::move(callback)] {
        if (self) act();
    };
}

}  // namespace

void ShowMessage(std::string_view titleKey, std::string text, std::function<void()> onConfirm) {
    Service<PopupPresenter>().show({.title = LanguageMgr::getText(titleKey),
                                    .text = std::move(text),
                                    .onYes = std::move(onConfirm)});
}

HUD* ShowConfirmation(std::string_view titleKey, std::string text, std::function<void()> onYes,
                      Dictionary data) {
    return Service<PopupPresenter>().show({.kind = PopupRequest::Kind::Question,
                                           .title = LanguageMgr::getText(titleKey),
                                           .text = std::move(text),
                                           .data = std::move(data),
                                           .onYes = std::move(onYes)});
}

HUD* ShowConfirmation(host::Component& owner, std::string_view titleKey, std::string text,
                      std::function<void()> onYes, Dictionary data) {
    return ShowConfirmation(titleKey, std::move(text), IfAlive(owner, std::move(onYes)),
                            std::move(data));
}

HUD* ShowConfirmation(host::Component& owner, std::string_view titleKey, std::string text,
                      std::function<void()> onYes, std::function<void()> onNo) {
    return Service<PopupPresenter>().show({.kind = PopupRequest::Kind::Question,
                                           .title = LanguageMgr::getText(titleKey),
                                           .text = std::move(text),
                                           .onYes = IfAlive(owner, std::move(onYes)),
                                           .onNo = IfAlive(owner, std::move(onNo))});
}

}  // namespace ruvo
