#include "creatures/teams/TeamEditReplaceEnv.h"

#include "base/Services.h"
#include "creatures/body/CreatureModels.h"
#include "creatures/model/BattleCharacters.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Icons.h"
#include "definitions/rows/Creatures.h"
#include "player/model/ProfileManager.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

void TeamEditChar3D::OnCreated() {
    for (host::ModelRenderer* const mesh : GetNode().GetAllBelow<host::ModelRenderer>()) {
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
    camera->picture = MakeRenderTexture();
}

void TeamEditReplaceEnv::Init(std::span<const std::string> ruvoUIDs, Vector3 posOffset) {
    Init(Def::ToRuvos(Service<ProfileManager>().Me().Ruvos(), ruvoUIDs), posOffset);
}

void TeamEditReplaceEnv::Init(const RuvoList& ruvoList, Vector3 posOffset) {
    offset = posOffset;
    int32_t pos = 0;
    for (const auto& ruvo : ruvoList) ChangeRuvo(pos++, ruvo.get());
}

void TeamEditReplaceEnv::ChangeRuvo(int32_t pos, const Ruvo* ruvo) {
    const auto index = static_cast<std::size_t>(pos);
    Place& place = places.at(index);
    Clear(place);
    if (!ruvo) return;
    const std::array charLocators = {&charLocatorM, &charLocatorL, &charLocatorR};
    const std::array envLocators = {&envLocatorM, &envLocatorL, &envLocatorR};

    place.ruvo = PopRuvo(ruvo->RuvoData().src, **charLocators[index]);
    if (place.ruvo) {
        place.ruvo->ChangeRimValue(4);
        host::Transform& transform = place.ruvo->GetNode().transform;
        transform.SetPosition(offset);
        transform.SetRotation({1, 0, 0, 0});
        transform.SetScale(Vector3(1));
    }
    place.env = PopEnv(ruvo->RuvoData().nature, **envLocators[index]);
    if (place.env) place.env->transform.SetPosition(offset);
}

void TeamEditReplaceEnv::Clear(Place& place) {
    if (place.ruvo) Push(pool, place.ruvo->GetNode());
    if (place.env) Push(envPool, *place.env);
    place = {};
}

TeamEditChar3D* TeamEditReplaceEnv::PopRuvo(const std::string& src, host::Node& parent) {
    if (host::Node* const spare = Pop(pool, src, parent)) return spare->Get<TeamEditChar3D>();
    const auto* const made = Def::GetRuvo3DModelInstance(src, &parent);
    if (!made) return nullptr;
    made->GetNode().SetName(src);
    return &made->GetNode().Add<TeamEditChar3D>();
}

host::Node* TeamEditReplaceEnv::PopEnv(Def::Nature nature, host::Node& parent) {
    const std::string name = std::to_string(static_cast<int32_t>(nature));
    if (host::Node* const spare = Pop(envPool, name, parent)) return spare;
    const host::Node* const asset = GetAssetsUtils::GetTemplate(Def::GetEnvPath(nature));
    if (!asset) return nullptr;
    host::Node& made = Clone(*asset, &parent);
    made.SetName(name);
    return &made;
}

host::Node* TeamEditReplaceEnv::Pop(Pool& from, const std::string& name, host::Node& parent) {
    auto& spares = from[name];
    if (spares.empty()) return nullptr;
    host::Node* const spare = spares.back().Get();
    spares.pop_back();
    spare->SetParent(&parent);
    spare->SetActive(true);
    return spare;
}

void TeamEditReplaceEnv::Push(Pool& to, host::Node& node) {
    to[node.Name()].push_back(&node);
    node.SetActive(false);
}

}  // namespace ruvo
