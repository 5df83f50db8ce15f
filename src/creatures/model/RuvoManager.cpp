#include "creatures/model/RuvoManager.h"

namespace ruvo {

std::shared_ptr<Ruvo> RuvoManager::getRuvo(std::string_view uid) const {
    const auto* found = mDict.Find(uid);
    return found ? *found : nullptr;
}

RuvoList RuvoManager::GetAllRuvo() const {
    return GetAllRuvo([](const Ruvo&) { return true; });
}

RuvoList RuvoManager::GetAllRuvo(const std::function<bool(const Ruvo&)>& predicate) const {
    RuvoList matches;
    for (const auto& [uid, ruvo] : mDict) {
        if (predicate(*ruvo)) matches.push_back(ruvo);
    }
    return matches;
}

void RuvoManager::addRuvo(const std::shared_ptr<Ruvo>& ruvo) {
    if (const auto existingRuvo = getRuvo(ruvo->UID())) {
        existingRuvo->UpdateRuvo(ruvo->Values());
    } else {
        mDict.Add(ruvo->UID(), ruvo);
    }
}

void RuvoManager::updateRuvos(const RuvoList& ruvos) {
    for (const auto& ruvo : ruvos) addRuvo(ruvo);
    OnRuvoChanged(ruvos);
    bool isAnyNew = false;
    for (const auto& ruvo : ruvos) {
        const bool isHidden = !IsHatched(*ruvo) && !ruvo->Values().viewed;
        if (!isHidden) isAnyNew |= ruvoHistoryCache.addHistory(ruvo->SpeciesId());
    }
    if (isAnyNew) ruvoHistoryCache.save();
}

void RuvoManager::LevelUp(std::string_view uid, int32_t exp) {
    if (const auto ruvo = getRuvo(uid)) ruvo->LevelUp(exp);
}

void RuvoManager::ChangeLP(std::string_view uid, int32_t lp) {
    if (const auto ruvo = getRuvo(uid)) ruvo->ChangeLP(lp);
}

bool RuvoManager::isEnable(std::string_view uid) const {
    const auto ruvo = getRuvo(uid);
    return ruvo && ruvo->Status() == RuvoStatus::kLocateUnknown && !teams.HasMember(uid);
}

bool RuvoManager::IsOnTrade(std::string_view uid) const {
    const auto ruvo = getRuvo(uid);
    return ruvo && ruvo->Status() == RuvoStatus::kLocateAuctions;
}

}  // namespace ruvo
