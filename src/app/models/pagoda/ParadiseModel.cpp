#include "app/models/pagoda/ParadiseModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/notices.h"
#include "app/manager/screens/pagoda.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/battle/Fights.h"
#include "app/rules/prize.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "vz/Storage.h"
#include "vz/Text.h"

constexpr int64_t TEXT_MAY_SKIP = 48251;

static const Fights<msg::PagodaFightEndReq, msg::PagodaFightEndRes> fights{FIGHT_TYPE_TEMPLE,
                                                                           {.back = &ParadiseModel::back,
                                                                            .notice = NOTICE_ENTRY_PAGODA_REPORT,
                                                                            .canSkip = true,
                                                                            .showsPower = false,
                                                                            .ground = 100022,
                                                                            .showsEmptyPrizes = true,
                                                                            .maySkipText = TEXT_MAY_SKIP}};

ParadiseModel::ParadiseModel()
{
    onReply(&ParadiseModel::onPagodaEnterRes);
    onReply(&ParadiseModel::onPagodaChooseChapterRes);
    onReply(&ParadiseModel::onPagodaGiveUpRes);
    onReply(&ParadiseModel::onPagodaQueryEnemyRes);
    onReply(&ParadiseModel::onPagodaFightRes);
    onReply(&ParadiseModel::onPagodaQueryBoxRes);
    onReply(&ParadiseModel::onPagodaBoxRes);
    onReply(&ParadiseModel::onPagodaChapterAwardRes);
    onReply(&ParadiseModel::onPagodaSuperBoxRes);
    onMessage(&ParadiseModel::onPagodaChapterNotify);
    onMessage(&ParadiseModel::onPagodaSuperBoxNotify);
    applyAndDispatch<msg::PagodaQuitEventRes>(PARADISE_TOWER_TO_NEXT_EVENT);
    applyAndDispatch<msg::PagodaReviveRes>(PARADISE_ROLE_COST_RELIVE_EVENT);
    applyAndDispatch<msg::PagodaNotReviveRes>(PARADISE_GIVE_UP_RELIVE_EVENT);
    applyAndDispatch<msg::PagodaBuyTimesRes>(UPDATE_AFTER_BUY_PARADISE_CHALLENGE_TIME);
    applyAndDispatch<msg::PagodaBuffRes>(PARADISE_CHANGED);
    onReply<msg::PagodaQueryBuffRes>([this](auto& reply) {
        *data_.mutable_arg()->mutable_offer() = reply.buffs();
        events.dispatch(OPEN_FLOOR_BUFF_DETAIL_INFO_EVENT);
    });
    listenToSweep<msg::PagodaCleanRes>();
    listenToSweep<msg::PagodaMultiBoxRes>();
    listenToSweep<msg::PagodaNextStepRes>();
    listenToSweep<msg::PagodaNextBuffRes>();
    listenToSweep<msg::PagodaAutoBuffRes>();
}

void ParadiseModel::enter()
{
    if (!app.paradiseModel)
        app.paradiseModel = std::make_shared<ParadiseModel>();
    app.paradiseModel->requestMainInfo(); // if the tower's screen isn't open yet, the reply opens it
    bool isOpen = app.scene->getView(PARADISE_VIEW.name);
    if (isOpen && app.scene->getTopViewName() != PARADISE_VIEW.name)
        app.scene->pushView(PARADISE_VIEW); // brings it to the top
}

void ParadiseModel::back(const FightExit& fight)
{
    enter();
    app.paradiseModel->hasWon_ = fight.isWon();
}

// --- state

const msg::PagodaChapter* ParadiseModel::getChapterStatus(int64_t chapter) const
{
    auto found = std::ranges::find(data_.chapters(), chapter, &msg::PagodaChapter::entry);
    return found == data_.chapters().end() ? nullptr : &*found;
}

msg::PagodaChapter* ParadiseModel::chapterToChange(int64_t chapter)
{
    return const_cast<msg::PagodaChapter*>(getChapterStatus(chapter));
}

std::vector<const table::PagodaChapterInfo*> ParadiseModel::getChapterInfo() const
{
    constexpr int64_t CHAPTERS_AHEAD = 3;
    int64_t last = CHAPTERS_AHEAD;
    for (auto& chapter : data_.chapters())
        last = std::max(last, chapter.entry() + CHAPTERS_AHEAD);
    std::vector<const table::PagodaChapterInfo*> rows;
    for (auto& row : app.configUtils->getTable<table::PagodaChapterInfo>())
        if (row.entry() <= last)
            rows.push_back(&row);
    return rows;
}

const table::PagodaFloorInfo* ParadiseModel::floor() const
{
    return status() == paradise::OUTSIDE ? nullptr : app.configUtils->getPagodaFloorInfo(data_.floor_entry());
}

bool ParadiseModel::canSweep() const
{
    auto here = floor();
    return here && status() == paradise::INSIDE && paradise::isFight(here->catalog()) &&
           here->floor() <= climb().can_clean_floor();
}

std::pair<int64_t, int64_t> ParadiseModel::getReliveCost() const
{
    return paradise::priceOfRevival(climb().revive_cnt() + 1);
}

