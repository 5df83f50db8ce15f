#pragma once

#include <string>
#include <vector>

#include "player/model/ItemInstance.h"

namespace ruvo {

/// Times are Unix seconds.
struct Mail {
    std::string id;
    /// Keys of the language packs. The title also tells the mail's kind.
    std::string title, desc;
    std::string eFrom;
    ItemList gift;
    /// What fills the places of the text.
    std::vector<std::string> parameters;
    int64_t expireDate = 0, createDate = 0;
    /// 0 until the mail has been read.
    int64_t claimDate = 0;

    static constexpr auto fields =
        Fields(Field("id", &Mail::id), Field("title", &Mail::title), Field("desc", &Mail::desc),
               Field("eFrom", &Mail::eFrom), Field("expireDate", &Mail::expireDate),
               Field("createDate", &Mail::createDate), Field("claimDate", &Mail::claimDate),
               Field("parameters", &Mail::parameters));
};

using MailList = std::vector<std::shared_ptr<Mail>>;

}  // namespace ruvo
