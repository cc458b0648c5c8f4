#include "app/models/heroes/OtherHeroesModel.h"
#include "app/manager/Scene.h"
#include "app/manager/events/chat.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/heroes.h"
#include "app/models/battle/Fights.h"
#include "app/models/heroes/HeroModel.h"
#include "message/ranking.pb.h"
#include "table/growth.pb.h"

/// Closes the panels that would cover the screen.
static void show(const vz::Screen<HeroesToSee>& screen, const HeroesToSee& heroes)
{
    app.scene->pushView(screen, heroes);
    for (auto& close : {CLOSE_CHAT_DETAIL_PANEL_EVENT, CLOSE_FRIENDS_VIEW_EVENT, CLOSE_OTHER_PLAYER_BASE_INFO_PANEL})
        app.events.dispatch(close);
}

OtherHeroesModel::OtherHeroesModel()
{
    onReply(&OtherHeroesModel::onQueryLineupInfoRes);
    onReply(&OtherHeroesModel::onQueryHeroInfoRes);
}

void OtherHeroesModel::requestPlayerDetailInfo(int64_t owner, int64_t district, int64_t hero, int64_t lineup)
{
    if (tellsPlayerToFinishFight())
        return;
    hero_ = hero;
    msg::QueryLineupInfoReq request;
    request.set_owner(owner);
    request.set_district(district);
    request.set_lineup_entry(lineup);
    send(request);
}

/// The strongest first.
void OtherHeroesModel::onQueryLineupInfoRes(const msg::QueryLineupInfoRes& reply)
{
    HeroesToSee param{.hero_entry = hero_};
    for (auto& hero : reply.lineups())
        param.heroes.push_back(std::make_shared<HeroModel>(hero, HeroModel::OtherPlayers));
    if (param.heroes.empty())
        return;
    std::ranges::sort(param.heroes, std::greater(), [](auto& hero) {
        return std::tuple(hero->ability(), hero->qualityInfo().protential(), hero->entry());
    });
    show(PLAYER_PANEL, param);
}

void OtherHeroesModel::requestHeroInfo(int64_t owner, int64_t district, int64_t hero)
{
    if (tellsPlayerToFinishFight())
        return;
    msg::QueryHeroInfoReq request;
    request.set_owner(owner);
    request.set_hero_entry(hero);
    request.set_district(district);
    send(request);
}

void OtherHeroesModel::onQueryHeroInfoRes(const msg::QueryHeroInfoRes& reply)
{
    show(HAND_BOOK_VIEW, {.heroes = {std::make_shared<HeroModel>(reply.hero(), HeroModel::OtherPlayers)}});
}
