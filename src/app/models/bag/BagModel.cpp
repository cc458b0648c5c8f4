#include "app/models/bag/BagModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/rules/practice.h"
#include "message/dragonsoul.pb.h"
#include "message/hero.pb.h"
#include "message/store.pb.h"
#include "table/items.pb.h"

namespace {

constexpr int64_t TEXT_UNKNOWN = 2001;

/// Kept from the request, because the reply doesn't say what was made.
CrystalMade requestedCrystal;
int64_t requestedRune = 0;

/// Sent by the role model, not by a `BagModel`: the bag may be closed. An open one gets the reply, too.
void request(const google::protobuf::Message& message)
{
    app.sockets->send(SOCKET_GAME, message, app.roleModel->ownerRef());
}

auto itemOrder(const BagRecord& record)
{
    auto& item = *record.info;
    return std::tuple(item.order(), -item.quality(), item.tag(), -item.required_level(), record.entry, record.id);
}

/// Artifacts come before their pieces.
bool artifactComesFirst(const BagRecord& left, const BagRecord& right)
{
    if (left.artifact.has_value() != right.artifact.has_value())
        return left.artifact.has_value();
    if (!left.artifact)
        return itemOrder(left) < itemOrder(right);
    auto rank = [](const Artifact& artifact) {
        return std::tuple(-artifact.info->quality(), -artifact.info->catalog(), -artifact.record.level(),
                          -artifact.record.refine_level());
    };
    return rank(*left.artifact) < rank(*right.artifact);
}

/// Runes come before other items, the best ones first.
bool runeComesFirst(const BagRecord& left, const BagRecord& right)
{
    if (left.rune.has_value() != right.rune.has_value())
        return left.rune.has_value();
    if (!left.rune)
        return itemOrder(left) < itemOrder(right);
    auto rank = [](const BagRecord& record) {
        return std::tuple(-record.info->quality(), -starsOf(*record.rune), record.entry, record.id);
    };
    return rank(left) < rank(right);
}

}

bool BagRecord::looksLike(const BagRecord& other) const
{
    auto shownValues = [](const BagRecord& record) {
        auto& artifact = record.artifact ? record.artifact->record : msg::ArtifactRecord::default_instance();
        auto stars = record.rune ? starsOf(*record.rune) : 0;
        return std::tuple(record.num, artifact.level(), artifact.refine_level(), artifact.hero_entry(), stars);
    };
    return shownValues(*this) == shownValues(other);
}

BagModel::BagModel()
{
    listen(app.events, ITEM_INFO_CHANGED, &BagModel::refill);
    listen(app.events, ARTIFACT_CHANGED, &BagModel::refill);
    listen(app.events, RUNE_REAL_CHANGED, &BagModel::refill);
    onMessage(&BagModel::onInventoryUseRes);
    onMessage(&BagModel::onInventorySellRes);
    onMessage(&BagModel::onDragonCrystalComposeRes);
    onMessage(&BagModel::onRuneDecomposeRes);
    onMessage<msg::QueryRuneDecomposeRes>([](auto&) { app.events.dispatch(QUERY_RUNE_DECOMPOSE_RES, requestedRune); });
    fill();
}

void BagModel::refill()
{
    fill();
    events.dispatch(BAG_DATA_CHANGE);
}

/// Artifacts that are only used up for others all look alike and share a cell.
static std::vector<BagRecord> artifactCells()
{
    std::vector<BagRecord> cells;
    std::map<int64_t, size_t> materials; // the cell of each
    for (auto& [id, artifact] : app.roleModel->getAllArtifacts()) {
        if (!artifact.info)
            continue;
        int64_t entry = artifact.record.entry();
        if (!artifact.isMaterial()) {
            cells.push_back({.entry = entry, .id = id, .num = 1, .artifact = artifact});
            continue;
        }
        auto [cell, isNew] = materials.try_emplace(entry, cells.size());
        if (isNew)
            cells.push_back({.entry = entry, .artifact = artifact});
        cells[cell->second].num++;
    }
    return cells;
}