bool ParadiseModel::markAnnounced(int64_t chapter)
{
    constexpr double FIRST_CHAPTER = 1; // open from the beginning, so never announced
    auto key = "paradise_new_chapter_tip_" + app.role().getRoleIDAndDistrict();
    auto lastAnnounced = static_cast<int64_t>(vz::Storage::get().getNumber(key, FIRST_CHAPTER));
    if (chapter <= lastAnnounced)
        return false;
    vz::Storage::get().setItem(key, chapter);
    return true;
}

// --- requests

void ParadiseModel::floorRenderCall()
{
    auto here = floor();
    if (!here)
        return;
    if (status() == paradise::DEFEATED) {
        events.dispatch(OPEN_PARADISE_RELIVE_TIP_CALL);
        return;
    }
    switch (here->catalog()) {
    case paradise::FIGHT:
        return send(msg::PagodaQueryEnemyReq());
    case paradise::BUFF:
        return send(msg::PagodaQueryBuffReq());
    case paradise::BOX:
        return send(msg::PagodaQueryBoxReq());
    default: // a boss: his team is in the tables, so no request is needed
        events.dispatch(SHOW_PARADISE_ENERMY_INFO, getBossInfo(*here));
    }
}

/// A boss has a group of opponents for each difficulty. Each group is shown by its leader.
ParadiseModel::Enemies ParadiseModel::getBossInfo(const table::PagodaFloorInfo& floor) const
{
    constexpr int64_t HARDEST = MAX_STARS; // a difficulty is worth as many stars as its number
    Enemies enemies;
    for (int64_t difficulty = 1; difficulty <= HARDEST; difficulty++) {
        int64_t groupId = paradise::valueFor(difficulty, floor.arg()); // `arg` lists the boss's groups
        auto [leader, group] = app.configUtils->getMaxClassNpcByGroupId(groupId);
        if (!group)
            continue;
        auto& option = enemies.emplace_back();
        option.set_ability(group->ability());
        option.set_max_entry(leader ? leader->hero_entry() : 0);
        for (int place = 0; place < group->npc_size(); place++)
            if (auto npc = group->npc(place) ? app.configUtils->getNpcInfoByNpcEntry(group->npc(place)) : nullptr) {
                auto& hero = *option.mutable_lineup()->add_hero();
                hero.set_entry(npc->hero_entry());
                hero.set_level(npc->level());
                hero.set_position(place);
            }
    }
    return enemies;
}

// --- replies

template<class Reply>
void ParadiseModel::updateClimb(const Reply& reply)
{
    // A type of reply may lack some of these fields. What a reply leaves out hasn't changed.
    if constexpr (requires { reply.has_status(); })
        if (reply.has_status())
            data_.set_status(reply.status());
    if constexpr (requires { reply.has_floor_entry(); })
        if (reply.has_floor_entry())
            data_.set_floor_entry(reply.floor_entry());
    if constexpr (requires { reply.has_rest_cnt(); })
        if (reply.has_rest_cnt())
            data_.set_rest_cnt(reply.rest_cnt());
    if constexpr (requires { reply.has_buy_times_cnt(); })
        if (reply.has_buy_times_cnt())
            data_.set_buy_times_cnt(reply.buy_times_cnt());
    if constexpr (requires { reply.has_arg(); })
        if (reply.has_arg())
            *data_.mutable_arg() = reply.arg();
}

template<class Reply>
void ParadiseModel::applyAndDispatch(const vz::Event<>& event)
{
    onReply<Reply>([this, event](const Reply& reply) {
        updateClimb(reply);
        events.dispatch(event);
    });
}

/// Treats replies to the steps of a sweep, which are alike: the screen shows the new state of the climb, and the prizes
/// if the step has given any.
template<class Reply>
void ParadiseModel::listenToSweep()
{
    onReply<Reply>([this](const Reply& reply) {
        updateClimb(reply);
        events.dispatch(PARADISE_CHANGED);
        if constexpr (requires { reply.prize(); })
            events.dispatch(GET_SWEEP_VIEW_INFO_EVENT, prizesOf(reply.prize()));
        else
            events.dispatch(GET_SWEEP_VIEW_INFO_EVENT, Prizes());
    });
}

void ParadiseModel::onPagodaEnterRes(const msg::PagodaEnterRes& reply)
{
    data_ = reply;
    if (events.dispatch(GET_PAGODA_VIEW_MAIN_INFO_EVENT)) // no screen has stopped it, so none is open
        return app.scene->pushView(PARADISE_VIEW);
    // For panels that are open above the tower.
    events.dispatch(PARADISE_CHANGED);
    events.dispatch(GET_SWEEP_VIEW_INFO_EVENT, Prizes());
}

/// A new climb begins. It uses up one of the day's climbs, and nothing of the last climb stays.
void ParadiseModel::onPagodaChooseChapterRes(const msg::PagodaChooseChapterRes& reply)
{
    updateClimb(reply);
    data_.set_rest_cnt(std::max<int64_t>(0, data_.rest_cnt() - 1));
    data_.clear_arg();
    data_.mutable_arg()->set_can_clean_floor(reply.can_clean_floor());
    events.dispatch(PARADISE_ENTRY_TOWER_EVENT);
}

