#pragma once

#include "definitions/LanguageMgr.h"
#include "host/objects/Part.h"

namespace ruvo {

/// A UI element that can be shown and hidden. It is notified of language changes while shown.
class UIObject : public host::Component {
public:
    virtual void Show();
    virtual void Hide();
    virtual void OnLangChanged(LanguageMgr::LanguageType) {}

private:
    Subscription languageSubscription;
};

}  // namespace ruvo
