#include <unistd.h>

#include <algorithm>
#include <array>
#include <iostream>
#include <numeric>
#include <random>
#include <set>
#include <thread>

#include "base/CommandLine.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Items.h"
#include "definitions/rows/Social.h"
#include "host/Application.h"
#include "host/time/Clock.h"
#include "practice-server/PracticeServer.h"
#include "tests/StaticData.h"
#include "tests/practice/Peer.h"
#include "tools/play/Process.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/AllianceRequests.h"
#include "wire/messages/LobbyRequests.h"
#include "wire/messages/MarketRequests.h"

/// Kills the practice server and its players in the middle of their actions, and then checks the
/// accounts.
namespace ruvo {
namespace {

using enum InnerGamePacketType;
using practice::Account;
using practice::Accounts;
using practice::Alliance;
using practice::Alliances;

enum TraderAction : std::size_t {
    postOffer,
    buyPartner,
    donate,
    buyForCoins,
    buyForGems,
    invade,
    actionTypeCount
};
constexpr std::array<std::string_view, actionTypeCount> actionNames = {
    "offers", "trades", "donations", "purchases for coins", "purchases for gems", "invasions"};
using Counts = std::array<int32_t, actionTypeCount>;

constexpr std::size_t traderCount = 4, victimCount = 12;
constexpr int32_t coins = 10'000'000, gems = 1'000'000, trophies = 1000, creatures = 60,
                  donation = 1;
constexpr std::string_view traderNamePrefix = "Trader ", victimNamePrefix = "Victim ";
/// Shop offers whose items the traders can't get in any other way.
constexpr int32_t coinOffer = 11, gemOffer = 15;

const ShopData& GetShopOffer(int32_t id) {
    const auto offers = Service<StaticDataContainer>().GetShopData();
    return *std::ranges::find(offers, id, &ShopData::id);
}

std::string TraderName(std::size_t index) {
    return std::string(traderNamePrefix) + std::to_string(index);
}

// The initial state

void CreateAccounts(const std::filesystem::path& folder) {
    Accounts accounts(folder);
    Alliance alliance;
    alliance.id = "club";
    alliance.badge = {0, 0, 0, 0, 0, 0};
    for (std::size_t i = 0; i < traderCount + victimCount; ++i) {
        const bool isTrader = i < traderCount;
        const std::string name =
            isTrader ? TraderName(i) : std::string(victimNamePrefix) + std::to_string(i);
        Account& account = accounts.Create(name, name);
        MPProfile& profile = account.profile;
        profile.tutorialStep = Service<StaticDataContainer>().GetTutorialData().Count();
        profile.trophies = trophies;
        if (isTrader) {
            // Shields the traders, so that only victims can lose creatures.
            profile.shieldTimeStamp = std::numeric_limits<int32_t>::max();
            profile.money = coins;
            profile.gems = gems;
            profile.coupleRuvoCapacity = profile.aggressionCount = 1'000'000;
            // Marks the daily reward as already received.
            account.lastRewardDay = practice::Now() / practice::secondsPerDay;
            while (std::ssize(*profile.ruvos) < creatures) {
                profile.ruvos->push_back(practice::MakeRuvo(2, name, RuvoStatus::kLocateUnknown));
            }
            const auto role = i == 0 ? AllianceRole::kALeader : AllianceRole::kAMember;
            alliance.memberships[account.Id()] = {static_cast<int32_t>(role), 0};
        }
        accounts.Save(account);
    }
    Alliances(folder / "alliances").Save(alliance);
}

// The players' actions

class Trader {
public:
    Trader(uint16_t port, std::string id, std::size_t index, uint32_t seed, int outputFd)
        : peer(port), id(std::move(id)), index(index), randomEngine(seed), outputFd(outputFd) {}

    /// Repeats random actions until the connection is lost.
    void Play() {
        peer.Send(C2SLoginAccount::Build(Def::PlatformType::Android, TraderName(index), id, ""));
        const auto profile = peer.Await<MPProfile>(kAccountReceived);
        const auto& team = *profile.teams->front().uids;
        for (const auto& ruvo : *profile.ruvos) {
            if (ruvo->lastInteractionTime == 0 && std::ranges::count(team, ruvo->uid) == 0 &&
                ruvo->lastStatus == RuvoStatus::kLocateUnknown) {
                unsoldUids.push_back(*ruvo->uid);
            }
        }
        while (true) {
            const auto action = static_cast<TraderAction>(randomEngine() % actionTypeCount);
            try {
                if (!TryAction(action)) continue;
            } catch (const std::runtime_error& exception) {
                if (std::string_view(exception.what()).starts_with("refused")) continue;
                throw;
            }
            // The report arrives even if this process is killed immediately afterwards.
            const std::array<char, 2> message = {static_cast<char>('0' + index),
                                                 static_cast<char>('0' + action)};
            if (write(outputFd, message.data(), message.size()) < 0) return;
        }
    }

private:
    template <class Answer, class Request>
    Answer Ask(const Request& request, InnerGamePacketType response) {
        peer.Send(request);
        return peer.Await<Answer>(response);
    }
    template <class Things>
    const auto& PickRandom(const Things& elements) {
        return elements[randomEngine() % elements.size()];
    }

