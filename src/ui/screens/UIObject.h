#pragma once

#include "definitions/LanguageMgr.h"
#include "host/objects/Part.h"

namespace ruvo {

/// A UI element that can be shown or hidden. Between `UIObject::Show` and `Hide`, it is notified of
/// language changes.
class UIObject : public host::Component {
public:
    virtual void Show();
    virtual void Hide();
    virtual void OnLangChanged(LanguageMgr::LanguageType) {}

private:
    Subscription languageSubscription;
};

}  // namespace ruvo
