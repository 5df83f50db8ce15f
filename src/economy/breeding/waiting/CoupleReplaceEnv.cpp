#include "economy/breeding/waiting/CoupleReplaceEnv.h"

#include <algorithm>

#include "base/Text.h"
#include "creatures/body/CreatureModels.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

void CoupleEnvUIHandler::FillHearts(const host::Node& hearts, int32_t idx) {
    constexpr int32_t count = 10;
    for (int32_t i = 0; i < count; ++i) {
        hearts.Find(Format("h ({0})", i))->SetActive(i <= idx);
    }
    host::Node& mark = *hearts.Find("Heart_red");
    mark.SetActive(idx >= 0);
    if (idx < 0) return;
    const int32_t last = std::min(idx, count - 1);
    const auto* const heart = host::RectTransform::Of(hearts.Find(Format("h ({0})", last)));
    host::RectTransform::Of(&mark)->SetAnchoredPosition(heart->AnchoredPosition());
    mark.Find("Heart_fx/GameObject")
        ->Get<CurveScaler>()
        ->UpdateValues(static_cast<float>(last) / (count - 1));
}

void CoupleReplaceEnv::OnCreated() {
    constexpr float height = 0.6f, depth = 6;
    charLocator[0]->transform.SetWorldPosition(camera->ViewportToWorld({0.15f, height, depth}));
    charLocator[1]->transform.SetWorldPosition(camera->ViewportToWorld({0.85f, height, depth}));
}

void CoupleReplaceEnv::Init(std::span<const std::shared_ptr<Ruvo>> ruvos) {
    for (std::size_t i = 0; i < ruvos.size(); ++i) ChangeRuvo(i, ruvos[i].get());
}

void CoupleReplaceEnv::ChangeRuvo(std::size_t pos, const Ruvo* ruvo) {
    host::Ref<TeamEditChar3D>& current = currentChars.at(pos);
    if (current) modelPool.Release(*current);
    current = ruvo ? modelPool.Acquire(ruvo->RuvoData().modelName, *charLocator[pos]) : nullptr;
    if (!current) return;
    current->GetNode().transform.SetPosition(Vector3(0));
    current->GetNode().transform.SetRotation({1, 0, 0, 0});
    current->ChangeRimValue(Def::NORMAL_RIM_VALUE);
}

void CoupleReplaceEnv::ChangeRimValue(std::size_t pos, float rimPower) {
    if (const auto& current = currentChars.at(pos)) current->ChangeRimValue(rimPower);
}

}  // namespace ruvo
