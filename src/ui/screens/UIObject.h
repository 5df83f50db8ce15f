#pragma once

#include "definitions/LanguageMgr.h"
#include "host/objects/Part.h"

namespace ruvo {

/// Something on a screen that can be shown and hidden, and hears of a new language while shown.
class UIObject : public host::Component {
public:
    virtual void Show();
    virtual void Hide();
    virtual void OnLangChanged(LanguageMgr::LanguageType) {}

private:
    Subscription language;
};

}  // namespace ruvo
