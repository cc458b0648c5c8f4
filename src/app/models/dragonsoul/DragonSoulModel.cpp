#include "app/models/dragonsoul/DragonSoulModel.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/events/dragonsoul.h"
#include "app/models/dragonsoul/steps.h"
#include "app/models/heroes/gains.h"
#include "app/rules/amounts.h"
#include "vz/Text.h"
#include "vz/at.h"

// The data of UPDATE_DRAGON_CRYSTAL: a crystal has been upgraded, and isn't only drawn again.
static constexpr bool HAS_IMPROVED = true;

DragonSoulModel::DragonSoulModel()
{
    // These methods need to know what was requested: `onReply` also passes the request.
    onReply(&DragonSoulModel::onDragonCrystalReplaceRes);
    onReply(&DragonSoulModel::onDragonCrystalRemoveRes);
    // For the others the reply is enough.
    onMessage(&DragonSoulModel::onDragonSoulQueryRes);
    onMessage(&DragonSoulModel::onDragonSoulSetRes);
    onMessage(&DragonSoulModel::onDragonSoulUpgradeRes);
    onMessage(&DragonSoulModel::onDragonCrystalQueryRes);
    onMessage(&DragonSoulModel::onDragonCrystalSetRes);
    onMessage(&DragonSoulModel::onDragonCrystalLevelUpRes);
    onMessage(&DragonSoulModel::onDragonCrystalStarUpRes);
    // A refusal can mean that the client's state is outdated, because a reply was lost: asks for it again.
    onRefusal<msg::DragonSoulSetRes>(&DragonSoulModel::init);
    onRefusal<msg::DragonSoulUpgradeRes>(&DragonSoulModel::init);
    onRefusal<msg::DragonCrystalSetRes>(&DragonSoulModel::requestDragonCrystal);
    onRefusal<msg::DragonCrystalReplaceRes>(&DragonSoulModel::requestDragonCrystal);
    onRefusal<msg::DragonCrystalRemoveRes>(&DragonSoulModel::requestDragonCrystal);
    // Levels and stars are in the player's data, which the server keeps up to date: it's enough to draw them again.
    onRefusal<msg::DragonCrystalLevelUpRes>(&DragonSoulModel::redraw);
    onRefusal<msg::DragonCrystalStarUpRes>(&DragonSoulModel::redraw);
}

// --- souls

void DragonSoulModel::upgradeCall(int64_t soul)
{
    soulsBefore_ = souls_;
    upgradedSoul_ = soul;
    ask(&msg::DragonSoulUpgradeReq::set_entry, soul);
}

void DragonSoulModel::setHoleRequest(int64_t soul, int64_t hole)
{
    soulsBefore_ = souls_;
    upgradedSoul_ = soul;
    ask<msg::DragonSoulSetReq>([&](auto& request) {
        request.set_entry(soul);
        request.set_pos(hole);
    });
    pendingHole_ = {soul, hole}; // until the screen has shown it being filled
}

template<class Reply>
void DragonSoulModel::setSouls(const Reply& reply)
{
    souls_.clear();
    for (auto& soul : reply.info())
        souls_[soul.entry()] = soul;
    app.roleModel->reloadDragonSoulInfo(souls_);
}

void DragonSoulModel::onDragonSoulQueryRes(const msg::DragonSoulQueryRes& reply)
{
    setSouls(reply);
    events.dispatch(UPDATE_DRAGONVIEW);
}

void DragonSoulModel::onDragonSoulSetRes(const msg::DragonSoulSetRes& reply)
{
    setSouls(reply);
    attrStyleType = AttrStyleTYPE::DRAGON_SOUL_ACTIVATE; // what has raised the attributes: the screen shows it
    events.dispatch(DRAGON_HOLE_SET_SUCCESS);
}

void DragonSoulModel::onDragonSoulUpgradeRes(const msg::DragonSoulUpgradeRes& reply)
{
    setSouls(reply);
    attrStyleType = AttrStyleTYPE::DRAGON_SOUL_UPGRADE; // what has raised the attributes: the screen shows it
    events.dispatch(DRAGON_UPGRADE_SUCCESS);
}

bool DragonSoulModel::dealDragonSoulRedPot(int64_t soul) const
{
    auto found = souls_.find(soul);
    return found != souls_.end() && canUpgradeSoul(*app.roleModel, found->second);
}

AttributeBonuses DragonSoulModel::bonuses(const Souls& souls, int64_t soul)
{
    constexpr int64_t ALL_SOULS = 0;
    AttributeBonuses sum;
    for (auto& [entry, record] : souls)
        if (soul == ALL_SOULS || soul == entry)
            for (auto [kind, value] : bonusesOf(record))
                sum[kind] += value;
    return sum;
}

// --- crystals

/// Puts a crystal into an empty hole. Afterwards the screen chooses that hole.
void DragonSoulModel::dragonCrystalSetCall(int64_t hole, int64_t crystal)
{
    holeToChoose_ = hole;
    ask<msg::DragonCrystalSetReq>([&](auto& request) {
        request.set_position(hole);
        request.set_id(crystal);
    });
}

void DragonSoulModel::dragonCrystalReplaceCall(int64_t hole, int64_t crystal)
{
    ask<msg::DragonCrystalReplaceReq>([&](auto& request) {
        request.set_position(hole);
        request.set_id(crystal);
    });
}

