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

/// Kills the practice server and its players amid their deeds, and then does the accounts.
namespace ruvo {
namespace {

using enum InnerGamePacketType;
using practice::Account;
using practice::Accounts;
using practice::Alliance;
using practice::Alliances;

enum Deed : std::size_t { post, trade, donate, buyForCoins, buyForGems, invade, deedKinds };
constexpr std::array<std::string_view, deedKinds> deedNames = {
    "offers", "trades", "donations", "purchases for coins", "purchases for gems", "invasions"};
using Counts = std::array<int32_t, deedKinds>;

constexpr std::size_t traders = 4, victims = 12;
constexpr int32_t coins = 10'000'000, gems = 1'000'000, trophies = 1000, creatures = 60,
                  donation = 1;
constexpr std::string_view traderName = "Trader ", victimName = "Victim ";
/// Rows of the shop whose items come from nowhere else.
constexpr int32_t coinOffer = 11, gemOffer = 15;

const ShopData& Offer(int32_t id) {
    const auto offers = Service<StaticDataContainer>().GetShopData();
    return *std::ranges::find(offers, id, &ShopData::id);
}

std::string TraderName(std::size_t place) {
    return std::string(traderName) + std::to_string(place);
}

// The world

void Settle(const std::filesystem::path& folder) {
    Accounts accounts(folder);
    Alliance alliance;
    alliance.id = "club";
    alliance.badge = {0, 0, 0, 0, 0, 0};
    for (std::size_t i = 0; i < traders + victims; ++i) {
        const bool isTrader = i < traders;
        const std::string name =
            isTrader ? TraderName(i) : std::string(victimName) + std::to_string(i);
        Account& account = accounts.Create(name, name);
        MPProfile& profile = account.profile;
        profile.tutorialStep = Service<StaticDataContainer>().GetTutorialData().Count();
        profile.trophies = trophies;
        if (isTrader) {
            // Nobody but the victims loses a creature, so that all teams stay whole.
            profile.shieldTimeStamp = std::numeric_limits<int32_t>::max();
            profile.money = coins;
            profile.gems = gems;
            profile.coupleRuvoCapacity = profile.aggressionCount = 1'000'000;
            // Today's gifts have come.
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

// What players do

class Trader {
public:
    Trader(uint16_t port, std::string id, std::size_t place, uint32_t seed, int report)
        : peer(port), id(std::move(id)), place(place), chance(seed), report(report) {}

    /// Until the line is cut.
    void Play() {
        peer.Send(C2SLoginAccount::Build(Def::PlatformType::Android, TraderName(place), id, ""));
        const auto profile = peer.Await<MPProfile>(kAccountReceived);
        const auto& team = *profile.teams->front().uids;
        for (const auto& ruvo : *profile.ruvos) {
            if (ruvo->lastInteractTimeStamp == 0 && std::ranges::count(team, ruvo->uid) == 0 &&
                ruvo->lastStatus == RuvoStatus::kLocateUnknown) {
                forSale.push_back(*ruvo->uid);
            }
        }
        while (true) {
            const auto deed = static_cast<Deed>(chance() % deedKinds);
            try {
                if (!Do(deed)) continue;
            } catch (const std::runtime_error& problem) {
                if (std::string_view(problem.what()).starts_with("refused")) continue;
                throw;
            }
            // Even if this process is killed right behind it, the word is out.
            const std::array<char, 2> word = {static_cast<char>('0' + place),
                                              static_cast<char>('0' + deed)};
            if (write(report, word.data(), word.size()) < 0) return;
        }
    }

private:
    template <class Answer, class Request>
    Answer Ask(const Request& request, InnerGamePacketType answer) {
        peer.Send(request);
        return peer.Await<Answer>(answer);
    }
    template <class Things>
    const auto& AnyOf(const Things& things) {
        return things[chance() % things.size()];
    }

    /// False when there is nothing to do.
    bool Do(Deed deed) {
        switch (deed) {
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
                // All members hear of all donations.
                while (
                    peer.Await<MPAllianceDonateStruct>(kAllianceSkillDonateResponse).donator.uid !=
                    id) {
                }
                return true;
            case buyForCoins:
            case buyForGems:
                peer.Send(C2SBuyItem::Build(deed == buyForCoins ? coinOffer : gemOffer, 1));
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
    const std::size_t place;
    std::mt19937 chance;
    const int report;
    std::vector<std::string> forSale;
};

// The accounts

class Books {
public:
    explicit Books(const std::filesystem::path& folder)
        : accounts(folder), alliances(folder / "alliances") {}

    /// What the traders have done, by what is stored. Fails when something doesn't add up.
    std::array<Counts, traders> Check() {
        Expect("accounts", std::ranges::distance(accounts.All()), traders + victims);
        const Alliance* const club = alliances.Find("club");
        if (!club) throw std::runtime_error("The alliance is gone.");
        CheckCreatures();
        for (const Account& account : accounts.All()) ReadMails(account);

        std::array<Counts, traders> done{};
        int64_t donated = 0;
        for (const Account& account : accounts.All()) {
            const std::string& name = *account.profile.alias;
            if (!name.starts_with(traderName)) continue;
            Counts& mine = done.at(static_cast<std::size_t>(name.back() - '0'));
            const int32_t given = club->people.at(account.Id()).donated;
            donated += given;
            mine[post] = static_cast<int32_t>(std::ranges::count_if(
                *account.profile.ruvos,
                [](const auto& ruvo) { return ruvo->lastInteractTimeStamp > 0; }));
            mine[trade] = bought[name];
            mine[donate] = given / donation;
            mine[buyForCoins] = Amount(account, Offer(coinOffer).items.front().id);
            mine[buyForGems] = Amount(account, Offer(gemOffer).items.front().id);
            mine[invade] = won[name];

            const int32_t fee = Def::GetPostingFee();
            Expect(name + "'s coins",
                   account.profile.money + paid[name] + given + mine[post] * fee +
                       mine[buyForCoins] * Truncate(Offer(coinOffer).cost),
                   coins);
            Expect(name + "'s gems",
                   account.profile.gems + mine[buyForGems] * Truncate(Offer(gemOffer).cost), gems);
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
        throw std::runtime_error(Format("{0}: {1} in place of {2}", what, found, expected));
    }
    static int32_t Amount(const Account& account, int32_t item) {
        return account.Held({item, 0, {}, {}}).itemquantity;
    }

    void CheckCreatures() {
        std::set<std::string> known;
        for (const Account& account : accounts.All()) {
            const std::string& name = *account.profile.alias;
            const bool isTrader = name.starts_with(traderName);
            Expect(name + "'s creatures", std::ssize(*account.profile.ruvos),
                   isTrader ? creatures : 4);
            std::set<std::string> offered, captive;
            for (const auto& ruvo : *account.profile.ruvos) {
                if (!known.insert(*ruvo->uid).second) throw std::runtime_error("A double.");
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

    /// They are never opened, and tell what others have done.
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
        if (account.profile.alias->starts_with(victimName)) {
            Expect(*account.profile.alias + "'s trophies", account.profile.trophies,
                   trophies + lost);
        }
    }

    Accounts accounts;
    Alliances alliances;
    std::map<std::string, int32_t> bought, won, held;
    std::map<std::string, int64_t> paid;
};

// Who kills them

class World {
public:
    explicit World(std::filesystem::path place) : folder(std::move(place)) {
        std::filesystem::remove_all(folder);
        Settle(folder);
        const Accounts accounts(folder);
        for (const Account& account : accounts.All()) ids[*account.profile.alias] = account.Id();
    }
    ~World() { std::filesystem::remove_all(folder); }
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    /// Fails when something doesn't add up afterwards.
    void PlayAndKill(std::mt19937& chance) {
        constexpr unsigned int longestRun = 60;
        Process server([&](int out) {
            alarm(longestRun);
            const practice::PracticeServer running({.folder = folder});
            const std::string port = std::to_string(running.Port());
            if (write(out, port.data(), port.size()) > 0) pause();
        });
        const std::string port = server.Read();
        if (port.empty()) throw std::runtime_error("The server doesn't start.");
        Process players([&, seed = chance()](int out) {
            alarm(longestRun);
            std::vector<std::thread> threads;
            for (std::size_t i = 0; i < traders; ++i) {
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
        // Once all are at it.
        std::string reported;
        while (reported.size() < 2 * traders) {
            const std::string more = players.Read();
            if (more.empty()) throw std::runtime_error("The players do nothing.");
            reported += more;
        }
        wait(200'000);
        const auto victim = chance() % 3;
        if (victim != 0) players.Kill();
        if (victim != 1) server.Kill();
        // Who is left notices it.
        wait(20'000);
        if (!server.End()) throw std::runtime_error("The server has ended by itself.");
        players.End();
        for (std::string more = players.Read(); !more.empty(); more = players.Read()) {
            reported += more;
        }
        finished += std::filesystem::exists(folder / "decided") ? 1 : 0;
        // What was decided is finished.
        {
            const practice::Journal next(folder);
        }
        Compare(Books(folder).Check(), reported);
    }

    const std::array<Counts, traders>& Done() const { return done; }
    int Finished() const { return finished; }

private:
    /// At most the last deed of each player is done without a word.
    void Compare(const std::array<Counts, traders>& stored, const std::string& reported) {
        std::array<Counts, traders> told = done;
        for (std::size_t i = 0; i + 1 < reported.size(); i += 2) {
            ++told.at(static_cast<std::size_t>(reported[i] - '0'))
                  .at(static_cast<std::size_t>(reported[i + 1] - '0'));
        }
        for (std::size_t i = 0; i < traders; ++i) {
            int32_t untold = 0;
            for (std::size_t deed = 0; deed < deedKinds; ++deed) {
                const int32_t more = stored[i][deed] - told[i][deed];
                if (more < 0) {
                    throw std::runtime_error(Format("{0} has lost {1} {2}", TraderName(i), -more,
                                                    std::string(deedNames[deed])));
                }
                untold += more;
            }
            if (untold > 1) throw std::runtime_error(TraderName(i) + " has done too much.");
        }
        done = stored;
    }

    const std::filesystem::path folder;
    std::map<std::string, std::string> ids;
    std::array<Counts, traders> done{};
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
        World world(folder);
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
              << " of them the next start finished a deed that had been cut off\n";
    for (std::size_t deed = 0; deed < deedKinds; ++deed) {
        std::cout << "  " << done[deed] << " " << deedNames[deed] << "\n";
    }
    std::cout << faults << " faults" << std::endl;
    return faults > 0 ? 1 : 0;
}

}  // namespace
}  // namespace ruvo

int main(int count, char** arguments) {
    int kills = 100;
    ruvo::CommandLine line(
        "killed_deeds",
        "Players trade, donate, invade and buy as fast as they can, until they or the practice\n"
        "server or both are killed. After each kill every coin, gem and creature must be where "
        "the\n"
        "deeds have brought it, and nothing may be lost of which a player has heard. Run it in "
        "the\n"
        "project's folder.");
    line.add_option("KILLS", kills, "how often (100)")->check(ruvo::CommandLine::Count());
    line.footer("It answers 0 when all was right, 1 when not, 2 for bad input.");
    return line.Run(count, arguments, [&] {
        const ruvo::host::Application application;
        ruvo::Service<ruvo::host::Clock>().RunByItself();
        ruvo::LoadStaticData();
        return ruvo::KillAll(kills);
    });
}
