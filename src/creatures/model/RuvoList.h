#pragma once

#include <memory>
#include <vector>

namespace ruvo {

class Ruvo;
using RuvoList = std::vector<std::shared_ptr<Ruvo>>;

}  // namespace ruvo
