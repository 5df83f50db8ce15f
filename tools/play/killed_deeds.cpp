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
    post,
    trade,
    donate,
    buyForCoins,
    buyForGems,
    invade,
    actionKinds
};
constexpr std::array<std::string_view, actionKinds> actionNames = {
    "offers", "trades", "donations", "purchases for coins", "purchases for gems", "invasions"};
using Counts = std::array<int32_t, actionKinds>;

constexpr std::size_t traderCount = 4, victimCount = 12;
constexpr int32_t coins = 10'000'000, gems = 1'000'000, trophies = 1000, creatures = 60,
                  donation = 1;
constexpr std::string_view traderNamePrefix = "Trader ", victimNamePrefix = "Victim ";
/// Shop offers whose items players can't get in any other way.
constexpr int32_t coinOffer = 11, gemOffer = 15;

const ShopData& FindOffer(int32_t id) {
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
            // Only victims can lose a creature, so the traders' teams stay complete.
            profile.shieldTimeStamp = std::numeric_limits<int32_t>::max();
            profile.money = coins;
            profile.gems = gems;
            profile.coupleRuvoCapacity = profile.aggressionCount = 1'000'000;
            // Marks the daily reward as already received.
            account.rewardDay = practice::Now() / practice::secondsPerDay;
            while (std::ssize(*profile.ruvos) < creatures) {
                profile.ruvos->push_back(practice::MakeRuvo(2, name, RuvoStatus::kLocateUnknown));
            }
            const auto role = i == 0 ? AllianceRole::kALeader : AllianceRole::kAMember;
            alliance.people[account.Id()] = {static_cast<int32_t>(role), 0};
        }
        accounts.Save(account);
    }
    Alliances(folder / "alliances").Save(alliance);
}

// The players' actions

class Trader {
public:
    Trader(uint16_t port, std::string id, std::size_t index, uint32_t seed, int report)
        : peer(port), id(std::move(id)), index(index), chance(seed), report(report) {}

    /// Repeats random actions until the connection is lost.
    void Play() {
        peer.Send(C2SLoginAccount::Build(Def::PlatformType::Android, TraderName(index), id, ""));
        const auto profile = peer.Await<MPProfile>(kAccountReceived);
        const auto& team = *profile.teams->front().uids;
        for (const auto& ruvo : *profile.ruvos) {
            if (ruvo->lastInteractTimeStamp == 0 && std::ranges::count(team, ruvo->uid) == 0 &&
                ruvo->lastStatus == RuvoStatus::kLocateUnknown) {
                forSale.push_back(*ruvo->uid);
            }
        }
        while (true) {
            const auto action = static_cast<TraderAction>(chance() % actionKinds);
            try {
                if (!Do(action)) continue;
            } catch (const std::runtime_error& problem) {
                if (std::string_view(problem.what()).starts_with("refused")) continue;
                throw;
            }
            // The report arrives even if this process is killed immediately afterwards.
            const std::array<char, 2> word = {static_cast<char>('0' + index),
                                              static_cast<char>('0' + action)};
            if (write(report, word.data(), word.size()) < 0) return;
        }
    }

private:
    template <class Answer, class Request>
    Answer Ask(const Request& request, InnerGamePacketType response) {
        peer.Send(request);
        return peer.Await<Answer>(response);
    }
    template <class Things>
    const auto& AnyOf(const Things& things) {
        return things[chance() % things.size()];
    }

