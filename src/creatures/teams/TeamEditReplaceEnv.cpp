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
    Init(Def::ToRuvos(Me().Ruvos(), ruvoUIDs), posOffset);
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

    place.ruvo = models.Take(ruvo->RuvoData().src, **charLocators[index]);
    if (place.ruvo) {
        place.ruvo->ChangeRimValue(4);
        host::Transform& transform = place.ruvo->GetNode().transform;
        transform.SetPosition(offset);
        transform.SetRotation({1, 0, 0, 0});
        transform.SetScale(Vector3(1));
    }
    place.nature = ruvo->RuvoData().nature;
    place.env = TakeEnv(place.nature, **envLocators[index]);
    if (place.env) place.env->transform.SetPosition(offset);
}

void TeamEditReplaceEnv::Clear(Place& place) {
    if (place.ruvo) models.Put(*place.ruvo);
    if (place.env) sceneries[place.nature].Put(*place.env);
    place = {};
}

TeamEditChar3D* StageModels::Take(const std::string& src, host::Node& parent) {
    if (TeamEditChar3D* const spare = spares[src].Take()) {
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
    return asset ? &sceneries[nature].Take(*asset, parent) : nullptr;
}

}  // namespace ruvo