void BagModel::fill()
{
    byTag_.clear();
    byTag_[ITEM_TAG_ARTIFACT] = artifactCells();
    for (auto& [entry, item] : app.roleModel->getInventory())
        if (item.amount > 0 && item.info)
            byTag_[item.info->tag()].push_back({.entry = entry, .num = item.amount, .info = item.info});
    for (auto& [id, rune] : app.roleModel->getRunes())
        if (auto info = app.configUtils->getItemInfoByEntry(rune.item_entry()); info && !rune.hero_entry()) // not worn
            byTag_[ITEM_TAG_RUNES].push_back(
                {.entry = rune.item_entry(), .id = id, .num = 1, .info = info, .rune = rune});
    for (auto& [tag, records] : byTag_) {
        if (tag == ITEM_TAG_ARTIFACT)
            std::ranges::stable_sort(records, artifactComesFirst);
        else if (tag == ITEM_TAG_RUNES)
            std::ranges::stable_sort(records, runeComesFirst);
        else
            std::ranges::stable_sort(records, {}, itemOrder);
    }
}

const BagModel::Records& BagModel::getItemsByTag(int64_t tag) const
{
    static const Records NOTHING;
    auto found = byTag_.find(tag);
    return found == byTag_.end() ? NOTHING : found->second;
}

// --- requests

void BagModel::useItem(int64_t entry, int64_t amount, std::optional<int64_t> choice)
{
    msg::InventoryUseReq use;
    use.set_entry(entry);
    use.set_amount(amount);
    if (choice)
        use.add_args(*choice);
    request(use);
}

void BagModel::sellItem(int64_t entry, int64_t amount)
{
    msg::InventorySellReq sale;
    sale.set_entry(entry);
    sale.set_amount(amount);
    request(sale);
}

void BagModel::InventoryComposeReq(int64_t item, int64_t amount)
{
    app.roleModel->inventoryComposeReq(item, amount);
}

void BagModel::DragonCrystalComposeReq(int64_t crystal, int64_t amount)
{
    msg::DragonCrystalComposeReq compose;
    compose.set_entry(crystal);
    compose.set_amount(amount);
    requestedCrystal = {crystal, amount};
    request(compose);
}

void BagModel::QueryRuneDecomposeReq(int64_t rune)
{
    msg::QueryRuneDecomposeReq question;
    question.set_id(rune);
    requestedRune = rune; // the reply has no content
    request(question);
}

/// Takes apart a rune or, if `rune` is 0, that amount of an item from which no runes have been made yet.
void BagModel::RuneDecomposeReq(int64_t rune, int64_t item, int64_t amount)
{
    msg::RuneDecomposeReq decompose;
    decompose.set_id(rune);
    decompose.set_entry(item);
    decompose.set_amount(amount);
    request(decompose);
}

void BagModel::takeSoulStonesApart(int64_t stone, int64_t amount)
{
    msg::HeroStoneResolveReq resolve;
    resolve.add_stone_entry(stone);
    resolve.add_store_amount(amount);
    request(resolve);
}

void BagModel::exchangeGoldDiamonds(int64_t amount)
{
    msg::GoldDiamondBuyDiamondReq exchange;
    exchange.set_gold_diamond(amount);
    request(exchange);
}

// --- replies

void BagModel::onRuneDecomposeRes(const msg::RuneDecomposeRes& reply)
{
    constexpr int64_t TEXT_DECOMPOSED = 2304;
    toast(TEXT_DECOMPOSED);
    app.events.dispatch(PRIZES_GAINED, {{.entry = ITEM_STAR_STONE_ENTRY, .amount = reply.rune_spar_total()}});
}

void BagModel::onInventorySellRes(const msg::InventorySellRes& reply)
{
    auto item = app.configUtils->getItemInfoByEntry(reply.entry());
    if (!item)
        return toast(TEXT_UNKNOWN);
    app.events.dispatch(PRIZES_GAINED, {{.entry = ITEM_GOLD_ENTRY, .amount = reply.amount() * item->price()}});
}

void BagModel::onDragonCrystalComposeRes(const msg::DragonCrystalComposeRes&)
{
    app.events.dispatch(DRAGON_CRYSTAL_COMPOSE_RES, requestedCrystal);
}
