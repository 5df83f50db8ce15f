#pragma once

#include <array>
#include <cstdint>
#include <string_view>

/// Names of scenes, screens and popups, and identifiers for colours and sounds.
namespace ruvo::Def {

/// Scene names.
inline constexpr std::string_view SceneMainGame2 = "MainGame2";
inline constexpr std::string_view SceneMainGameStart = "MainGameStart";
inline constexpr std::string_view SceneHome = "Home";
inline constexpr std::string_view SceneSlashScreen = "SlashScreen";
inline constexpr std::string_view SceneBeforeStart = "BeforeStart";
inline constexpr std::string_view SceneVideo = "GameStartVideo";
inline constexpr std::string_view GameloadingScene = "Loading";
inline constexpr std::string_view kGamePrisonCarCutScene = "GamePrisonCarCutScene";
inline constexpr std::string_view GameCoupleCutScene = "GameCoupleCutScene";
inline constexpr std::string_view GameEggHatchScene = "EggHatchScene";
inline constexpr std::string_view GameGetNewCharacterCutScene = "GameGetNewCharacterCutScene";

/// Popup names.
inline constexpr std::string_view DungeonRewardInfoHUD = "DungeonRewardInfoHUD";
inline constexpr std::string_view AllianceSkillDonationHUD = "AllianceSkillDonationHUD";
inline constexpr std::string_view GameSkillDetailHUD = "SkillDetailHUD";
inline constexpr std::string_view GameZeroLpHUD = "ZeroLpHUD";
inline constexpr std::string_view GameNewsHUD = "GameNewsHUD";
inline constexpr std::string_view kRealtimeInviteHUD = "RealtimeInviteHUD";
inline constexpr std::string_view kGameTipHUD = "GameTipHUD";
inline constexpr std::string_view MailDetailHUD = "MailDetailHUD";
inline constexpr std::string_view DailyLoginBonus = "DailyLoginBonus";
inline constexpr std::string_view ExileRuvoConfirmHUD = "ExileRuvoConfirmHUD";
inline constexpr std::string_view kShopBuyItemHUD = "ShopBuyItemHUD";
inline constexpr std::string_view AttributeInfoHUD = "AttributeInfoHUD";
inline constexpr std::string_view AppUpdateHUD = "AppUpdateHUD";
inline constexpr std::string_view UseLpPotionHUD = "UseLpPotionHUD";
inline constexpr std::string_view TroviHUD = "TroviHUD";
inline constexpr std::string_view LoadingHUD = "LoadingHUD";
inline constexpr std::string_view ShieldHUD = "ShieldHUD";
inline constexpr std::string_view GotItemHUD = "GotItemHUD";
inline constexpr std::string_view HatchBoostHUD = "HatchBoostHUD";
inline constexpr std::string_view UseItemHUD = "UseItemHUD";
inline constexpr std::string_view SearchHUD = "SearchHUD";
inline constexpr std::string_view BattleResultPopupCharHUD = "BattleResultPopupCharHUD";
inline constexpr std::string_view BattleSettingHUD = "BattleSettingHUD";
inline constexpr std::string_view SortingHUD = "SortingHUD";
inline constexpr std::string_view AccountEditHUD = "AccountEditHUD";
inline constexpr std::string_view PVPTeamSelectHUD = "PVPTeamSelectHUD";
inline constexpr std::string_view CreateProfileHUD = "CreateProfileHUD";
inline constexpr std::string_view InputHUD = "InputHUD";
inline constexpr std::string_view GameSettingHUD = "GameSettingHUD";
inline constexpr std::string_view RuvoSelect_HUD = "RuvoSelectHUD";
inline constexpr std::string_view AllianceCommonHUD = "AllianceCommonHUD";
inline constexpr std::string_view AllianceSkillHUD = "AllianceSkillHUD";
inline constexpr std::string_view AllianceMemberSortingHUD = "AllianceMemberSortingHUD";
inline constexpr std::string_view AllianceManageHUD = "AllianceManageHUD";
inline constexpr std::string_view AllianceCreateConfirmHUD = "AllianceCreateConfirmHUD";
inline constexpr std::string_view AllianceInfoEditHUD = "AllianceInfoEditHUD";

/// Popups that must work before any download. Unused, because all popups are built in.
inline constexpr std::array<std::string_view, 4> ExcludeHud = {TroviHUD, LoadingHUD,
                                                               CreateProfileHUD, AppUpdateHUD};

/// Screen names. `HatchCreateEnvObjects` is the name of an environment.
inline constexpr std::string_view GameMissionLayer = "GameMissionLayer";
inline constexpr std::string_view GameRerollEggLayer = "GameRerollEggLayer";
inline constexpr std::string_view SPRankingLayer = "SPRankingLayer";
inline constexpr std::string_view PlayerRankingLayer = "PlayerRankingLayer";
inline constexpr std::string_view GameAggressionLayer = "GameAggressionLayer";
inline constexpr std::string_view GameGetNewCharacterLayer = "GameGetNewCharacterLayer";
inline constexpr std::string_view HatchCreateEnvObjects = "HatchCreateEnvObjects";
inline constexpr std::string_view GameFriendListLayer = "FriendListLayer";
inline constexpr std::string_view GameFriendRequestLayer = "FriendRequestLayer";
inline constexpr std::string_view GameFriendInvitLayer = "FriendInvitLayer";
inline constexpr std::string_view GeneralCharacterHandBookLayer = "GeneralCharacterHandBookLayer";
inline constexpr std::string_view GameMailListLayer = "GameMailListLayer";
inline constexpr std::string_view GameFriendLayer = "GameFriendLayer";
inline constexpr std::string_view GameCoupleLayer = "GameCoupleLayer";
inline constexpr std::string_view GameMainMenu = "GameMainMenu";
inline constexpr std::string_view TeamEditLayer = "TeamEditLayer";
inline constexpr std::string_view HomeDefaultLayer = "HomeDefaultLayer";
inline constexpr std::string_view GameCharacterInfoLayer = "GameCharacterInfoLayer";
inline constexpr std::string_view GameLobbyMain = "GameLobbyMain";
inline constexpr std::string_view HomeDefaultOverlay = "HomeDefaultOverlay";
inline constexpr std::string_view GameInvitationLayer = "GameInvitationLayer";
inline constexpr std::string_view GameTransferPetLayer = "GameTransferPetLayer";
inline constexpr std::string_view GameStart = "GameStart";
inline constexpr std::string_view GameLevelUpLayer = "GameLevelUpLayer";
inline constexpr std::string_view GameTradeLayer = "TradeLayer";
inline constexpr std::string_view GameHatchLayer = "GameHatchLayer";
inline constexpr std::string_view GameCastleLayer = "GameCastleLayer";
inline constexpr std::string_view GameLaboratoryLayer = "GameLaboratoryLayer";
inline constexpr std::string_view GameOnceRuvoLayer = "GameOnceRuvoLayer";
inline constexpr std::string_view GameInventoryLayer = "GameInventoryLayer";
inline constexpr std::string_view GameInventoryLayer_Item = "GameInventoryLayer_Item";
inline constexpr std::string_view DungeonSelectLayer = "DungeonSelectLayer";
inline constexpr std::string_view TeamSelectLayer = "TeamSelectLayer";
inline constexpr std::string_view AllianceHomeLayer = "AllianceHomeLayer";
inline constexpr std::string_view AllianceSkillLayer = "AllianceSkillLayer";
inline constexpr std::string_view AllianceMemberLayer = "AllianceMemberLayer";
inline constexpr std::string_view AllianceHatchLayer = "AllianceHatchLayer";
inline constexpr std::string_view AllianceBrowserLayer = "AllianceBrowserLayer";
inline constexpr std::string_view AllianceMainLayer = "AllianceMainLayer";
inline constexpr std::string_view AllianceCreateGroupLayer = "AllianceCreateGroupLayer";
inline constexpr std::string_view AllianceJoinGroupLayer = "AllianceJoinGroupLayer";
inline constexpr std::string_view AllianceRankingLayer = "AllianceRankingLayer";
inline constexpr std::string_view AllianceInfoLayer = "AllianceInfoLayer";
inline constexpr std::string_view AllianceCoatEditLayer = "AllianceCoatEditLayer";
inline constexpr std::string_view AllianceNoticeLayer = "AllianceNoticeLayer";
inline constexpr std::string_view AllianceDetailSubLayer = "AllianceDetailSubLayer";
inline constexpr std::string_view AllianceDetailInputSubLayer = "AllianceDetailInputSubLayer";
inline constexpr std::string_view BattleResultLayer = "BattleResultLayer";
inline constexpr std::string_view ShopLayer = "ShopLayer";

/// An event name and a data key for the alliance screens.
inline constexpr std::string_view NoticeAllianceInnerPageChange = "AllianceInnerPageChange";
inline constexpr std::string_view kAllianceSkillUpdate = "AllianceSkillUpdateData";

/// Values for `Node::layer`.
inline constexpr std::string_view LayerRuvo = "Ruvo";
inline constexpr std::string_view LayerCutScene = "CutScene";

/// The tappable buildings in the home scene.
enum class HomeBuilding : int32_t {
    townhall = 0,
    lab = 1,
    dungeon = 2,
    castle = 3,
    arena = 4,
    prison = 5
};

inline constexpr std::array<std::string_view, 6> HomeBuildingName = {"townhall", "lab",   "dungeon",
                                                                     "castle",   "arena", "prison"};

/// Named UI colours. The suffixes `_l` and `_1` denote light variants.
enum class UiColorCode : int32_t {
    commonLightBack = 0,
    commonLightFront = 1,
    commondarkBack = 2,
    commondarkFront = 3,
    commonRank1 = 4,
    commonRank2 = 5,
    commonRank3 = 6,
    com_nature_fire = 7,
    com_nature_fire_l = 8,
    com_nature_ground = 9,
    com_nature_ground_l = 10,
    com_nature_water = 11,
    com_nature_water_l = 12,
    com_nature_wood = 13,
    com_nature_wood_l = 14,
    com_nature_unknown = 15,
    com_nature_unknown_1 = 16
};

/// Music IDs in the sound table.
enum class BgmID : int32_t { BattleLoop = 2, GameLoop = 15, Title_loop = 49 };

/// Sound effect IDs in the sound table.
enum class SoundID : int32_t {
    DefaultClickID = 1,
    Victory = 3,
    Defeat = 4,
    UI_PlayerLvUp = 5,
    UI_PetLvUp = 6,
    UI_Sell = 7,
    EXP_fx = 8,
    Hatch = 9,
    RuvoGet = 10,
    InstantComplete = 11,
    Use_Item = 12,
    EggIcubate = 13,
    BattleResult = 14,
    PVP_Trophy = 16,
    Battle_Guard = 43,
    QTE_Start = 45,
    QTE_Win = 46,
    QTE_Lose = 47,
    Fever_Start = 48,
    Fever_Fight = 50
};

}  // namespace ruvo::Def
