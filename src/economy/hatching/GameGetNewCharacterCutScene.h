#pragma once

#include "creatures/GameCharacterName.h"
#include "creatures/RuvoAttributeBasicUI.h"
#include "ui/effects/AnimateEventManager.h"
#include "ui/screens/WufScene.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

/// The cutscene that introduces a new creature. Its data keys are defined in `NewCreature`.
class GameGetNewCharacterCutScene final : public WufScene, public IAnimateEventCallback {
public:
    void OnCreated() override;
    void onSceneLoaded(const Dictionary& data) override;
    void IUIButtonClicked(host::Component& sender, const AnyRef& value) override;

    void OnStartCallback(host::Node&) override {}
    void OnTriggerCallback(host::Node& node, const std::string& value) override;
    void OnCompleteCallback(host::Node&) override {}
};

/// The screen that shows the new creature's name and details during `GameGetNewCharacterCutScene`.
class GameGetNewCharacterLayer final : public UIBaseView {
public:
    void SetData(const Dictionary& data) override;
    void UpdateView(const std::shared_ptr<Ruvo>& ruvo, bool isNew);

private:
    host::Part<WorldImage> stageImage{this, "Stage"};
    host::Part<GameCharacterAttributeContent> attribute{this, "RuvoDetail"};
    host::Part<GameCharacterName> ruvoName{this, "Name"};
    host::Part<host::Image> imageNew{this, "Name/New"};
};

}  // namespace ruvo
