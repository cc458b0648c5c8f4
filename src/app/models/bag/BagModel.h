#pragma once
#include "app/manager/constants/prizes.h"
#include "app/manager/events/bag.h"
#include "app/models/ModelBase.h"
#include "app/models/heroes/Artifact.h"
#include "app/rules/amounts.h"
#include "message/rune.pb.h"
#include <compare>

namespace msg {
class DragonCrystalComposeRes;
}

/// One cell of the bag: a stack of items, an artifact, or a rune that nobody wears.
struct BagRecord
{
    struct Key
    {
        int64_t category = 0, entry = 0, id = 0;
        auto operator<=>(const Key&) const = default;
    };
    int64_t entry = 0;
    int64_t id = 0; // 0 for stacks, which have no id
    int64_t num = 0;
    const table::ItemInfo* info = nullptr; // none for artifacts
    std::optional<Artifact> artifact = {};
    std::optional<msg::RuneRecord> rune = {};

    Key key() const { return {artifact ? TYPE_ARTIFACT : TYPE_ITEM, entry, id}; }
    /// For two records of the same thing, before and after a change: whether its cell would look the same.
    bool looksLike(const BagRecord& other) const;
};

/// The player's items, by the tabs of the bag. Lives as long as the bag is open; its requests are static, so that other
/// screens can send them too.
class BagModel : public ModelBase
{
public:
    using Records = std::vector<BagRecord>;

    BagModel();

    /// BAG_DATA_CHANGE and INVENTORY_USERES, for the bag's screen.
    vz::Events events;

    /// In the order in which the bag shows them.
    const Records& getItemsByTag(int64_t tag) const;

    /// `choice` is for boxes from which the player picks one prize, counted from 0.
    static void useItem(int64_t entry, int64_t amount, std::optional<int64_t> choice = {});
    static void sellItem(int64_t entry, int64_t amount);
    static void InventoryComposeReq(int64_t item, int64_t amount);
    static void DragonCrystalComposeReq(int64_t crystal, int64_t amount);
    /// Asks whether the rune can be taken apart; QUERY_RUNE_DECOMPOSE_RES follows.
    static void QueryRuneDecomposeReq(int64_t rune);
    static void RuneDecomposeReq(int64_t rune, int64_t item, int64_t amount);
    static void takeSoulStonesApart(int64_t stone, int64_t amount);
    static void exchangeGoldDiamonds(int64_t amount);

private:
    void fill();
    void refill();
    void onInventoryUseRes(const msg::InventoryUseRes& reply) { events.dispatch(INVENTORY_USERES, reply); }
    void onInventorySellRes(const msg::InventorySellRes& reply);
    void onRuneDecomposeRes(const msg::RuneDecomposeRes& reply);
    void onDragonCrystalComposeRes(const msg::DragonCrystalComposeRes& reply);

    std::map<int64_t, Records> byTag_;
};
