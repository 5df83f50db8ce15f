#include <benchmark/benchmark.h>
#include <lz4.h>

#include <msgpack.hpp>

#include "wire/Message.h"
#include "wire/records/AccountRecords.h"

/// Compares our codec with msgpack-cxx. The message is a login profile with 500 creatures, 200
/// items and 100 friends. msgpack-cxx decodes the message to generic objects, and encodes the same
/// records.
namespace ruvo {
namespace {

std::string Id(int number) {
    return "5b3f9c2e77aa" + std::to_string(1000 + number);
}

template <class Creature>
Creature MakeCreature(int i) {
    Creature creature;
    creature.uid = Id(i);
    creature.id = 1 + i % 120;
    creature.exp = 137 * i;
    creature.hpShift = i % 32;
    creature.attackShift = i % 31;
    creature.defenseShift = i % 30;
    creature.abilityAttackShift = i % 29;
    creature.abilityDefenseShift = i % 28;
    creature.hatchTime = 1'500'000'000 + i;
    creature.lastBreedingTime = 1'600'000'000 + i;
    creature.skillIds = {3, 40 + i % 50, 201};
    creature.firstOwnerAlias = "Ruby" + std::to_string(i % 7);
    creature.creationTime = 1'500'000'000 + i;
    creature.viewed = true;
    return creature;
}

MPProfile MakeProfile() {
    MPProfile profile;
    profile.uuid = Id(0);
    profile.alias = "Ruby";
    profile.money = 123456;
    profile.ruvos.emplace();
    profile.inventory.emplace();
    profile.friends.emplace();
    for (int i = 0; i < 500; ++i) {
        auto creature = MakeCreature<MPRuvoStruct>(i);
        creature.lastInteractionTime = 1'700'000'000 + i;
        creature.lifePoint = 3;
        creature.maxLifePoint = 5;
        profile.ruvos->push_back(std::move(creature));
    }
    for (int i = 0; i < 200; ++i) {
        MPItemInstance item;
        item.itemType = 100 + i;
        item.itemquantity = i * 3;
        profile.inventory->push_back(std::move(item));
    }
    for (int i = 0; i < 100; ++i) {
        MPFriendStruct& other = profile.friends->emplace_back().emplace();
        other.uuid = Id(5000 + i);
        other.alias = "friend" + std::to_string(i);
        other.petid = i;
        other.exp = 1000 * i;
        other.lastlogintimestamp = 1'700'000'000 + i;
        other.teamscore = 2500 + i;
        other.relationShip = 3;
        other.trophy = 40 * i;
    }
    return profile;
}

template <class Value>
void Pack(msgpack::packer<msgpack::sbuffer>& packer, const Value& value) {
    if constexpr (HasFields<Value>) {
        if constexpr (isPositional<Value>) {
            packer.pack_array(fieldCount<Value>);
        } else {
            packer.pack_map(fieldCount<Value>);
        }
        ForEachField<Value>([&](const auto& field) {
            if constexpr (!isPositional<Value>) {
                packer.pack_str(static_cast<uint32_t>(field.name.size()));
                packer.pack_str_body(field.name.data(), static_cast<uint32_t>(field.name.size()));
            }
            Pack(packer, value.*field.member);
        });
    } else if constexpr (requires { std::variant_size<typename Value::value_type>::value; }) {
        packer.pack_nil();  // the profile has no alliance
    } else if constexpr (requires { value.has_value(); }) {
        value ? Pack(packer, *value) : (void)packer.pack_nil();
    } else if constexpr (requires { value.front(); } && !std::is_same_v<Value, std::string>) {
        packer.pack_array(static_cast<uint32_t>(value.size()));
        for (const auto& element : value) Pack(packer, element);
    } else if constexpr (std::is_enum_v<Value>) {
        packer.pack(static_cast<std::underlying_type_t<Value>>(value));
    } else {
        packer.pack(value);
    }
}

void DecodeProfile(benchmark::State& state) {
    const MessageBody body = Encode(MakeProfile());
    for (auto _ : state) benchmark::DoNotOptimize(ruvo::Decode<MPProfile>(body));
    state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(body.size()));
}
BENCHMARK(DecodeProfile);

void DecodeMsgpackCxx(benchmark::State& state) {
    const MessageBody body = Encode(MakeProfile());
    const std::size_t size = Decompress(body).size();
    std::vector<char> plain(size);
    msgpack::zone zone;
    for (auto _ : state) {
        zone.clear();
        LZ4_decompress_safe(reinterpret_cast<const char*>(body.data()) + 11, plain.data(),
                            static_cast<int>(body.size()) - 11, static_cast<int>(size));
        benchmark::DoNotOptimize(msgpack::unpack(zone, plain.data(), size));
    }
    state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(body.size()));
}
BENCHMARK(DecodeMsgpackCxx);

void EncodeProfile(benchmark::State& state) {
    const MPProfile profile = MakeProfile();
    for (auto _ : state) benchmark::DoNotOptimize(ruvo::Encode(profile));
}
BENCHMARK(EncodeProfile);

void EncodeMsgpackCxx(benchmark::State& state) {
    const MPProfile profile = MakeProfile();
    msgpack::sbuffer buffer;
    msgpack::packer packer(buffer);
    for (auto _ : state) {
        buffer.clear();
        Pack(packer, profile);
        std::vector<char> body(
            static_cast<std::size_t>(LZ4_compressBound(static_cast<int>(buffer.size()))));
        const int size =
            LZ4_compress_default(buffer.data(), body.data(), static_cast<int>(buffer.size()),
                                 static_cast<int>(body.size()));
        body.resize(static_cast<std::size_t>(size));
        benchmark::DoNotOptimize(body);
    }
}
BENCHMARK(EncodeMsgpackCxx);

}  // namespace
}  // namespace ruvo
