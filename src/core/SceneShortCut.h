#pragma once

#include <string_view>

#include "host/objects/Node.h"

namespace ruvo::ShortCut {

/// Returns the `T` component of the node at `childPath`, or null if there is none. The path is
/// relative to `tran`.
template <class T>
T* GetComp(const host::Node& tran, std::string_view childPath) {
    const host::Node* node = tran.Find(childPath);
    return node ? node->Get<T>() : nullptr;
}

}  // namespace ruvo::ShortCut
