#include "creatures/teams/TeamEditReplaceEnv.h"

#include "creatures/body/CreatureModels.h"
#include "creatures/model/BattleCharacters.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Icons.h"
#include "definitions/rows/Creatures.h"
#include "player/model/ProfileManager.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

void TeamEditChar3D::OnCreated() {
    for (host::ModelRenderer* const mesh : GetNode().GetAllInChildren<host::ModelRenderer>()) {
        meshs.push_back(mesh);
    }
    animateControl = GetNode().Get<ruvo::AnimatControl>();
}

void TeamEditChar3D::ChangeRimValue(float f) {
    for (const auto& mesh : meshs) {
        if (mesh) mesh->material.rimPower = f;
    }
}

void TeamEditReplaceEnv::OnCreated() {
    camera->renderTarget = MakeRenderTexture();
}

void TeamEditReplaceEnv::Init(std::span<const std::string> ruvoUIDs, Vector3 posOffset) {
    Init(Def::ToRuvos(Me().Ruvos(), ruvoUIDs), posOffset);
}

void TeamEditReplaceEnv::Init(const RuvoList& ruvoList, Vector3 posOffset) {
    offset = posOffset;
    int32_t pos = 0;
    for (const auto& ruvo : ruvoList) ChangeRuvo(pos++, ruvo.get());
}

void TeamEditReplaceEnv::ChangeRuvo(int32_t pos, const Ruvo* ruvo) {
    const auto index = static_cast<std::size_t>(pos);
    Slot& slot = slots.at(index);
    Clear(slot);
    if (!ruvo) return;
    const std::array charLocators = {&charLocatorM, &charLocatorL, &charLocatorR};
    const std::array envLocators = {&envLocatorM, &envLocatorL, &envLocatorR};

    slot.ruvo = modelPool.Take(ruvo->RuvoData().src, **charLocators[index]);
    if (slot.ruvo) {
        slot.ruvo->ChangeRimValue(4);
        host::Transform& transform = slot.ruvo->GetNode().transform;
        transform.SetPosition(offset);
        transform.SetRotation({1, 0, 0, 0});
        transform.SetScale(Vector3(1));
    }
    slot.nature = ruvo->RuvoData().nature;
    slot.env = TakeEnv(slot.nature, **envLocators[index]);
    if (slot.env) slot.env->transform.SetPosition(offset);
}

void TeamEditReplaceEnv::Clear(Slot& slot) {
    if (slot.ruvo) modelPool.Put(*slot.ruvo);
    if (slot.env) envPools[slot.nature].Put(*slot.env);
    slot = {};
}

TeamEditChar3D* CreatureModelPool::Take(const std::string& src, host::Node& parent) {
    if (TeamEditChar3D* const spare = pools[src].Take()) {
        spare->GetNode().SetParent(&parent);
        return spare;
    }
    const auto* const made = Def::GetRuvo3DModelInstance(src, &parent);
    if (!made) return nullptr;
    made->GetNode().SetName(src);
    return &made->GetNode().Add<TeamEditChar3D>();
}

host::Node* TeamEditReplaceEnv::TakeEnv(Def::Nature nature, host::Node& parent) {
    const host::Node* const asset = GetAssetsUtils::GetTemplate(Def::GetEnvPath(nature));
    return asset ? &envPools[nature].Take(*asset, parent) : nullptr;
}

}  // namespace ruvo
