#include "app/manager/screens/campaign.h"
#include "../duel.h"
#include "../field.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/models/guide/GuideModel.h"
#include "server/campaign.h"
#include "server/lineup.h"

/// Half way through the third chapter, with half the stars of the first boxes.
static const Player::Options ON_THE_WAY{
    .name = "夜行的貓",
    .has = {{ITEM_DIAMOND_ENTRY, 12480}, {ITEM_ENERGY_ENTRY, 112}},
    .level = 42,
    .prepare = [](server::Player& role) {
        server::passAllStages(role);
        constexpr int64_t NOW = 12040, DREAMS = 20000;
        role.changeStats().set_last_stage_entry(NOW);
        auto& stages = *role.state.change<msg::QueryMyselfStageRes>().mutable_stages();
        for (auto it = stages.begin(); it != stages.end();)
            it = it->entry() > NOW && it->entry() < DREAMS ? stages.erase(it) : it + 1;
        for (auto& stage : stages)
            if (stage.entry() == NOW)
                stage.set_star(0);
        for (auto& chapter : *role.state.change<msg::QueryMyselfStageRes>().mutable_chapters())
            if (chapter.entry() == 12000)
                chapter.set_stars(9);
    }};

static const Stop road{"campaign", ON_THE_WAY, [](Player& player) { player.opens(LEVEL_VIEW, {}).waits(3); }};
static const Stop dreams{"campaign_dreams", ON_THE_WAY,
                         [](Player& player) { player.opens(LEVEL_VIEW, {.levelType = 2}).waits(3); }};
static const Stop foe{"campaign_foe", ON_THE_WAY, [](Player& player) {
                          player.opens(LEVEL_VIEW, {}).waits(3).tapsPicture("headIcon/9011").waits(1);
                      }};
/// Every country of the road, and the three kinds of dreams.
template<int64_t STAGE>
static void looksAt(Player& player)
{
    player.opens(LEVEL_VIEW, {.stage_entry = STAGE}).waits(3);
}
static const Player::Options EVERYWHERE{.level = 100, .prepare = server::passAllStages};
static const Stop maps[]{
    {"map_10000", EVERYWHERE, looksAt<10030>},           {"map_11000", EVERYWHERE, looksAt<11030>},
    {"map_12000", EVERYWHERE, looksAt<12030>},           {"map_13000", EVERYWHERE, looksAt<13030>},
    {"map_14000", EVERYWHERE, looksAt<14030>},           {"map_15000", EVERYWHERE, looksAt<15030>},
    {"map_16000", EVERYWHERE, looksAt<16030>},           {"map_17000", EVERYWHERE, looksAt<17030>},
    {"map_18000", EVERYWHERE, looksAt<18030>},           {"map_19000", EVERYWHERE, looksAt<19030>},
    {"map_20000", EVERYWHERE, looksAt<20030>},           {"map_21000", EVERYWHERE, looksAt<21030>},
    {"map_22000", EVERYWHERE, looksAt<22030>},           {"map_23000", EVERYWHERE, looksAt<23030>},
    {"map_24000", EVERYWHERE, looksAt<24030>},           {"map_25000", EVERYWHERE, looksAt<25030>},
    {"map_26000", EVERYWHERE, looksAt<26030>},           {"map_27000", EVERYWHERE, looksAt<27030>},
    {"map_28000", EVERYWHERE, looksAt<28030>},           {"map_dream_light", EVERYWHERE, looksAt<1040030>},
    {"map_dream_strange", EVERYWHERE, looksAt<1010030>}, {"map_dream_dark", EVERYWHERE, looksAt<1020030>},
};
static const Player::Options TRAVELLER{.level = 90, .prepare = [](server::Player& role) {
                                           server::passAllStages(role);
                                           practised(role);
                                       }};