    /// Performs an action. Returns false if it isn't currently possible.
    bool TryAction(TraderAction action) {
        switch (action) {
            case postOffer: {
                if (unsoldUids.empty()) return false;
                const auto price = static_cast<int32_t>(100 + randomEngine() % 900);
                peer.Send(C2SAuctionSellItem::Build({unsoldUids.back(), price}));
                peer.Await(kAuctionSellItemResponse);
                unsoldUids.pop_back();
                return true;
            }
            case buyPartner: {
                const auto offers =
                    *Ask<MPAuctionSearchItemStruct>(C2SAuctionSearchItem::Build({}, 0),
                                                    kAuctionSearchItemResponse)
                         .auctionSellers;
                if (offers.empty()) return false;
                peer.Send(C2SAuctionBuyItem::Build(*PickRandom(offers).snapshot->uid));
                peer.Await(kAuctionBuyItemResponse);
                return true;
            }
            case donate:
                peer.Send(C2SAllianceSkillDonateRequest::Build(1, donation));
                // All members are notified of all donations.
                while (
                    peer.Await<MPAllianceDonateStruct>(kAllianceSkillDonateResponse).donator.uid !=
                    id) {
                }
                return true;
            case buyForCoins:
            case buyForGems:
                peer.Send(C2SBuyItem::Build(action == buyForCoins ? coinOffer : gemOffer, 1));
                peer.Await(kShopBuyItemResponse);
                return true;
            default: {
                const auto rivals = *Ask<MPLobbySearchAggressionStruct>(
                                         C2SLobbySearchAggressionRequest::Build(1, false),
                                         kSearchAggressionResponse)
                                         .rival;
                if (rivals.empty()) return false;
                peer.Send(C2SLobbyEnterAggressionRequest::Build(*PickRandom(rivals).uuid, 0));
                peer.Await(kEnterAggressionResponse);
                peer.Send(C2SFinishAggressionRequest::Build(NetFinishStatus::Win, {5, 5, 5}));
                peer.Await(kFinishAggressionResponse);
                return true;
            }
        }
    }

    Peer peer;
    const std::string id;
    const std::size_t index;
    std::mt19937 randomEngine;
    const int outputFd;
    std::vector<std::string> unsoldUids;
};

// Checking the accounts

class AccountChecker {
public:
    explicit AccountChecker(const std::filesystem::path& folder)
        : accounts(folder), alliances(folder / "alliances") {}

    /// Returns each trader's actions according to the stored data. Throws if the data is
    /// inconsistent.
    std::array<Counts, traderCount> Check() {
        Expect("accounts", std::ranges::distance(accounts.All()), traderCount + victimCount);
        const Alliance* const club = alliances.Find("club");
        if (!club) throw std::runtime_error("The alliance no longer exists");
        CheckCreatures();
        for (const Account& account : accounts.All()) ReadMails(account);

        std::array<Counts, traderCount> actionCounts{};
        int64_t totalDonations = 0;
        for (const Account& account : accounts.All()) {
            const std::string& name = *account.profile.alias;
            if (!name.starts_with(traderNamePrefix)) continue;
            Counts& counts = actionCounts.at(static_cast<std::size_t>(name.back() - '0'));
            const int32_t donatedCoins = club->memberships.at(account.Id()).donatedCoins;
            totalDonations += donatedCoins;
            counts[postOffer] = static_cast<int32_t>(std::ranges::count_if(
                *account.profile.ruvos,
                [](const auto& ruvo) { return ruvo->lastInteractionTime > 0; }));
            counts[buyPartner] = purchaseCounts[name];
            counts[donate] = donatedCoins / donation;
            counts[buyForCoins] = Amount(account, GetShopOffer(coinOffer).items.front().id);
            counts[buyForGems] = Amount(account, GetShopOffer(gemOffer).items.front().id);
            counts[invade] = invasionCounts[name];

            const int32_t fee = Def::GetPostingFee();
            Expect(name + "'s coins",
                   account.profile.money + paidCoins[name] + donatedCoins +
                       counts[postOffer] * fee +
                       counts[buyForCoins] * Truncate(GetShopOffer(coinOffer).cost),
                   coins);
            Expect(
                name + "'s gems",
                account.profile.gems + counts[buyForGems] * Truncate(GetShopOffer(gemOffer).cost),
                gems);
            Expect(name + "'s prizes", Amount(account, Def::LpPotion), counts[invade]);
            Expect(name + "'s partners", std::ssize(*account.profile.onceRuvos),
                   counts[buyPartner] + captiveCounts[account.Id()]);
        }
        Expect("the alliance's experience", club->exp, totalDonations);
        Expect("its skills",
               std::accumulate(club->skills.begin(), club->skills.end(), int64_t{0},
                               [](int64_t sum, const auto& skill) { return sum + skill.exp; }),
               totalDonations);
        return actionCounts;
    }

private:
    static void Expect(const std::string& description, int64_t found, int64_t expected) {
        if (found == expected) return;
        throw std::runtime_error(Format("{0}: {1} instead of {2}", description, found, expected));
    }
    static int32_t Amount(const Account& account, int32_t item) {
        return account.WithTotalQuantity({item, 0, {}, {}}).itemquantity;
    }

