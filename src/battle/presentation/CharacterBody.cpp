#include "battle/presentation/CharacterBody.h"

namespace ruvo {

host::Node& CharacterBody::GetLocator(Def::CharacterLocator locator) const {
    const auto find = [&]() -> host::Node* {
        switch (locator) {
            case Def::CharacterLocator::Body:
            case Def::CharacterLocator::Melee:
                return bodyLocator.Get();
            case Def::CharacterLocator::Head:
                return headLocator.Get();
            case Def::CharacterLocator::Ground:
                return groundLocator.Get();
            case Def::CharacterLocator::Range:
                return rangedLocator.Get();
            case Def::CharacterLocator::CameraPos:
                return cameraLocator.Get();
            case Def::CharacterLocator::CameraLookAt:
                return cameraLookAt.Get();
            default:
                return nullptr;
        }
    };
    host::Node* const found = find();
    return found ? *found : GetNode();
}

}  // namespace ruvo