void DragonSoulModel::levelUpCall(int64_t item, int64_t amount, int64_t hole, int64_t crystal)
{
    ask<msg::DragonCrystalLevelUpReq>([&](auto& request) {
        request.set_entry(item);
        request.set_amount(std::min(amount, MAX_AT_ONCE));
        request.set_position(hole);
        request.set_id(crystal);
    });
}

void DragonSoulModel::dragonCrystalStarUpCall(int64_t hole, int64_t crystal)
{
    ask<msg::DragonCrystalStarUpReq>([&](auto& request) {
        request.set_position(hole);
        request.set_id(crystal);
    });
}

void DragonSoulModel::dragonCrystalDestroyChoose(int64_t crystal)
{
    app.events.dispatch(DRAGON_CRYSTAL_CHOOSE, crystal);
}

void DragonSoulModel::onDragonCrystalQueryRes(const msg::DragonCrystalQueryRes& reply)
{
    holes_.assign(reply.info().begin(), reply.info().end());
    crystalLevel_ = reply.level();
    redraw();
}

static constexpr int64_t NO_CRYSTAL = 0; // in an empty hole
static constexpr int64_t NO_HOLE = 0;    // of a crystal that isn't in use

/// Notes in the crystal's own record in which hole it is now.
static void noteHole(int64_t crystal, int64_t hole)
{
    if (crystal != NO_CRYSTAL)
        app.roleModel->setDragonCrystalChanged(hole, crystal);
}

/// The reply lists the crystal in each hole.
void DragonSoulModel::onDragonCrystalSetRes(const msg::DragonCrystalSetRes& reply)
{
    holes_.assign(reply.info().begin(), reply.info().end());
    int64_t hole = 0;
    for (int64_t crystal : holes_)
        noteHole(crystal, ++hole);
    events.dispatch(DRAGON_CRYSTAL_SET_SUCCESS);
}

void DragonSoulModel::onDragonCrystalReplaceRes(const msg::DragonCrystalReplaceRes&,
                                                const msg::DragonCrystalReplaceReq& request)
{
    placeCrystal(request.position(), request.id());
    events.dispatch(DRAGON_CRYSTAL_SET_SUCCESS);
}

void DragonSoulModel::onDragonCrystalRemoveRes(const msg::DragonCrystalRemoveRes&,
                                               const msg::DragonCrystalRemoveReq& request)
{
    placeCrystal(request.position(), NO_CRYSTAL);
    redraw();
}

/// Puts a crystal into a hole, or leaves the hole empty with NO_CRYSTAL. The crystal that was in the hole can be used
/// elsewhere again.
void DragonSoulModel::placeCrystal(int64_t hole, int64_t crystal)
{
    if (hole > std::ssize(holes_)) // a faulty server may have listed fewer holes
        holes_.resize(static_cast<size_t>(hole));
    auto& inHole = holes_[static_cast<size_t>(hole - 1)];
    noteHole(inHole, NO_HOLE);
    noteHole(crystal, hole);
    inHole = crystal;
}

void DragonSoulModel::onDragonCrystalLevelUpRes(const msg::DragonCrystalLevelUpRes&)
{
    attrStyleType = AttrStyleTYPE::DRAGON_CRYSTAL_LV_UP; // what has raised the attributes: the screen shows it
    events.dispatch(UPDATE_DRAGON_CRYSTAL, HAS_IMPROVED);
}

void DragonSoulModel::onDragonCrystalStarUpRes(const msg::DragonCrystalStarUpRes& reply)
{
    attrStyleType = AttrStyleTYPE::DRAGON_CRYSTAL_STAR_UP; // what has raised the attributes: the screen shows it
    events.dispatch(UPDATE_DRAGON_CRYSTAL, HAS_IMPROVED);
    int64_t feedings = reply.times(); // the screen shows them as "×3"; 0 if the crystal has got its next star instead
    events.dispatch(DRAGON_CRYSTAL_STAR_UP, feedings);
}

const msg::DragonCrystalRecord* DragonSoulModel::getDragonCrystalInfo(int64_t hole) const
{
    auto found = getDragonCrystal().find(vz::at(holes_, hole - 1));
    return found == getDragonCrystal().end() ? nullptr : &found->second;
}

bool DragonSoulModel::dealDragonCrystalLevelRedPot(int64_t crystal) const
{
    auto found = getDragonCrystal().find(crystal);
    return found != getDragonCrystal().end() && canLevelUpCrystal(*app.roleModel, found->second);
}

bool DragonSoulModel::dealDragonCrystalStarRedPot(int64_t crystal) const
{
    auto found = getDragonCrystal().find(crystal);
    return found != getDragonCrystal().end() && canStarUpCrystal(*app.roleModel, found->second);
}

/// A bonus as the screen shows it. Fractions get one decimal, all others keep the decimals that they have.
DragonSoulModel::Shown DragonSoulModel::getShowStr(int64_t bonusClass, double value)
{
    auto shown = ::getShowStr({bonusClass, value});
    bool hasOneDecimal = !shown.unit.empty() && !isInHundredthsOfPercent(bonusClass);
    return {shown.name, hasOneDecimal ? fmt::format("{:.1f}", shown.number) : vz::numberText(shown.number), shown.unit};
}