    void CheckCreatures() {
        std::set<std::string> knownUids;
        for (const Account& account : accounts.All()) {
            const std::string& name = *account.profile.alias;
            const bool isTrader = name.starts_with(traderNamePrefix);
            Expect(name + "'s creatures", std::ssize(*account.profile.ruvos),
                   isTrader ? creatures : 4);
            std::set<std::string> offeredUids, captiveUids;
            for (const auto& ruvo : *account.profile.ruvos) {
                if (!knownUids.insert(*ruvo->uid).second)
                    throw std::runtime_error("Two creatures have the same ID");
                const RuvoStatus status = ruvo->lastStatus;
                if (status == RuvoStatus::kLocateAuctions) offeredUids.insert(*ruvo->uid);
                if (status == RuvoStatus::kKidnapped) captiveUids.insert(*ruvo->uid);
            }
            for (const auto& offer : *account.profile.myAuctionItems) offeredUids.erase(*offer.uid);
            for (const auto& [uid, captivity] : account.captives) {
                captiveUids.erase(uid);
                ++captiveCounts[captivity.holder];
            }
            Expect(name + "'s creatures that are nowhere",
                   std::ssize(offeredUids) + std::ssize(captiveUids), 0);
        }
    }

    /// Counts other players' actions that are reported in this player's mails. The mails are never
    /// opened.
    void ReadMails(const Account& account) {
        int32_t lost = 0;
        for (const MPMail& mail : *account.profile.mails) {
            if (mail.title == "mail/sold/title") {
                const std::string& buyer = *mail.parameters->at(0);
                ++purchaseCounts[buyer];
                paidCoins[buyer] += mail.items->at(0)->itemquantity;
            } else if (mail.title == "mail/invaded/title") {
                lost += std::stoi(*mail.parameters->at(0));
                ++invasionCounts[*mail.parameters->at(1)];
            }
        }
        if (account.profile.alias->starts_with(victimNamePrefix)) {
            Expect(*account.profile.alias + "'s trophies", account.profile.trophies,
                   trophies + lost);
        }
    }

    Accounts accounts;
    Alliances alliances;
    std::map<std::string, int32_t> purchaseCounts, invasionCounts, captiveCounts;
    std::map<std::string, int64_t> paidCoins;
};

// Killing the processes

class KillTest {
public:
    explicit KillTest(std::filesystem::path path) : folder(std::move(path)) {
        std::filesystem::remove_all(folder);
        CreateAccounts(folder);
        const Accounts accounts(folder);
        for (const Account& account : accounts.All())
            playerIds[*account.profile.alias] = account.Id();
    }
    ~KillTest() { std::filesystem::remove_all(folder); }
    KillTest(const KillTest&) = delete;
    KillTest& operator=(const KillTest&) = delete;

