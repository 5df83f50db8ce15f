#pragma once

#include "host/render/TextLayout.h"

namespace ruvo::host {

/// Places a text as `LayOutText` does, but lines become shorter where otherwise a word or a
/// syllable would be left alone on the last one.
TextLayout LayOutEvenly(std::string_view text, const TextStyle& style);

}  // namespace ruvo::host
