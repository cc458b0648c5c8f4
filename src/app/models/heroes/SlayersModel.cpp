#include "app/models/heroes/SlayersModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/events/heroes.h"
#include "app/manager/screens/common.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/Artifact.h"
#include "app/rules/attributes.h"
#include "app/rules/equipment.h"
#include "table/growth.pb.h"
#include "vz/Clock.h"

namespace {

/// A request about a hero. The second form is for requests about one position of the hero.
template<class Request>
Request heroRequest(int64_t hero)
{
    Request request;
    request.set_hero_entry(hero);
    return request;
}
template<class Request>
Request heroRequest(int64_t hero, int64_t position)
{
    auto request = heroRequest<Request>(hero);
    request.set_position(position);
    return request;
}

void addGainLine(std::vector<AttrLine>& lines, int64_t attribute, double gain)
{
    auto row = gain > 0 ? app.configUtils->getAttributeInfoById(attribute) : nullptr;
    if (row)
        lines.push_back({text(row->total_lang()), "+", gain});
}

}

SlayersModel::SlayersModel()
{
    for (auto track :
         {EQUIP_NORMAL_MASTER, EQUIP_NORMAL_QUAILITY_MASTER, EQUIP_SPECIAL_MASTER, EQUIP_SPECIAL_AWAKEN_MASTER})
        masteryLevels_.push_back({track});
    listenToReplies();
    listenToPractice(); // runes, training and magic, which are in practice.cpp
}

// --- requests

/// Sends a request that makes a hero stronger. `kind` becomes the heading of the notice that shows his new attributes.
void SlayersModel::sendUpgrade(const Message& request, AttrStyleTYPE::Kind kind, int64_t position)
{
    send(request);
    app.events.dispatch(GROWTH_REQUESTED, {kind, position}); // at once: the new attributes come before the reply
}

void SlayersModel::heroUpSpellReq(int64_t hero, int64_t spellIndex)
{
    auto request = heroRequest<msg::HeroUpSpellReq>(hero);
    request.set_hero_spell_index(spellIndex);
    request.set_level(0); // always; the server raises the spell by one
    send(request);
}

void SlayersModel::heroEquipAwakenReq(int64_t hero, int64_t position)
{
    send(heroRequest<msg::HeroEquipAwakenReq>(hero, position));
}

void SlayersModel::queryAwakeningRefund(int64_t hero, int64_t position)
{
    sendOnce(heroRequest<msg::HeroEquipDownStarQueryReq>(hero, position));
}

void SlayersModel::heroEquipDownStarReq(int64_t hero, int64_t position)
{
    send(heroRequest<msg::HeroEquipDownStarReq>(hero, position));
}

void SlayersModel::itemComposeReq(int64_t hero, int64_t position, bool onekey)
{
    auto request = heroRequest<msg::HeroActiveStarItemReq>(hero);
    request.set_index(position);
    request.set_onekey(onekey);
    sendUpgrade(request, AttrStyleTYPE::HERO_STAR_PY);
}

/// Trains the hero's talent so many times. The player has chosen one of several ways to pay for it.
void SlayersModel::talentUp(int64_t hero, int64_t wayToPay, int64_t times)
{
    auto request = heroRequest<msg::TalentUpgradeReq>(hero);
    request.set_kind(wayToPay);
    request.set_num(times);
    sendUpgrade(request, AttrStyleTYPE::HERO_TALENT_UP);
}

void SlayersModel::talentUpConfirm(int64_t hero, bool saves)
{
    auto request = heroRequest<msg::TalentUpgradeConfirmReq>(hero);
    request.set_upgrade_save(saves);
    send(request);
}

void SlayersModel::heroAdvanceReq(int64_t hero)
{
    sendUpgrade(heroRequest<msg::HeroAdvanceReq>(hero), AttrStyleTYPE::HERO_ADVANCE_UP);
}

void SlayersModel::artifactSetReq(int64_t id, int64_t hero, int position)
{
    position_ = position;
    auto request = heroRequest<msg::ArtifactSetReq>(hero, position);
    request.set_id(id);
    sendUpgrade(request, AttrStyleTYPE::ARTIFACT_CHANGED, position);
}