/// Ending the climb after reaching the top for the first time opens the next chapter, and the prize for this one.
void ParadiseModel::onPagodaGiveUpRes(const msg::PagodaGiveUpRes& reply)
{
    auto top = status() == paradise::FIRST_TOP ? floor() : nullptr;
    if (auto climbed = top ? chapterToChange(top->chapter()) : nullptr)
        climbed->set_can_get(paradise::READY);
    int64_t next = top ? top->chapter() + 1 : 0;
    if (app.configUtils->row<table::PagodaChapterInfo>(next) && !getChapterStatus(next)) {
        auto& opened = *data_.add_chapters();
        opened.set_entry(next);
        opened.set_can_get(paradise::SHUT);
    }
    updateClimb(reply);
    data_.clear_arg();
    events.dispatch(GIVE_UP_FROM_TOWER_EVENT);
}

void ParadiseModel::onPagodaQueryEnemyRes(const msg::PagodaQueryEnemyRes& reply)
{
    constexpr int64_t TEXT_NOBODY = 48042;
    if (reply.enemies().empty())
        return toast(TEXT_NOBODY);
    events.dispatch(SHOW_PARADISE_ENERMY_INFO, Enemies(reply.enemies().begin(), reply.enemies().end()));
}

void ParadiseModel::onPagodaFightRes(const msg::PagodaFightRes& reply)
{
    constexpr int64_t DEFAULT_STAGE = 101; // whose background is used
    auto here = floor();
    auto chapter = here ? app.configUtils->row<table::PagodaChapterInfo>(here->chapter()) : nullptr;
    openFight({.fight_arg = reply.fight_arg(),
               .stage_entry = chapter ? chapter->stage_id() : DEFAULT_STAGE,
               .title = std::to_string(here ? here->floor() : 1)});
}

/// The reply tells how many times the box on this floor has been opened. The first time is free, so the player isn't
/// asked.
void ParadiseModel::onPagodaQueryBoxRes(const msg::PagodaQueryBoxRes& reply)
{
    constexpr int64_t ONE_TIME = 1;
    data_.mutable_arg()->set_openings(reply.box_cnt());
    if (reply.box_cnt() == 0)
        requestBoxOpenInfo(ONE_TIME); // this opens the box
    else
        events.dispatch(OPEN_FLOOR_BOX_DETAIL_INFO_EVENT, Prizes());
}

void ParadiseModel::onPagodaBoxRes(const msg::PagodaBoxRes& reply)
{
    data_.mutable_arg()->set_openings(reply.box_cnt());
    events.dispatch(OPEN_FLOOR_BOX_DETAIL_INFO_EVENT, prizesOf(reply.prize()));
}

void ParadiseModel::onPagodaChapterAwardRes(const msg::PagodaChapterAwardRes& reply)
{
    if (auto chapter = chapterToChange(reply.chapter_entry()))
        chapter->set_can_get(paradise::CLAIMED);
    events.dispatch(PARADISE_CHANGED);
    if (auto row = app.configUtils->row<table::PagodaChapterInfo>(reply.chapter_entry()))
        events.dispatch(GET_PARADISE_CHAPTER_BOX_SUCCESS_EVENT, app.role().getItemsByDropId(row->award()));
}

msg::PagodaSuperBox* ParadiseModel::boxOf(int64_t id)
{
    auto& boxes = *data_.mutable_boxes();
    auto box = std::ranges::find(boxes, id, &msg::PagodaSuperBox::id);
    return box == boxes.end() ? nullptr : &*box;
}

/// A hero that the player already has is given as soul stones. This must be checked now: when the reply comes, a new
/// hero has been added too.
void ParadiseModel::buySuperBox(int64_t id)
{
    auto box = boxOf(id);
    if (!box)
        return;
    auto& prize = *box->mutable_award();
    auto hero = prize.category() == TYPE_HERO ? app.configUtils->getHeroInfoByEntry(prize.refer()) : nullptr;
    if (hero && app.role().getHeroByHeroEntry(prize.refer()))
        prize = makePrize(hero->item(), hero->convert_num());
    ask(&msg::PagodaSuperBoxReq::set_id, id);
}

void ParadiseModel::onPagodaSuperBoxRes(const msg::PagodaSuperBoxRes&, const msg::PagodaSuperBoxReq& request)
{
    auto box = boxOf(request.id());
    if (!box)
        return;
    box->set_is_buy(true);
    events.dispatch(UPDATE_AFTER_BUY_SUPER_BOX_EVENT, {box->award()});
}

void ParadiseModel::onPagodaChapterNotify(const msg::PagodaChapterNotify& notice)
{
    if (auto chapter = chapterToChange(notice.chapter_entry()))
        chapter->set_stars(notice.star());
    events.dispatch(PARADISE_CHANGED);
}

void ParadiseModel::onPagodaSuperBoxNotify(const msg::PagodaSuperBoxNotify& notice)
{
    *data_.mutable_boxes() = notice.boxes();
    events.dispatch(OPEN_PARADISE_BOX_DETAIL_PANEL);
}