/// A fight as it begins, on the ground of its chapter.
template<int64_t STAGE>
static void fightsAt(Player& player)
{
    player.fights(STAGE).waits(14);
}
static const Stop grounds[]{
    {"ground_pumpkin", TRAVELLER, fightsAt<11020>}, {"ground_leaves", TRAVELLER, fightsAt<12030>},
    {"ground_mills", TRAVELLER, fightsAt<13020>},   {"ground_iron", TRAVELLER, fightsAt<14020>},
    {"ground_salt", TRAVELLER, fightsAt<15020>},    {"ground_dial", TRAVELLER, fightsAt<16020>},
    {"ground_ridge", TRAVELLER, fightsAt<17020>},   {"ground_frost", TRAVELLER, fightsAt<18020>},
    {"ground_market", TRAVELLER, fightsAt<19010>},  {"ground_mirror", TRAVELLER, fightsAt<20020>},
    {"ground_wheat", TRAVELLER, fightsAt<21020>},   {"ground_academy", TRAVELLER, fightsAt<22020>},
    {"ground_nest", TRAVELLER, fightsAt<23020>},    {"ground_stoves", TRAVELLER, fightsAt<24020>},
    {"ground_ember", TRAVELLER, fightsAt<25020>},   {"ground_post", TRAVELLER, fightsAt<26020>},
    {"ground_sheep", TRAVELLER, fightsAt<27020>},   {"ground_pillow", TRAVELLER, fightsAt<28020>},
};
/// Its line-up is put together on the same ground.
template<int64_t STAGE>
static void linesUpFor(Player& player)
{
    player.opens(LEVEL_VIEW, {.stage_entry = STAGE}).waits(2).tapsPicture("ui/func_lineup").waits(3);
}
static const Stop lineUps[]{{"campaign_lineup", TRAVELLER, linesUpFor<14020>},
                            {"campaign_lineup_dream", TRAVELLER, linesUpFor<1010010>}};
static const Stop quilt{"ground_dream", EVERYWHERE,
                        [](Player& player) { player.fights(1010010).waits(4).taps("跳過").waits(7); }};
static const Stop clears{"campaign_clears", ON_THE_WAY, [](Player& player) {
                             player.opens(LEVEL_VIEW, {}).waits(1).tapsPicture("ui/func_replay").waits(1);
                         }};
static const Stop sweep{"campaign_sweep", ON_THE_WAY, [](Player& player) {
                            player.opens(LEVEL_VIEW, {.stage_entry = 12020}).waits(3).taps("掃蕩").waits(1);
                        }};
static const Stop swept{"campaign_swept", ON_THE_WAY, [](Player& player) {
                            player.opens(LEVEL_VIEW, {.stage_entry = 12020}).waits(3).taps("掃蕩").waits(1);
                            player.taps("掃蕩").waits(2);
                        }};
static const Stop stories{"campaign_stories", ON_THE_WAY,
                          [](Player& player) { player.opens(LEVEL_VIEW, {}).waits(3).taps("故事").waits(1); }};
static const Stop towers{"campaign_daily", ON_THE_WAY,
                         [](Player& player) { player.opens(LEVEL_VIEW, {.levelType = 4}).waits(3); }};
static const Stop moreTimes{"campaign_daily_buy", ON_THE_WAY, [](Player& player) {
                                player.changes([](server::Player& role) {
                                    role.changeInfo().set_vip(5);
                                    auto& stages = role.state.change<msg::QueryMyselfStageRes>();
                                    for (auto& tower : *stages.mutable_daily_chapter())
                                        tower.set_challenge_cnt(0);
                                });
                                player.restartsGame().signsIn().opens(LEVEL_VIEW, {.levelType = 4}).waits(2);
                                player.taps("購買次數").waits(1);
                            }};
static const Stop resetDream{"campaign_reset", EVERYWHERE, [](Player& player) {
                                 player.changes([](server::Player& role) {
                                     for (auto& stage : *role.state.change<msg::QueryMyselfStageRes>().mutable_stages())
                                         stage.set_rest_cnt(0);
                                 });
                                 player.opens(LEVEL_VIEW, {.stage_entry = 1010010}).waits(1).taps("重置").waits(1);
                             }};
static const Stop news{"campaign_news", ON_THE_WAY, [](Player& player) { player.opens(LEVEL_VIEW, {}); }};
static const Stop guide{"campaign_guide", ON_THE_WAY, [](Player& player) {
                            app.guideModel->setEnabled(true, false);
                            app.guideModel->setLastGuideId(10005); // the star box
                            player.opens(LEVEL_VIEW, {}).waits(3);
                        }};
static const Stop towerWon{"campaign_daily_won", ON_THE_WAY, [](Player& player) {
                               teamOf(player, OURS);
                               player.opens(LEVEL_VIEW, {.levelType = 4}).waits(1).taps("挑戰").waits(3);
                               player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3);
                           }};