void SlayersModel::artifactUnsetReq(int64_t id)
{
    ask(&msg::ArtifactUnsetReq::set_id, id);
}

/// Replaces a worn artifact by another one. The new attributes are shown in a panel with a title of its own, so they
/// need no heading from `sendUpgrade`.
void SlayersModel::artifactChangeReq(int64_t fromId, int64_t toId, int position)
{
    position_ = position;
    msg::ArtifactChangeReq request;
    request.set_id(fromId);
    request.set_change_id(toId);
    send(request);
}

void SlayersModel::artifactUpgradeReq(int64_t id, const std::vector<int64_t>& materials, int64_t levelAfter,
                                      int64_t expAfter)
{
    constexpr int64_t SHORTEST_PAUSE = 300; // milliseconds; a quicker tap isn't meant as another one
    int64_t now = std::llround(vz::Clock::get().now() * 1000);
    if (upgradedAt_ && now - *upgradedAt_ < SHORTEST_PAUSE)
        return;
    upgradedAt_ = now;
    msg::ArtifactUpgradeReq request;
    request.set_id(id);
    request.mutable_exp_ids()->Add(materials.begin(), materials.end());
    // What the player was shown. The server computes both itself.
    request.set_level(levelAfter);
    request.set_exp(expAfter);
    send(request);
}

void SlayersModel::xqFuwenRqst(int64_t artifact, int64_t gem, int socket)
{
    msg::ArtifactGemstoneSetReq request;
    request.set_id(artifact);
    request.set_gemstone_id(gem);
    request.set_position(socket);
    sendUpgrade(request, AttrStyleTYPE::ARTIFACT_FUSHI);
}

void SlayersModel::removeFuwenRqst(int64_t artifact, int socket)
{
    msg::ArtifactGemstoneUnsetReq request;
    request.set_id(artifact);
    request.set_position(socket);
    send(request);
}

void SlayersModel::fushiHeChengRqst(int64_t gem, int64_t amount)
{
    msg::ArtifactGemstoneComposeReq request;
    request.set_item(gem);
    request.set_amount(amount);
    send(request);
}

// --- replies

void SlayersModel::listenToReplies()
{
    // These two replies don't say which slot they are about, so the event carries the position of the last request.
    onMessage<msg::ArtifactSetRes>([this](auto&) { app.events.dispatch(ARTIFACT_SET_RES, position_); });
    onMessage<msg::ArtifactChangeRes>([this](auto&) { app.events.dispatch(ARTIFACT_CHANGE_RES, position_); });
    // These events only tell that the reply has come.
    announce<msg::ArtifactUnsetRes>(ARTIFACT_UNSET_RES);
    announce<msg::ArtifactUpgradeRes>(ARTIFACT_UP_RES);
    announce<msg::HeroActiveStarItemRes>(ACTIVE_STAR_ITEM_RES);
    // These carry the reply.
    forwardAs<msg::HeroEquipDownStarQueryRes>(AWAKENING_REFUND);
    forwardAs<msg::TalentUpgradeRes>(HERO_TALENT_UP);
    forwardAs<msg::HeroAdvanceRes>(HERO_ADVANCE_RES);

    onMessage(&SlayersModel::onArtifactGemstoneComposeAllRes);
    onMessage(&SlayersModel::onTopicQueryCommentRes);
    onMessage(&SlayersModel::onTopicReviewCommentRes);
    onMessage(&SlayersModel::onTopicSubmitCommentRes);
    // The server has refused a request: the heroes' screen takes taps again, and automatic training stops.
    listen(app.sockets->events, EVENT_DATA_ERROR, [] { app.events.dispatch(HERO_VIEW_SOCKECT_ERROR); });
}

void SlayersModel::onArtifactGemstoneComposeAllRes(const msg::ArtifactGemstoneComposeAllRes& reply)
{
    const std::function<void()> nothingToDo; // when the player closes the panel
    if (reply.prizes_size() > 0)
        app.scene->openPanel(REWARDS_PANEL, prizesOf(reply), nothingToDo);
}