    /// Performs an action. Returns false if it isn't currently possible.
    bool Do(TraderAction action) {
        switch (action) {
            case post: {
                if (forSale.empty()) return false;
                const auto price = static_cast<int32_t>(100 + chance() % 900);
                peer.Send(C2SAuctionSellItem::Build({forSale.back(), price}));
                peer.Await(kAuctionSellItemResponse);
                forSale.pop_back();
                return true;
            }
            case trade: {
                const auto offers =
                    *Ask<MPAuctionSearchItemStruct>(C2SAuctionSearchItem::Build({}, 0),
                                                    kAuctionSearchItemResponse)
                         .auctionSellers;
                if (offers.empty()) return false;
                peer.Send(C2SAuctionBuyItem::Build(*AnyOf(offers).snapshot->uid));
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
                peer.Send(C2SLobbyEnterAggressionRequest::Build(*AnyOf(rivals).uuid, 0));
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
    std::mt19937 chance;
    const int report;
    std::vector<std::string> forSale;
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

        std::array<Counts, traderCount> done{};
        int64_t donated = 0;
        for (const Account& account : accounts.All()) {
            const std::string& name = *account.profile.alias;
            if (!name.starts_with(traderNamePrefix)) continue;
            Counts& mine = done.at(static_cast<std::size_t>(name.back() - '0'));
            const int32_t given = club->people.at(account.Id()).donated;
            donated += given;
            mine[post] = static_cast<int32_t>(std::ranges::count_if(
                *account.profile.ruvos,
                [](const auto& ruvo) { return ruvo->lastInteractTimeStamp > 0; }));
            mine[trade] = bought[name];
            mine[donate] = given / donation;
            mine[buyForCoins] = Amount(account, FindOffer(coinOffer).items.front().id);
            mine[buyForGems] = Amount(account, FindOffer(gemOffer).items.front().id);
            mine[invade] = won[name];

            const int32_t fee = Def::GetPostingFee();
            Expect(name + "'s coins",
                   account.profile.money + paid[name] + given + mine[post] * fee +
                       mine[buyForCoins] * Truncate(FindOffer(coinOffer).cost),
                   coins);
            Expect(name + "'s gems",
                   account.profile.gems + mine[buyForGems] * Truncate(FindOffer(gemOffer).cost),
                   gems);
            Expect(name + "'s prizes", Amount(account, Def::LpPotion), mine[invade]);
            Expect(name + "'s partners", std::ssize(*account.profile.onceRuvos),
                   mine[trade] + held[account.Id()]);
        }
        Expect("the alliance's experience", club->exp, donated);
        Expect("its skills",
               std::accumulate(club->skills.begin(), club->skills.end(), int64_t{0},
                               [](int64_t sum, const auto& skill) { return sum + skill.exp; }),
               donated);
        return done;
    }

private:
    static void Expect(const std::string& what, int64_t found, int64_t expected) {
        if (found == expected) return;
        throw std::runtime_error(Format("{0}: {1} instead of {2}", what, found, expected));
    }
    static int32_t Amount(const Account& account, int32_t item) {
        return account.WithTotalQuantity({item, 0, {}, {}}).itemquantity;
    }

    void CheckCreatures() {
        std::set<std::string> known;
        for (const Account& account : accounts.All()) {
            const std::string& name = *account.profile.alias;
            const bool isTrader = name.starts_with(traderNamePrefix);
            Expect(name + "'s creatures", std::ssize(*account.profile.ruvos),
                   isTrader ? creatures : 4);
            std::set<std::string> offered, captive;
            for (const auto& ruvo : *account.profile.ruvos) {
                if (!known.insert(*ruvo->uid).second)
                    throw std::runtime_error("Two creatures have the same ID");
                const RuvoStatus status = ruvo->lastStatus;
                if (status == RuvoStatus::kLocateAuctions) offered.insert(*ruvo->uid);
                if (status == RuvoStatus::kKidnapped) captive.insert(*ruvo->uid);
            }
            for (const auto& offer : *account.profile.myAuctionItems) offered.erase(*offer.uid);
            for (const auto& [uid, captivity] : account.captives) {
                captive.erase(uid);
                ++held[captivity.holder];
            }
            Expect(name + "'s creatures that are nowhere",
                   std::ssize(offered) + std::ssize(captive), 0);
        }
    }

    /// Counts other players' actions that are reported in this player's mails. The mails are never
    /// opened.
    void ReadMails(const Account& account) {
        int32_t lost = 0;
        for (const MPMail& mail : *account.profile.mails) {
            if (mail.title == "mail/sold/title") {
                const std::string& buyer = *mail.parameters->at(0);
                ++bought[buyer];
                paid[buyer] += mail.items->at(0)->itemquantity;
            } else if (mail.title == "mail/invaded/title") {
                lost += std::stoi(*mail.parameters->at(0));
                ++won[*mail.parameters->at(1)];
            }
        }
        if (account.profile.alias->starts_with(victimNamePrefix)) {
            Expect(*account.profile.alias + "'s trophies", account.profile.trophies,
                   trophies + lost);
        }
    }

    Accounts accounts;
    Alliances alliances;
    std::map<std::string, int32_t> bought, won, held;
    std::map<std::string, int64_t> paid;
};

// Killing the processes

class KillTest {
public:
    explicit KillTest(std::filesystem::path place) : folder(std::move(place)) {
        std::filesystem::remove_all(folder);
        CreateAccounts(folder);
        const Accounts accounts(folder);
        for (const Account& account : accounts.All()) ids[*account.profile.alias] = account.Id();
    }
    ~KillTest() { std::filesystem::remove_all(folder); }
    KillTest(const KillTest&) = delete;
    KillTest& operator=(const KillTest&) = delete;

    /// Kills the server, the players or both while they are busy. Throws if the accounts are
    /// inconsistent afterwards.
    void PlayAndKill(std::mt19937& chance) {
        constexpr unsigned int maxRunTime = 60;
        Process server([&](int out) {
            alarm(maxRunTime);
            const practice::PracticeServer running({.folder = folder});
            const std::string port = std::to_string(running.Port());
            if (write(out, port.data(), port.size()) > 0) pause();
        });
        const std::string port = server.Read();
        if (port.empty()) throw std::runtime_error("Can't start the server");
        Process players([&, seed = chance()](int out) {
            alarm(maxRunTime);
            std::vector<std::thread> threads;
            for (std::size_t i = 0; i < traderCount; ++i) {
                threads.emplace_back([&, i] {
                    try {
                        Trader(static_cast<uint16_t>(std::stoi(port)), ids.at(TraderName(i)), i,
                               static_cast<uint32_t>(seed + i), out)
                            .Play();
                    } catch (const std::exception&) {
                        // The server has been killed.
                    }
                });
            }
            for (std::thread& thread : threads) thread.join();
        });
        const auto wait = [&](int atMost) {
            std::this_thread::sleep_for(
                std::chrono::microseconds(std::uniform_int_distribution(0, atMost)(chance)));
        };
        // Waits until all players are active.
        std::string reported;
        while (reported.size() < 2 * traderCount) {
            const std::string more = players.Read();
            if (more.empty()) throw std::runtime_error("The players aren't doing anything");
            reported += more;
        }
        wait(200'000);
        const auto victim = chance() % 3;
        if (victim != 0) players.Kill();
        if (victim != 1) server.Kill();
        // Gives the other process time to notice.
        wait(20'000);
        if (!server.KillAndWait()) throw std::runtime_error("The server has crashed");
        players.KillAndWait();
        for (std::string more = players.Read(); !more.empty(); more = players.Read()) {
            reported += more;
        }
        finished += std::filesystem::exists(folder / "decided") ? 1 : 0;
        // Completes an interrupted commit.
        {
            const practice::Journal next(folder);
        }
        Compare(AccountChecker(folder).Check(), reported);
    }

    const std::array<Counts, traderCount>& Done() const { return done; }
    int Finished() const { return finished; }

private:
    /// Throws if a reported action wasn't stored, or if a player has more than one stored action
    /// that wasn't reported.
    void Compare(const std::array<Counts, traderCount>& stored, const std::string& reported) {
        std::array<Counts, traderCount> expected = done;
        for (std::size_t i = 0; i + 1 < reported.size(); i += 2) {
            ++expected.at(static_cast<std::size_t>(reported[i] - '0'))
                  .at(static_cast<std::size_t>(reported[i + 1] - '0'));
        }
        for (std::size_t i = 0; i < traderCount; ++i) {
            int32_t untold = 0;
            for (std::size_t action = 0; action < actionKinds; ++action) {
                const int32_t more = stored[i][action] - expected[i][action];
                if (more < 0) {
                    throw std::runtime_error(Format("{0} has lost {1} {2}", TraderName(i), -more,
                                                    std::string(actionNames[action])));
                }
                untold += more;
            }
            if (untold > 1)
                throw std::runtime_error("The server has stored several actions of " +
                                         TraderName(i) + " without reporting them");
        }
        done = stored;
    }

    const std::filesystem::path folder;
    std::map<std::string, std::string> ids;
    std::array<Counts, traderCount> done{};
    int finished = 0;
};

int KillAll(int kills) {
    constexpr int killsPerWorld = 10;
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("killed-deeds-" + practice::RandomId(8));
    std::mt19937 chance(std::random_device{}());
    Counts done{};
    int faults = 0, finished = 0;
    for (int killed = 0; killed < kills;) {
        KillTest world(folder);
        try {
            for (int i = 0; i < killsPerWorld && killed < kills; ++i) {
                ++killed;
                world.PlayAndKill(chance);
            }
        } catch (const std::exception& problem) {
            ++faults;
            std::cout << "Kill " << killed << ": " << problem.what() << std::endl;
        }
        finished += world.Finished();
        for (const Counts& trader : world.Done()) {
            std::ranges::transform(done, trader, done.begin(), std::plus());
        }
    }
    std::cout << kills << " kills; after " << finished
              << " of them, the next start completed an interrupted action\n";
    for (std::size_t action = 0; action < actionKinds; ++action) {
        std::cout << "  " << done[action] << " " << actionNames[action] << "\n";
    }
    std::cout << faults << " errors" << std::endl;
    return faults > 0 ? 1 : 0;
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
