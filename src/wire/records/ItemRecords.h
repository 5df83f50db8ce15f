#pragma once

#include "wire/records/CreatureRecords.h"

/// Record types for server messages about items, the shop and breeding.
namespace ruvo {

/// An item and its quantity. Eggs, creatures and creature snapshots are also sent as items.
struct MPItemInstance {
    /// The item ID (not a type, despite the name).
    int32_t itemType = 0;
    int32_t itemquantity = 0;
    std::optional<MPRuvoSnapshot> eggData;
    std::optional<MPRuvoStruct> eggData2;

    static constexpr auto fields = Fields(Field("itemtype", &MPItemInstance::itemType),
                                          Field("quantity", &MPItemInstance::itemquantity),
                                          Field("eggdata", &MPItemInstance::eggData),
                                          Field("eggdata2", &MPItemInstance::eggData2));
};

struct MPItemUsedStruct {
    std::optional<MPItemInstance> item;
    int64_t shieldTimeStamp = 0;

    static constexpr auto fields =
        Fields(Field("item", &MPItemUsedStruct::item),
               Field("shieldTimeStamp", &MPItemUsedStruct::shieldTimeStamp));
};

struct MPShopBuyStruct {
    int32_t gems = 0, money = 0;
    NullableList<std::optional<MPItemInstance>> items;
    int32_t aggressionCount = 0;

    static constexpr auto fields =
        Fields(Field("gems", &MPShopBuyStruct::gems), Field("money", &MPShopBuyStruct::money),
               Field("items", &MPShopBuyStruct::items),
               Field("aggressionCount", &MPShopBuyStruct::aggressionCount));
};

struct MPCoupleStruct {
    int32_t money = 0, gems = 0;
    /// The UIDs of the one-time partners consumed by breeding.
    NullableList<NullableText> removeCouple;
    std::optional<MPRuvoStruct> egg;
    NullableList<std::optional<MPItemInstance>> items;

    static constexpr auto fields =
        Fields(Field("money", &MPCoupleStruct::money), Field("gems", &MPCoupleStruct::gems),
               Field("removeCouple", &MPCoupleStruct::removeCouple),
               Field("egg", &MPCoupleStruct::egg), Field("items", &MPCoupleStruct::items));
};

struct MPCouplePopupTutorialStruct {
    NullableList<std::optional<MPRuvoStruct>> ruvos;
    std::optional<MPRuvoStruct> offspring;
    NullableList<int32_t> advTutorialSteps;

    static constexpr auto fields =
        Fields(Field("ruvos", &MPCouplePopupTutorialStruct::ruvos),
               Field("son", &MPCouplePopupTutorialStruct::offspring),
               Field("advTutorialSteps", &MPCouplePopupTutorialStruct::advTutorialSteps));
};

using ItemRecords = WireTypes<MPItemInstance, MPItemUsedStruct, MPShopBuyStruct, MPCoupleStruct,
                              MPCouplePopupTutorialStruct>;

}  // namespace ruvo
