#include "ui/screens/UIBaseView.h"

#include "base/Services.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

void UIObject::Show() {
    GetNode().SetActive(true);
    if (languageSubscription) return;
    languageSubscription = Service<LanguageMgr>().OnLanguageChanged.Subscribe(
        [this](LanguageMgr::LanguageType type) { OnLangChanged(type); });
}

void UIObject::Hide() {
    languageSubscription = {};
    GetNode().SetActive(false);
}

void UIBaseView::OnCreated() {
    GetNode().layer = "UI";
}

void UIBaseView::OnDestroyed() {
    Hide();
    if (manager) manager->OnViewDestroyed(*this);
}

void UIBaseView::Dismiss() {
    GetNode().Destroy();
}

void UIBaseView::SetHolder(UIHolder* holder) {
    manager = holder;
}

UIHolder* UIBaseView::Holder() const {
    return manager.Get();
}

}  // namespace ruvo
