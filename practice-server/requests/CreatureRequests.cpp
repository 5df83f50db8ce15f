#include "wire/messages/CreatureRequests.h"

#include <algorithm>
#include <set>

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Items.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/AccountRequests.h"

namespace ruvo::practice {

using enum InnerGamePacketType;

void SendRuvos(const PracticeServer& server, const Account& owner,
               const std::vector<MPRuvoStruct>& ruvos) {
    if (ruvos.empty()) return;
    server.SendToPlayer(owner.Id(), kPetStatusUpdateResponse,
                        MPRuvoStatusUpdateStruct{{{ruvos.begin(), ruvos.end()}}});
}

void AdvanceLevelQuests(const PracticeServer& server, Account& account,
                        std::span<const MPRuvoExpStruct> ruvoExps, int32_t gainedExp) {
    for (const auto& [uid, exp, lifePoints] : ruvoExps) {
        const int32_t id = account.GetRuvo(uid).id;
        const RuvoData& speciesData = Service<StaticDataContainer>().GetRuvoData()[id];
        const int32_t levels = speciesData.GetLevel(exp) - speciesData.GetLevel(exp - gainedExp);
        AdvanceQuests(server, account, QuestType::sumLevelUp, levels, id);
    }
}

namespace {

bool IsEgg(const MPRuvoStruct& ruvo) {
    const RuvoStatus status = ruvo.lastStatus;
    return status == RuvoStatus::kLocateEgg || status == RuvoStatus::kLocateHatch ||
           status == RuvoStatus::kLocateGuild;
}

void LevelUp(Client& client, const C2SRuvoLevelUp& request) {
    Account& me = client.GetMutableAccount();
    MPRuvoStruct& ruvo = me.GetRuvo(request.ruvoid);
    const RuvoData& speciesData = Service<StaticDataContainer>().GetRuvoData()[ruvo.id];
    const auto cost = Def::FindLevelUpCost(speciesData, ruvo.exp);
    if (!cost || *cost < 1 || IsEgg(ruvo)) throw RequestError::InvalidState;
    if (*cost != request.money) throw RequestError::WrongPrice;
    me.Pay({.coins = *cost});
    ruvo.exp = speciesData.GetRequiredExp(speciesData.GetLevel(ruvo.exp) + 1);
    client.Send(kPetLevelUpResponse, MPRuvoLevelUpStruct{ruvo.uid, me.profile.money, ruvo.exp});
    AdvanceQuests(client.server, me, QuestType::sumLevelUp, 1, ruvo.id);
}

/// Releases creatures and eggs in exchange for coins. Throws a `RequestError` if one is in a team
/// or isn't at home.
void Release(Client& client, const C2SRuvoSellRequest& request) {
    Account& me = client.GetMutableAccount();
    const auto& data = Service<StaticDataContainer>();
    const auto requested = request.ruvoids.value_or(std::vector<NullableText>());
    const std::set<NullableText> ids(requested.begin(), requested.end());
    if (ids.empty() || std::ssize(ids) > Truncate(data.GetGMSetting("RuvoSellMax"))) {
        throw RequestError::InvalidState;
    }
    int32_t value = 0;
    for (const NullableText& id : ids) {
        const MPRuvoStruct& ruvo = me.GetRuvo(id);
        const RuvoStatus status = ruvo.lastStatus;
        const bool isAvailable =
            status == RuvoStatus::kLocateUnknown || status == RuvoStatus::kLocateEgg;
        if (!isAvailable || me.IsInTeam(*id)) throw RequestError::InvalidState;
        value += Def::GetReleaseValue(data.GetRuvoData()[ruvo.id].GetLevel(ruvo.exp));
    }
    for (const NullableText& id : ids) me.Remove(*id);
    me.AddItem({Def::CoinItemId, value, {}, {}});
    client.Send(kPetSellResponse, MPRuvoSellStruct{me.profile.money, {{ids.begin(), ids.end()}}});
}

/// Restores a creature's life points. The first small potion is free if the creature has none left.
void UsePotion(Client& client, const C2SPetUsePotionRequest& request) {
    constexpr int32_t potionTutorial = 1;
    Account& me = client.GetMutableAccount();
    MPRuvoStruct& ruvo = me.GetRuvo(request.ruvoid);
    if (GetItemCategory(request.itemid) != Def::ItemCategory::LpPotion)
        throw RequestError::InvalidState;
    if (ruvo.lifePoint >= ruvo.maxLifePoint) throw RequestError::InvalidState;

    auto& tutorials = *me.profile.finishPopupTutorial;
    const bool isFree = ruvo.lifePoint == 0 && request.itemid == Def::LpPotion &&
                        std::ranges::count(tutorials, potionTutorial) == 0;
    if (isFree) {
        tutorials.push_back(potionTutorial);
    } else {
        me.Pay({.items = {{request.itemid, 1}}});
    }
    const int32_t points = Service<StaticDataContainer>().GetItemData()[request.itemid].amount;
    ruvo.lifePoint = std::min(ruvo.lifePoint + points, ruvo.maxLifePoint);
    client.Send(kPetUseLpPotionResponse,
                MPItemUsedStruct{me.WithTotalQuantity({request.itemid, 0, {}, {}}),
                                 me.profile.shieldTimeStamp});
    SendRuvos(client.server, me, {ruvo});
}

/// Adds a creature from the previous game, without experience. Each can be transferred only once.
void Transfer(Client& client, const C2STransferPet& request) {
    Account& me = client.GetMutableAccount();
    if (!Service<StaticDataContainer>().GetRuvoData().Find(request.pid))
        throw RequestError::UnknownObject;
    const std::vector<int32_t> values = {request.C, request.L, request.S,
                                         request.K, request.E, request.pid};
    if (std::ranges::count(me.transferredRuvos, values) > 0) throw RequestError::InvalidState;
    if (!me.HasRoomFor(Def::InventoryType::Ruvo)) throw RequestError::CapacityReached;
    me.transferredRuvos.push_back(values);
    const MPRuvoStruct ruvo = MakeRuvo(request.pid, *me.profile.alias, RuvoStatus::kLocateUnknown);
    me.profile.ruvos->push_back(ruvo);
    client.Send(kAccountTransferPetReceived, MPPetStatusUpdate{ruvo});
}

}  // namespace

std::span<const RequestHandler> CreatureHandlers() {
    static constexpr RequestHandler handlers[] = {
        handlerFor<LevelUp>,
        handlerFor<Release>,
        handlerFor<UsePotion>,
        handlerFor<Transfer>,
    };
    return handlers;
}

}  // namespace ruvo::practice
