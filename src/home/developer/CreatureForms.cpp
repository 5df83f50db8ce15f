#include "home/developer/CreatureForms.h"

#include <charconv>

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Services.h"
#include "connection/model/ServerLink.h"
#include "creatures/model/RuvoManager.h"
#include "player/model/ProfileManager.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {

void GameTransferLayer::OnCreated() {
    UIBaseView::OnCreated();
    sliders = GetNode().GetAllInChildren<ValueSlider>();
    inputPID->SetText("1");
    Listen(btnTransfer->Clicked, [this] { RequestTransfer(); });
    Listen(btnGetAllPet->Clicked, [] { Log::Error("GetAll"); });
    Listen(btnGetDebugRuvo->Clicked, [] { Service<ServerLink>().send(C2SGetDebugRuvo::Build()); });
}

void GameTransferLayer::OnViewDidShow() {
    Log::Info("OnViewDidShow");
}

void GameTransferLayer::RequestTransfer() const {
    const std::string& text = inputPID->GetText();
    const char* const end = text.data() + text.size();
    int32_t pid = 0;
    const auto [rest, problem] = std::from_chars(text.data(), end, pid);
    if (problem != std::errc() || rest != end) return;
    const auto value = [this](std::size_t index) { return Truncate(sliders.at(index)->Value()); };
    Service<ServerLink>().send(
        C2STransferPet::Build(value(0), value(1), value(2), value(3), value(4), pid));
}

void GameLevelUpLayer::OnCreated() {
    UIBaseView::OnCreated();
    Listen(btnSend->Clicked, [this] { Send(); });
    const Player& me = Me();
    coins->SetMaxValue(static_cast<float>(me.Money()));
    std::vector<std::string> uids = {""};
    for (const auto& ruvo : me.Ruvos().GetAllRuvo()) uids.push_back(ruvo->UID());
    dropdown->SetOptions(std::move(uids));
}

void GameLevelUpLayer::Send() const {
    const auto& uids = dropdown->Options();
    const auto index = static_cast<std::size_t>(dropdown->Value());
    if (index >= uids.size() || uids[index].empty()) return;
    Service<ServerLink>().send(C2SRuvoLevelUp::Build(Truncate(coins->Value()), uids[index]));
}

}  // namespace ruvo
