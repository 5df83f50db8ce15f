#pragma once

#include <string>
#include <vector>

#include "player/model/ItemInstance.h"

namespace ruvo {

/// A message in the player's mailbox. Times are Unix timestamps in seconds.
struct Mail {
    std::string id;
    /// The localisation keys for the title and the text. `title` also identifies the type of mail.
    std::string title, desc;
    std::string eFrom;
    ItemList gift;
    /// The values for the placeholders in the text.
    std::vector<std::string> parameters;
    int64_t expireDate = 0, createDate = 0;
    /// When the message was read, or 0 if it is unread.
    int64_t claimDate = 0;

    static constexpr auto fields =
        Fields(Field("id", &Mail::id), Field("title", &Mail::title), Field("desc", &Mail::desc),
               Field("eFrom", &Mail::eFrom), Field("expireDate", &Mail::expireDate),
               Field("createDate", &Mail::createDate), Field("claimDate", &Mail::claimDate),
               Field("parameters", &Mail::parameters));
};

using MailList = std::vector<std::shared_ptr<Mail>>;

}  // namespace ruvo
