/*
 * Serves the requests a player makes about artifacts: wearing them, feeding them to one another,
 * refining them and setting gems. The records live in the player's stored hero message, and the
 * handlers look them up there by id and change them in place. A handler returns 0 when done, or a
 * proto code that says why it refused. Costs are paid before the record is changed, and eaten
 * records are erased last, because erasing shifts the others. The table at the end ties each
 * request type to its handler.
 */
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/rules/composing.h"
#include "app/rules/equipment.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "app/rules/relic.h"
#include "message/artifact.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "table/equipment.pb.h"
#include "table/items.pb.h"
#include <map>

namespace server {

namespace {

using Artifacts = google::protobuf::RepeatedPtrField<msg::ArtifactRecord>;

// Gives the stored list itself, not a copy, so a change made through it or through a pointer from
// `artifactOf` is a change to the player's state.
Artifacts& artifacts(Player& player)
{
    return *player.state.change<msg::QueryMyselfHeroRes>().mutable_artifacts();
}

// Null when the player has no artifact with this id. The pointer leads into the list, so don't use
// it after `removeConsumed`, which moves records.
msg::ArtifactRecord* artifactOf(Player& player, int64_t id)
{
    auto found = std::ranges::find(artifacts(player), id, &msg::ArtifactRecord::id);
    return found == artifacts(player).end() ? nullptr : &*found;
}

// --- wearing

/// What the hero wore at that position is taken off.
int equip(Player& player, msg::ArtifactRecord* artifact, int64_t hero, int64_t position)
{
    // A null artifact is allowed here, so callers can pass on the result of `artifactOf`
    // unchecked.
    auto row = artifact ? tables().getArtifactInfo(artifact->entry()) : nullptr;
    if (!row || !player.hero(hero) || position < 0 || position >= ARTIFACT_SLOTS || row->can_equip() != 1)
        return proto::NOT_FOUND;
    for (auto& other : artifacts(player)) {
        if (other.hero_entry() != hero || &other == artifact)
            continue;
        // The artifact at the wanted position is about to go, so its kind isn't compared. This
        // lets one artifact replace another of the same kind.
        if (other.position() == position) {
            // Hero 0 is what marks an artifact as not worn. Position 0 alone doesn't, as it is
            // also the first slot.
            other.set_hero_entry(0);
            other.set_position(0);
        } else if (auto worn = tables().getArtifactInfo(other.entry()); worn && worn->catalog() == row->catalog()) {
            return proto::NOT_YET; // two of a kind don't go together
        }
    }
    artifact->set_hero_entry(hero);
    artifact->set_position(position);
    return 0;
}

int equipArtifact(Player& player, const msg::ArtifactSetReq& request, msg::ArtifactSetRes&)
{
    return equip(player, artifactOf(player, request.id()), request.hero_entry(), request.position());
}

int replaceArtifact(Player& player, const msg::ArtifactChangeReq& request, msg::ArtifactChangeRes&)
{
    auto worn = artifactOf(player, request.id());
    if (!worn || worn->hero_entry() == 0)
        return proto::NOT_FOUND;
    // `equip` takes the worn artifact off by itself, since it sits at the position asked for. Hero
    // and position are passed by value, so clearing them there doesn't affect the arguments.
    return equip(player, artifactOf(player, request.change_id()), worn->hero_entry(), worn->position());
}

int removeArtifact(Player& player, const msg::ArtifactUnsetReq& request, msg::ArtifactUnsetRes&)
{
    auto worn = artifactOf(player, request.id());
    if (!worn || worn->hero_entry() == 0)
        return proto::NOT_FOUND;
    worn->set_hero_entry(0);
    worn->set_position(0);
    return 0;
}

// --- growing by eating others

/// The experience that an artifact gives when it is eaten: its own, and all that was put into it.
int64_t experienceWhenConsumed(const msg::ArtifactRecord& artifact, const table::ArtifactInfo& row)
{
    return row.exp() + investedExperience(artifact, row);
}

/// Removes artifacts that were eaten. Their gems go back into the bag.
void removeConsumed(Player& player, const google::protobuf::RepeatedField<int64_t>& eaten)
{
    auto& all = artifacts(player);
    auto isEaten = [&](auto& artifact) { return std::ranges::count(eaten, artifact.id()) > 0; };
    // The gems must be collected before the erase below, while the eaten records are still whole.
    for (auto& artifact : all)
        for (int64_t gem : artifact.gemstone())
            if (gem && isEaten(artifact))
                player.add(gem, 1);
    all.erase(std::remove_if(all.begin(), all.end(), isEaten), all.end());
}

/// Whether an artifact can eat these others: each is named once, no hero wears it, and it isn't the eater itself.
bool isConsumable(Player& player, int64_t eater, const google::protobuf::RepeatedField<int64_t>& ids)
{
    // Starting with the eater in the set makes its own id count as a repeat. An empty list passes,
    // so a caller that needs food has to test for that itself.
    std::set<int64_t> seen{eater};
    return std::ranges::all_of(ids, [&](int64_t id) {
        auto artifact = artifactOf(player, id);
        return artifact && artifact->hero_entry() == 0 && seen.insert(id).second;
    });
}

int upgrade(Player& player, const msg::ArtifactUpgradeReq& request, msg::ArtifactUpgradeRes&)
{
    auto artifact = artifactOf(player, request.id());
    auto row = artifact ? tables().getArtifactInfo(artifact->entry()) : nullptr;
    if (!row || request.exp_ids().empty() || !isConsumable(player, request.id(), request.exp_ids()))
        return proto::NOT_FOUND;
    if (artifact->level() >= tables().getArtifactLimitedLevel(player.level()))
        return proto::LEVEL_TOO_LOW;
    int64_t food = 0;
    for (int64_t id : request.exp_ids())
        if (auto eaten = tables().getArtifactInfo(artifactOf(player, id)->entry()))
            food += experienceWhenConsumed(*artifactOf(player, id), *eaten);
    // The price in gold follows the food, rounded to the nearest whole number: at a ratio of 0.5,
    // food of 251 costs 126.
    double ratio = tables().getVariable("ARTIFACT_EXP_GOLD_RATIO").number();
    if (!player.pay({{ITEM_GOLD_ENTRY, std::llround(static_cast<double>(food) * ratio)}}))
        return proto::NOT_ENOUGH;

    // Level and experience are written before the eaten records go. If a record ahead of this one
    // is erased, this one moves down and `artifact` no longer points to it.
    auto reached = levelAfter(*artifact, *row, food, player.level());
    artifact->set_level(reached.level);
    artifact->set_exp(reached.exp);
    removeConsumed(player, request.exp_ids());
    return 0;
}

/// Raises the refinement by a level, once all parts of the present one are done. This uses up copies of the artifact
/// that haven't been refined themselves.
int breakThrough(Player& player, msg::ArtifactRecord& artifact, const table::ArtifactRefine& step,
                 const google::protobuf::RepeatedField<int64_t>& copies)
{
    for (int64_t id : copies) // the player has them all: `refine` has checked that
        if (artifactOf(player, id)->entry() != artifact.entry() || artifactOf(player, id)->refine_level() > 0)
            return proto::NOT_FOUND;
    // The number of copies must match exactly, and it is tested first so that nothing is paid when
    // it is wrong.
    if (copies.size() != step.artifact_amount() ||
        !player.pay({{REFINE_ITEM_ENTRY, step.break_amount()}, {ITEM_GOLD_ENTRY, step.gold()}}))
        return proto::NOT_ENOUGH;
    artifact.set_refine_level(artifact.refine_level() + 1);
    artifact.set_refine_part(0);
    removeConsumed(player, copies);
    return 0;
}

/// Refines one part, or breaks through to the next level.
int refine(Player& player, const msg::ArtifactRefineReq& request, msg::ArtifactRefineRes& reply)
{
    auto artifact = artifactOf(player, request.id());
    auto step = artifact ? tables().getArtifactRefineByLevel(artifact->entry(), artifact->refine_level()) : nullptr;
    if (!step || !isConsumable(player, request.id(), request.eat_ids()))
        return proto::NOT_FOUND;
    // The next step is only looked up for its existence and its player level. The costs come from
    // the present step. The level is required for single parts too, not just for the breakthrough.
    auto next = tables().getArtifactRefineByLevel(artifact->entry(), artifact->refine_level() + 1);
    if (!next)
        return proto::ALREADY_DONE; // the last level
    if (player.level() < next->required_player_level())
        return proto::LEVEL_TOO_LOW;
    // How many parts are refined for the price of one. It is never more than one, because whoever takes the artifact
    // apart gets the full price of each part back.
    reply.set_cri_times(1);
    // With a setting of 4, four requests take the part from 0 to 4, and the fifth breaks through,
    // which raises the level and sets the part back to 0.
    if (artifact->refine_part() >= setting("ARTIFACT_REFINE_MICRO_NUM"))
        return breakThrough(player, *artifact, *step, request.eat_ids());
    if (!player.pay({{REFINE_ITEM_ENTRY, step->micro_amount()}}))
        return proto::NOT_ENOUGH;
    artifact->set_refine_part(artifact->refine_part() + 1);
    return 0;
}

// --- gems

bool isGem(int64_t entry)
{
    auto item = tables().getItemInfoByEntry(entry);
    return item && item->class_() == ITEM_CLASS_RUNES;
}

int setGem(Player& player, const msg::ArtifactGemstoneSetReq& request)
{
    auto artifact = artifactOf(player, request.id());
    auto row = artifact ? tables().getArtifactInfo(artifact->entry()) : nullptr;
    int64_t gem = request.gemstone_id();
    if (!row || !isGem(gem) || request.position() < 0 || request.position() >= GEM_SOCKETS)
        return proto::NOT_FOUND;
    auto socket = static_cast<int>(request.position());
    if (!hasSocket(*row, socket))
        return proto::NOT_YET;
    // The list may be shorter than the number of sockets, and reading past its end isn't allowed.
    // New places are filled with 0, which means empty.
    artifact->mutable_gemstone()->Resize(GEM_SOCKETS, 0);
    // The socket being filled is left out, so a gem can be swapped for another of its kind.
    for (int i = 0; i < GEM_SOCKETS; i++)
        if (i != socket && artifact->gemstone(i) && kindOfGem(artifact->gemstone(i)) == kindOfGem(gem))
            return proto::ALREADY_DONE; // one of each kind
    if (!player.pay({{gem, 1}}))
        return proto::NOT_ENOUGH;
    // The old gem returns to the bag only once the new one is paid for, so a refused request
    // leaves both where they were.
    if (int64_t old = artifact->gemstone(socket))
        player.add(old, 1);
    artifact->set_gemstone(socket, gem);
    return 0;
}

int unsetGem(Player& player, const msg::ArtifactGemstoneUnsetReq& request)
{
    auto artifact = artifactOf(player, request.id());
    auto place = static_cast<int>(request.position());
    // The list is as long as `setGem` made it, so its size is the bound here. An artifact that
    // never had a gem may have no places.
    if (!artifact || place < 0 || place >= artifact->gemstone_size() || !artifact->gemstone(place))
        return proto::NOT_FOUND;
    player.add(artifact->gemstone(place), 1);
    artifact->set_gemstone(place, 0);
    return 0;
}

bool makeGems(Player& player, const table::ItemCompose& recipe, int64_t amount)
{
    auto material = materialOf(recipe);
    // This bound is why the result of `pay` isn't tested below. If one gem takes 3 of the
    // material, an amount of 2 uses up 6 and adds 2.
    if (amount < 1 || amount > material.makes(player.amount(material.item)))
        return false;
    player.pay({{material.item, material.amount * amount}});
    player.add(recipe.item_id(), amount);
    return true;
}

int composeGem(Player& player, const msg::ArtifactGemstoneComposeReq& request, msg::ArtifactGemstoneComposeRes&)
{
    auto recipe = tables().getItemCompose(request.item());
    if (!recipe || !isGem(request.item()))
        return proto::NOT_FOUND;
    return makeGems(player, *recipe, request.amount()) ? 0 : proto::NOT_ENOUGH;
}

/// Makes every kind of gem for which there is material. Gems that were used up at once for better ones aren't listed.
int composeGems(Player& player, const msg::ArtifactGemstoneComposeAllReq&, msg::ArtifactGemstoneComposeAllRes& reply)
{
    std::map<int64_t, int64_t> before; // amounts by gem
    // Recipes run in table order, and the bag is read anew for each, so gems made by one recipe
    // can be material for a later one.
    for (auto& recipe : tables().getTable<table::ItemCompose>()) {
        auto material = materialOf(recipe);
        // Must be read before `makeGems` adds to it, as the reply is worked out from the
        // difference.
        int64_t had = player.amount(recipe.item_id());
        if (isGem(recipe.item_id()) && makeGems(player, recipe, material.makes(player.amount(material.item))))
            before[recipe.item_id()] = had;
    }
    // Only a net gain is listed. With 2 at first, 2 made and 3 used up for a better gem, 1 is
    // left, so this gem is skipped.
    for (auto [gem, had] : before)
        if (player.amount(gem) > had)
            *reply.add_prizes() = makePrize(gem, player.amount(gem) - had);
    return reply.prizes().empty() ? proto::NOT_ENOUGH : 0;
}

// A handler is reached through its line here, so a new request type needs one too. The two gem
// socket handlers take no reply argument.
Feature feature(FUNCTION_ARTIFACT_ATTR, [] {
    on<msg::ArtifactSetReq>(equipArtifact);
    on<msg::ArtifactChangeReq>(replaceArtifact);
    on<msg::ArtifactUnsetReq>(removeArtifact);
    on<msg::ArtifactUpgradeReq>(upgrade);
    on<msg::ArtifactRefineReq>(refine);
    on<msg::ArtifactGemstoneSetReq>(setGem);
    on<msg::ArtifactGemstoneUnsetReq>(unsetGem);
    on<msg::ArtifactGemstoneComposeReq>(composeGem);
    on<msg::ArtifactGemstoneComposeAllReq>(composeGems);
});

}

}