// --- comments

void SlayersModel::requestDiscussPanel(int64_t hero)
{
    topic_ = TOPIC_PREFIX_HERO + std::to_string(hero);
    comments_.clear();
    ask<msg::TopicQueryCommentReq>([&](auto& request) { request.set_topic_key(topic_); });
}

void SlayersModel::sendDiscussUpOrDown(int64_t comment, bool isUp)
{
    msg::TopicReviewCommentReq request;
    request.set_topic_key(topic_);
    request.set_id(comment);
    request.set_up_down(isUp);
    send(request);
}

void SlayersModel::sendDiscussContent(const std::string& words)
{
    msg::TopicSubmitCommentReq request;
    request.set_topic_key(topic_);
    request.set_content(words);
    request.set_device(app.vantorsdk->phoneModel);
    send(request);
}

void SlayersModel::onTopicQueryCommentRes(const msg::TopicQueryCommentRes& reply)
{
    if (reply.topic_key() != topic_)
        return; // of another hero, or of another board
    comments_.assign(reply.comments().begin(), reply.comments().end());
    if (reply.has_len() && reply.len() == 0) // the message defines this as an empty board, even if it lists comments
        comments_.clear();
    app.events.dispatch(QUERY_HERO_DISCUSS_RES, comments_);
}

void SlayersModel::onTopicReviewCommentRes(const msg::TopicReviewCommentRes& reply)
{
    if (reply.topic_key() != topic_)
        return;
    auto comment = std::ranges::find(comments_, reply.id(), &msg::TopicComment::id);
    if (comment == comments_.end()) // the comments are being loaded again
        return;
    comment->set_up(reply.up());
    comment->set_down(reply.down());
    comment->set_is_up(reply.is_up());
    comment->set_is_down(reply.is_down());
    app.events.dispatch(UPORDOWN_HERO_DISCUSS_RES, std::vector{*comment});
}

void SlayersModel::onTopicSubmitCommentRes(const msg::TopicSubmitCommentRes& reply)
{
    if (reply.topic_key() != topic_)
        return;
    auto mine = std::ranges::find(comments_, OWN_COMMENT, &msg::TopicComment::kind);
    if (mine == comments_.end())
        comments_.push_back(reply.self_comment());
    else
        *mine = reply.self_comment();
    app.events.dispatch(QUERY_HERO_DISCUSS_RES, comments_);
}

// --- gains of the last upgrade

void SlayersModel::setOldHeroData(const HeroModel* hero)
{
    app.events.dispatch(EQUIP_CLEAR_EVENT_TXT); // removes the texts about earlier gains
    before_.reset();
    artifactsBefore_ = {};
    if (!hero)
        return;
    before_.emplace(*hero);
    // Artifacts aren't part of a hero: after the upgrade, his copy would find them as they are then.
    for (int slot = 0; slot < ARTIFACT_SLOTS; slot++)
        if (auto artifact = hero->getArtifact(slot))
            artifactsBefore_[static_cast<size_t>(slot)] = artifact->record;
}

std::vector<AttrLine> SlayersModel::getHeroChangedAttrList(const HeroModel& hero) const
{
    std::vector<AttrLine> lines;
    for (int id : HeroModel::ATTR_IDS) {
        double gain = before_ ? hero.getAttrValueByAttrId(id) - before_->getAttrValueByAttrId(id) : 0;
        auto row = gain > 0 ? app.configUtils->getAttributeInfoById(id) : nullptr;
        if (!row)
            continue;
        if (isFraction(*row))
            lines.push_back({text(row->total_lang()), "+", fmt::format("{:.1f}%", gain * 100)});
        else
            lines.push_back({text(row->total_lang()), "+", std::ceil(gain)});
    }
    return lines;
}

