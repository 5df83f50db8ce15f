#pragma once

#include <string_view>

#include "host/objects/Node.h"

namespace ruvo::ShortCut {

/// The component of the object at `childPath` below `tran`, or none.
template <class T>
T* GetComp(const host::Node& tran, std::string_view childPath) {
    const host::Node* node = tran.Find(childPath);
    return node ? node->Get<T>() : nullptr;
}

}  // namespace ruvo::ShortCut
