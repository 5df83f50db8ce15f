#include "ui/NativeWrapper.h"

#include "definitions/LanguageMgr.h"
#include "host/device/Clipboard.h"
#include "host/device/Links.h"
#include "ui/model/PopupPresenter.h"

namespace ruvo {

void NativeWrapperEditor::CopyToClipBoard(const std::string& text) {
    Service<host::Clipboard>().SetText(text);
}

void NativeWrapperEditor::OpenShareDialog(const std::string& title, const std::string& url) {
    CopyToClipBoard(title + "\n" + url);
    ShowMessage("common/copy/sucess", LanguageMgr::getText("promote/copied"));
}

void NativeWrapperEditor::SendMailSupport(const std::string& recipient, const std::string& subject,
                                          const std::string& content) {
    Service<host::Links>().ComposeEmail(recipient, subject, content);
}

}  // namespace ruvo