    /// Kills the server, the players or both while they are busy. Throws if the accounts are
    /// inconsistent afterwards.
    void PlayAndKill(std::mt19937& randomEngine) {
        constexpr unsigned int maxRunTime = 60;
        Process server([&](int out) {
            alarm(maxRunTime);
            const practice::PracticeServer running({.folder = folder});
            const std::string port = std::to_string(running.Port());
            if (write(out, port.data(), port.size()) > 0) pause();
        });
        const std::string port = server.Read();
        if (port.empty()) throw std::runtime_error("Can't start the server");
        Process players([&, seed = randomEngine()](int out) {
            alarm(maxRunTime);
            std::vector<std::thread> threads;
            for (std::size_t i = 0; i < traderCount; ++i) {
                threads.emplace_back([&, i] {
                    try {
                        Trader(static_cast<uint16_t>(std::stoi(port)), playerIds.at(TraderName(i)),
                               i, static_cast<uint32_t>(seed + i), out)
                            .Play();
                    } catch (const std::exception&) {
                        // The server has been killed.
                    }
                });
            }
            for (std::thread& thread : threads) thread.join();
        });
        const auto wait = [&](int maxMicroseconds) {
            std::this_thread::sleep_for(std::chrono::microseconds(
                std::uniform_int_distribution(0, maxMicroseconds)(randomEngine)));
        };
        // Waits until the players have reported a few actions.
        std::string reports;
        while (reports.size() < 2 * traderCount) {
            const std::string more = players.Read();
            if (more.empty()) throw std::runtime_error("The players aren't doing anything");
            reports += more;
        }
        wait(200'000);
        const auto killTarget = randomEngine() % 3;
        if (killTarget != 0) players.Kill();
        if (killTarget != 1) server.Kill();
        // Gives the surviving process time to react.
        wait(20'000);
        if (!server.KillAndWait()) throw std::runtime_error("The server has crashed");
        players.KillAndWait();
        for (std::string more = players.Read(); !more.empty(); more = players.Read()) {
            reports += more;
        }
        completedCommits += std::filesystem::exists(folder / "decided") ? 1 : 0;
        // Completes an interrupted commit.
        {
            const practice::Journal next(folder);
        }
        Compare(AccountChecker(folder).Check(), reports);
    }

    const std::array<Counts, traderCount>& GetActionCounts() const { return actionCounts; }
    int GetCompletedCommits() const { return completedCommits; }

private:
    /// Throws if a reported action wasn't stored, or if a player has more than one stored action
    /// that wasn't reported.
    void Compare(const std::array<Counts, traderCount>& stored, const std::string& reports) {
        std::array<Counts, traderCount> expected = actionCounts;
        for (std::size_t i = 0; i + 1 < reports.size(); i += 2) {
            ++expected.at(static_cast<std::size_t>(reports[i] - '0'))
                  .at(static_cast<std::size_t>(reports[i + 1] - '0'));
        }
        for (std::size_t i = 0; i < traderCount; ++i) {
            int32_t unreportedCount = 0;
            for (std::size_t action = 0; action < actionTypeCount; ++action) {
                const int32_t more = stored[i][action] - expected[i][action];
                if (more < 0) {
                    throw std::runtime_error(Format("{0} has lost {1} {2}", TraderName(i), -more,
                                                    std::string(actionNames[action])));
                }
                unreportedCount += more;
            }
            if (unreportedCount > 1)
                throw std::runtime_error("The server has stored several actions of " +
                                         TraderName(i) + " without reporting them");
        }
        actionCounts = stored;
    }

    const std::filesystem::path folder;
    std::map<std::string, std::string> playerIds;
    std::array<Counts, traderCount> actionCounts{};
    int completedCommits = 0;
};

int KillAll(int kills) {
    constexpr int killsPerTest = 10;
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("killed-deeds-" + practice::GenerateSecureId(8));
    std::mt19937 randomEngine(std::random_device{}());
    Counts actionCounts{};
    int errorCount = 0, completedCommits = 0;
    for (int killCount = 0; killCount < kills;) {
        KillTest test(folder);
        try {
            for (int i = 0; i < killsPerTest && killCount < kills; ++i) {
                ++killCount;
                test.PlayAndKill(randomEngine);
            }
        } catch (const std::exception& exception) {
            ++errorCount;
            std::cout << "Kill " << killCount << ": " << exception.what() << std::endl;
        }
        completedCommits += test.GetCompletedCommits();
        for (const Counts& trader : test.GetActionCounts()) {
            std::ranges::transform(actionCounts, trader, actionCounts.begin(), std::plus());
        }
    }
    std::cout << kills << " kills; after " << completedCommits
              << " of them, the next start completed an interrupted action\n";
    for (std::size_t action = 0; action < actionTypeCount; ++action) {
        std::cout << "  " << actionCounts[action] << " " << actionNames[action] << "\n";
    }
    std::cout << errorCount << " errors" << std::endl;
    return errorCount > 0 ? 1 : 0;
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    int kills = 100;
    ruvo::CommandLine line(
        "killed_deeds",
        "Kills the practice server, its clients or both while players trade, donate, invade and "
        "buy.\nThen checks that all coins, gems and creatures are where they should be, and that "
        "no reported\naction is lost. Run it from the project's root.");
    line.add_option("KILLS", kills, "Number of kills (default: 100)")
        ->check(ruvo::CommandLine::Count());
    line.footer(
        "Exit status: 0 for success, 1 if data is lost or inconsistent, 2 for invalid arguments.");
    return line.Run(count, arguments, [&] {
        const ruvo::host::Application application;
        ruvo::Service<ruvo::host::Clock>().FollowSystemClock();
        ruvo::LoadStaticData();
        return ruvo::KillAll(kills);
    });
}
