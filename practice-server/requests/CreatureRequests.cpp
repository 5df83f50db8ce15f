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

void ShowRuvos(const PracticeServer& server, const Account& owner,
               const std::vector<MPRuvoStruct>& ruvos) {
    if (ruvos.empty()) return;
    server.Tell(owner.Id(), kPetStatusUpdateResponse,
                MPRuvoStatusUpdateStruct{{{ruvos.begin(), ruvos.end()}}});
}

void CountLevels(const PracticeServer& server, Account& account,
                 std::span<const MPRuvoExpStruct> victors, int32_t learnt) {
    for (const auto& [uid, exp, lifePoints] : victors) {
        const int32_t id = account.GetRuvo(uid).id;
        const RuvoData& species = Service<StaticDataContainer>().GetRuvoData()[id];
        const int32_t levels = species.GetLevel(exp) - species.GetLevel(exp - learnt);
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
    Account& me = client.ChangeMe();
    MPRuvoStruct& ruvo = me.GetRuvo(request.ruvoid);
    const RuvoData& species = Service<StaticDataContainer>().GetRuvoData()[ruvo.id];
    const auto cost = Def::FindLevelUpCost(species, ruvo.exp);
    if (!cost || *cost < 1 || IsEgg(ruvo)) throw Refusal::NotNow;
    if (*cost != request.money) throw Refusal::WrongPrice;
    me.Pay({.coins = *cost});
    ruvo.exp = species.GetRequiredExp(species.GetLevel(ruvo.exp) + 1);
    client.Send(kPetLevelUpResponse, MPRuvoLevelUpStruct{ruvo.uid, me.profile.money, ruvo.exp});
    AdvanceQuests(client.server, me, QuestType::sumLevelUp, 1, ruvo.id);
}

/// Eggs may go too, but no creature that belongs to a team or is elsewhere.
void Release(Client& client, const C2SRuvoSellRequest& request) {
    Account& me = client.ChangeMe();
    const auto& data = Service<StaticDataContainer>();
    const auto asked = request.ruvoids.value_or(std::vector<NullableText>());
    const std::set<NullableText> ids(asked.begin(), asked.end());
    if (ids.empty() || std::ssize(ids) > Truncate(data.GetGMSetting("RuvoSellMax"))) {
        throw Refusal::NotNow;
    }
    int32_t value = 0;
    for (const NullableText& id : ids) {
        const MPRuvoStruct& ruvo = me.GetRuvo(id);
        const RuvoStatus status = ruvo.lastStatus;
        const bool isHome =
            status == RuvoStatus::kLocateUnknown || status == RuvoStatus::kLocateEgg;
        if (!isHome || me.IsInTeam(*id)) throw Refusal::NotNow;
        value += Def::GetReleaseValue(data.GetRuvoData()[ruvo.id].GetLevel(ruvo.exp));
    }
    for (const NullableText& id : ids) me.Remove(*id);
    me.Take({Def::CoinItemId, value, {}, {}});
    client.Send(kPetSellResponse, MPRuvoSellStruct{me.profile.money, {{ids.begin(), ids.end()}}});
}

/// The first small potion is free for a creature that has no life point left.
void UsePotion(Client& client, const C2SPetUsePotionRequest& request) {
    constexpr int32_t potionTutorial = 1;
    Account& me = client.ChangeMe();
    MPRuvoStruct& ruvo = me.GetRuvo(request.ruvoid);
    if (CategoryOf(request.itemid) != Def::ItemCategory::LpPotion) throw Refusal::NotNow;
    if (ruvo.lifePoint >= ruvo.maxLifePoint) throw Refusal::NotNow;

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
                MPItemUsedStruct{me.Held({request.itemid, 0, {}, {}}), me.profile.shieldTimeStamp});
    ShowRuvos(client.server, me, {ruvo});
}

/// A creature comes over once, as young as it was found.
void Transfer(Client& client, const C2STransferPet& request) {
    Account& me = client.ChangeMe();
    if (!Service<StaticDataContainer>().GetRuvoData().Find(request.pid)) throw Refusal::NotYours;
    const std::vector<int32_t> values = {request.C, request.L, request.S,
                                         request.K, request.E, request.pid};
    if (std::ranges::count(me.arrivals, values) > 0) throw Refusal::NotNow;
    if (!me.HasRoomFor(Def::InventoryType::Ruvo)) throw Refusal::NoRoom;
    me.arrivals.push_back(values);
    const MPRuvoStruct ruvo = MakeRuvo(request.pid, *me.profile.alias, RuvoStatus::kLocateUnknown);
    me.profile.ruvos->push_back(ruvo);
    client.Send(kAccountTransferPetReceived, MPPetStatusUpdate{ruvo});
}

}  // namespace

std::span<const RequestRow> CreatureRows() {
    static constexpr RequestRow rows[] = {
        rowOf<LevelUp>,
        rowOf<Release>,
        rowOf<UsePotion>,
        rowOf<Transfer>,
    };
    return rows;
}

}  // namespace ruvo::practice