std::vector<AttrLine> SlayersModel::getEvolutionAttr(const HeroModel& hero)
{
    int64_t quality = hero.qualityInfo().sub_entry(); // each quality of a hero has grades of its own
    auto now = app.configUtils->getHeroUpgradeInfo(quality, hero.grade());
    auto before = app.configUtils->getHeroUpgradeInfo(quality, hero.grade() - 1);
    if (!now || !before)
        return {};
    auto valueAt = [&](auto& grade, int place) {
        return (place < grade.attr_base_size() ? grade.attr_base(place) : 0) +
               (place < grade.attr_grow_size() ? grade.attr_grow(place) : 0) * static_cast<double>(hero.level());
    };
    // A grade lists values without saying of which attributes. These are the same for all grades, in this order.
    auto classes = app.configUtils->getHeroGrowthClass();
    std::vector<AttrLine> lines;
    for (int place = 0; place < static_cast<int>(classes.size()); place++)
        addGainLine(lines, attributeOfClass(classes[static_cast<size_t>(place)]),
                    std::floor(valueAt(*now, place) - valueAt(*before, place)));
    return lines;
}

std::vector<AttrLine> SlayersModel::getStarUpAttr(const HeroModel& hero) const
{
    std::vector<AttrLine> lines;
    auto now = app.configUtils->getHeroStarInfo(hero.star(), hero.starLevel());
    auto before = before_ ? app.configUtils->getHeroStarInfo(before_->star(), before_->starLevel()) : nullptr;
    if (!now || !before)
        return lines;
    for (int i = 0; i < std::min(now->attr_class_size(), now->attr_value_size()); i++) {
        double old = i < before->attr_value_size() ? before->attr_value(i) : 0;
        addGainLine(lines, attributeOfClass(now->attr_class(i)), std::floor(now->attr_value(i) - old));
    }
    return lines;
}

// --- masteries

Rows<table::MasterInfo> SlayersModel::getMasterInfo(int64_t track)
{
    return app.configUtils->getMasterInfo()[track];
}

int64_t SlayersModel::weakestValue(MasterTrack track, const HeroModel& hero)
{
    int64_t least = 999; // above any level
    bool isOfEquipment = track == EQUIP_NORMAL_MASTER || track == EQUIP_NORMAL_QUAILITY_MASTER;
    if (isOfEquipment) {
        // Equipment at higher positions is special, and doesn't count.
        for (int64_t position = 0; position < EQUIP_SLOTS; position++)
            if (auto piece = hero.getEquip(position))
                least = std::min(least, track == EQUIP_NORMAL_MASTER ? piece->level() : piece->quality());
        return least;
    }
    for (int slot = 0; slot < ARTIFACT_SLOTS; slot++) {
        auto artifact = hero.getArtifact(slot);
        if (!artifact)
            return 0; // an empty slot: no mastery
        auto& record = artifact->record;
        least = std::min(least, track == EQUIP_SPECIAL_MASTER ? record.level() : record.refine_level());
    }
    return least;
}

/// The highest level of mastery that this value reaches, and the next level; 0 if there is no higher one.
SlayersModel::MasteryLevel SlayersModel::getCurAndNextLevel(MasterTrack track, int64_t value)
{
    int64_t reached = 0;
    for (auto& row : getMasterInfo(track)) {
        bool isTooHigh = !row.arg().empty() && row.arg(0) > static_cast<double>(value); // the value that it requires
        if (isTooHigh)
            return {.type = track, .curLevel = reached, .nextLevel = row.index()};
        reached = row.index();
    }
    return {.type = track, .curLevel = reached, .nextLevel = 0};
}

void SlayersModel::setHeroData(const HeroModel& hero)
{
    hero_ = hero.entry();
    equipInfoUpdate(/*announces=*/false); // another hero is shown, nothing has risen
}

void SlayersModel::equipInfoUpdate(bool announces)
{
    auto hero = hero_ ? app.role().getHeroModeByEntry(hero_) : nullptr;
    if (!hero)
        return;
    for (auto& master : masteryLevels_) {
        auto now = getCurAndNextLevel(master.type, weakestValue(master.type, *hero));
        bool isKnown = master.curLevel || master.nextLevel;
        bool hasRisen = isKnown && master.curLevel < now.curLevel;
        master = now;
        if (announces && hasRisen)
            app.events.dispatch(HERO_EQUIP_MASTER_CHANGED, {now.type, now.curLevel});
    }
}
