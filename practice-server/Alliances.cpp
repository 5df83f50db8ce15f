#include "practice-server/Alliances.h"

#include "practice-server/Records.h"

namespace ruvo::practice {

AllianceRole Alliance::RoleOf(const std::string& player) const {
    const auto found = people.find(player);
    return found == people.end() ? AllianceRole::kAUnknown : AllianceRole{found->second.role};
}

std::vector<std::string> Alliance::Members() const {
    std::vector<std::string> members;
    for (const auto& [id, person] : people) {
        if (RoleOf(id) >= AllianceRole::kAMember) members.push_back(id);
    }
    return members;
}

std::string Alliance::Leader() const {
    for (const auto& [id, person] : people) {
        if (RoleOf(id) == AllianceRole::kALeader) return id;
    }
    return {};
}

Alliances::Alliances(std::filesystem::path place, Journal* journal)
    : folder(std::move(place)), journal(journal) {
    ReadRecords<Alliance>(folder, [this](Alliance alliance) { Add(std::move(alliance)); });
}

Alliance* Alliances::Find(const std::string& id) {
    const auto found = alliances.find(id);
    return found == alliances.end() ? nullptr : &found->second;
}

Alliance* Alliances::FindOf(const std::string& player) {
    for (auto& [id, alliance] : alliances) {
        if (alliance.people.contains(player)) return &alliance;
    }
    return nullptr;
}

std::vector<MPAllianceSkillStruct> Alliances::SkillsOf(const std::string& player) {
    const Alliance* const alliance = FindOf(player);
    const bool isMember = alliance && alliance->RoleOf(player) >= AllianceRole::kAMember;
    return isMember ? alliance->skills : std::vector<MPAllianceSkillStruct>();
}

Alliance& Alliances::Add(Alliance alliance) {
    const std::string id = alliance.id;
    return alliances.insert_or_assign(id, std::move(alliance)).first->second;
}

void Alliances::Save(const Alliance& alliance) const {
    WriteRecord(FileOf(alliance.id), alliance, journal);
}

void Alliances::Remove(const std::string& id) {
    journal ? journal->Note(FileOf(id), "") : void(std::filesystem::remove(FileOf(id)));
    alliances.erase(id);
}

}  // namespace ruvo::practice
