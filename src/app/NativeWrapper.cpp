#include "app/NativeWrapper.h"

#include "host/device/Clipboard.h"

namespace ruvo {

void NativeWrapperEditor::CopyToClipBoard(const std::string& str) {
    Service<host::Clipboard>().SetText(str);
}

}  // namespace ruvo
