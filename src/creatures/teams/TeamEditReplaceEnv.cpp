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

void TeamEditChar3D::ChangeRimValue(float rimPower) {
    for (const auto& mesh : meshs) {
        if (mesh) mesh->material.rimPower = rimPower;
    }
}

void TeamEditReplaceEnv::OnCreated() {
    camera->renderTarget = CreateRenderTarget();
}

void TeamEditReplaceEnv::Init(std::span<const std::string> ruvoUids, Vector3 posOffset) {
    Init(Def::ToRuvos(Me().Ruvos(), ruvoUids), posOffset);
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
    const std::array ruvoAnchors = {&middleRuvoAnchor, &leftRuvoAnchor, &rightRuvoAnchor};
    const std::array environmentAnchors = {&middleEnvironmentAnchor, &leftEnvironmentAnchor,
                                           &rightEnvironmentAnchor};

    slot.ruvo = modelPool.Acquire(ruvo->RuvoData().modelName, **ruvoAnchors[index]);
    if (slot.ruvo) {
        slot.ruvo->ChangeRimValue(4);
        host::Transform& transform = slot.ruvo->GetNode().transform;
        transform.SetPosition(offset);
        transform.SetRotation({1, 0, 0, 0});
        transform.SetScale(Vector3(1));
    }
    slot.nature = ruvo->RuvoData().nature;
    slot.environment = AcquireEnvironment(slot.nature, **environmentAnchors[index]);
    if (slot.environment) slot.environment->transform.SetPosition(offset);
}

void TeamEditReplaceEnv::Clear(Slot& slot) {
    if (slot.ruvo) modelPool.Release(*slot.ruvo);
    if (slot.environment) environmentPools[slot.nature].Release(*slot.environment);
    slot = {};
}

TeamEditChar3D* CreatureModelPool::Acquire(const std::string& modelName, host::Node& parent) {
    if (TeamEditChar3D* const pooledModel = pools[modelName].Acquire()) {
        pooledModel->GetNode().SetParent(&parent);
        return pooledModel;
    }
    const auto* const model = Def::GetRuvo3DModelInstance(modelName, &parent);
    if (!model) return nullptr;
    model->GetNode().SetName(modelName);
    return &model->GetNode().Add<TeamEditChar3D>();
}

host::Node* TeamEditReplaceEnv::AcquireEnvironment(Def::Nature nature, host::Node& parent) {
    const host::Node* const asset = GetAssetsUtils::GetTemplate(Def::GetEnvPath(nature));
    return asset ? &environmentPools[nature].Acquire(*asset, parent) : nullptr;
}

}  // namespace ruvo
