/*
 * Walks through the campaign: the road, the dreams, the daily towers, the chapter maps and the
 * fight backgrounds. Three sets of options decide what a stop can reach: a player halfway through
 * chapter three, one who has passed the stages, and one who has also copied heroes for fighting.
 * Stops that differ only in their stage come from function templates listed in arrays. The others
 * change the server state or the client's models first, where needed, and then open LEVEL_VIEW
 * with a stage or a tab.
 */
#include "app/manager/screens/campaign.h"
#include "../copyBotHeroes.h"
#include "../team_fight.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/models/guide/GuideModel.h"
#include "server/campaign.h"
#include "server/lineup.h"

// Values for levelType, which picks the part of LEVEL_VIEW to open; stops that leave it out get
// the default.
constexpr int64_t DREAMS_TAB = 2, DAILY_TAB = 4;

/// A player in the middle of the third chapter, with half of its stars.
static const Player::Options IN_CHAPTER_3{
    .name = "夜行的貓",
    .has = {{ITEM_DIAMOND_ENTRY, 12480}, {ITEM_ENERGY_ENTRY, 112}},
    .level = 42,
    .prepare = [](server::Player& role) {
        // Starts from a role that has passed the stages and then cuts the result back, so this
        // call has to stay ahead of the edits below.
        server::passAllStages(role);
        constexpr int64_t NOW = 12040, DREAMS = 20000;
        role.changeStats().set_last_stage_entry(NOW);
        auto& stages = *role.state.change<msg::QueryMyselfStageRes>().mutable_stages();
        // Erases the stages above 12040 and below 20000: 12040 stays, 13010 would go, 1010010
        // would stay. erase returns the element after the removed one, so the iterator moves on
        // only when nothing was erased, and end() is read anew in each round because the list
        // shrinks.
        for (auto it = stages.begin(); it != stages.end();)
            it = it->entry() > NOW && it->entry() < DREAMS ? stages.erase(it) : it + 1;
        // Stage 12040 remains in the list but with 0 stars, which makes it the stage where the
        // player stands, while 12030 keeps what passAllStages gave it.
        for (auto& stage : stages)
            if (stage.entry() == NOW)
                stage.set_star(0);
        for (auto& chapter : *role.state.change<msg::QueryMyselfStageRes>().mutable_chapters())
            if (chapter.entry() == 12000)
                chapter.set_stars(9);
    }};

static const Stop road{"campaign", IN_CHAPTER_3, [](Player& player) { player.opens(LEVEL_VIEW, {}).waits(3); }};
static const Stop dreams{"campaign_dreams", IN_CHAPTER_3,
                         [](Player& player) { player.opens(LEVEL_VIEW, {.levelType = DREAMS_TAB}).waits(3); }};
static const Stop foe{"campaign_foe", IN_CHAPTER_3, [](Player& player) {
                          player.opens(LEVEL_VIEW, {}).waits(3).tapsPicture("headIcon/9011").waits(1);
                      }};
/// The map of each chapter, and of the three kinds of dreams.
template<int64_t STAGE>
static void openStage(Player& player)
{
    // With the stage as a template argument, openStage<12030> is a plain function taking a Player,
    // so it fits into the table below without a lambda for each row.
    player.opens(LEVEL_VIEW, {.stage_entry = STAGE}).waits(3);
}
static const Player::Options ALL_STAGES_PASSED{.level = 100, .prepare = server::passAllStages};
// The number in a chapter's name is its stage rounded down to thousands, so stage 12030 shows
// map_12000. The dreams have stages above a million and are named by kind instead.
static const Stop maps[]{
    {"map_10000", ALL_STAGES_PASSED, openStage<10030>},
    {"map_11000", ALL_STAGES_PASSED, openStage<11030>},
    {"map_12000", ALL_STAGES_PASSED, openStage<12030>},
    {"map_13000", ALL_STAGES_PASSED, openStage<13030>},
    {"map_14000", ALL_STAGES_PASSED, openStage<14030>},
    {"map_15000", ALL_STAGES_PASSED, openStage<15030>},
    {"map_16000", ALL_STAGES_PASSED, openStage<16030>},
    {"map_17000", ALL_STAGES_PASSED, openStage<17030>},
    {"map_18000", ALL_STAGES_PASSED, openStage<18030>},
    {"map_19000", ALL_STAGES_PASSED, openStage<19030>},
    {"map_20000", ALL_STAGES_PASSED, openStage<20030>},
    {"map_21000", ALL_STAGES_PASSED, openStage<21030>},
    {"map_22000", ALL_STAGES_PASSED, openStage<22030>},
    {"map_23000", ALL_STAGES_PASSED, openStage<23030>},
    {"map_24000", ALL_STAGES_PASSED, openStage<24030>},
    {"map_25000", ALL_STAGES_PASSED, openStage<25030>},
    {"map_26000", ALL_STAGES_PASSED, openStage<26030>},
    {"map_27000", ALL_STAGES_PASSED, openStage<27030>},
    {"map_28000", ALL_STAGES_PASSED, openStage<28030>},
    {"map_dream_light", ALL_STAGES_PASSED, openStage<1040030>},
    {"map_dream_strange", ALL_STAGES_PASSED, openStage<1010030>},
    {"map_dream_dark", ALL_STAGES_PASSED, openStage<1020030>},
};
static const Player::Options STRONG_PLAYER{.level = 90, .prepare = [](server::Player& role) {
                                               // The two steps serve different needs: the passed
                                               // stages open the whole campaign, and the copied
                                               // heroes give the player a team for the fights and
                                               // line-ups.
                                               server::passAllStages(role);
                                               copyBotHeroes(role);
                                           }};
/// The beginning of a fight, with the chapter's background.
template<int64_t STAGE>
static void startFight(Player& player)
{
    // The wait of 14 starts with the fight, so a longer intro would leave less of the fight itself
    // to see.
    player.fights(STAGE).waits(14);
}
// Background names are free text here and don't follow from the stage number, so a new row needs
// both. One stage per chapter is enough, from 11020 for chapter 11000 to 28020 for chapter 28000.
static const Stop backgrounds[]{
    {"ground_pumpkin", STRONG_PLAYER, startFight<11020>}, {"ground_leaves", STRONG_PLAYER, startFight<12030>},
    {"ground_mills", STRONG_PLAYER, startFight<13020>},   {"ground_iron", STRONG_PLAYER, startFight<14020>},
    {"ground_salt", STRONG_PLAYER, startFight<15020>},    {"ground_dial", STRONG_PLAYER, startFight<16020>},
    {"ground_ridge", STRONG_PLAYER, startFight<17020>},   {"ground_frost", STRONG_PLAYER, startFight<18020>},
    {"ground_market", STRONG_PLAYER, startFight<19010>},  {"ground_mirror", STRONG_PLAYER, startFight<20020>},
    {"ground_wheat", STRONG_PLAYER, startFight<21020>},   {"ground_academy", STRONG_PLAYER, startFight<22020>},
    {"ground_nest", STRONG_PLAYER, startFight<23020>},    {"ground_stoves", STRONG_PLAYER, startFight<24020>},
    {"ground_ember", STRONG_PLAYER, startFight<25020>},   {"ground_post", STRONG_PLAYER, startFight<26020>},
    {"ground_sheep", STRONG_PLAYER, startFight<27020>},   {"ground_pillow", STRONG_PLAYER, startFight<28020>},
};
/// The line-up for a stage, with the same background.
template<int64_t STAGE>
static void openLineup(Player& player)
{
    // Opening the view at the stage first makes the line-up button act for that stage, which is
    // how 14020 and 1010010 lead to different backgrounds.
    player.opens(LEVEL_VIEW, {.stage_entry = STAGE}).waits(2).tapsPicture("ui/func_lineup").waits(3);
}
static const Stop lineUps[]{{"campaign_lineup", STRONG_PLAYER, openLineup<14020>},
                            {"campaign_lineup_dream", STRONG_PLAYER, openLineup<1010010>}};
// This fight uses the player without copied heroes. After 4 it taps the skip button, and the wait
// of 7 covers what comes after.
static const Stop quilt{"ground_dream", ALL_STAGES_PASSED,
                        [](Player& player) { player.fights(1010010).waits(4).taps("跳過").waits(7); }};
static const Stop clears{"campaign_clears", IN_CHAPTER_3, [](Player& player) {
                             player.opens(LEVEL_VIEW, {}).waits(1).tapsPicture("ui/func_replay").waits(1);
                         }};
// Stage 12020 lies below 12040, so it is among the stages that IN_CHAPTER_3 keeps as passed, and
// it can be swept.
static const Stop sweep{"campaign_sweep", IN_CHAPTER_3, [](Player& player) {
                            player.opens(LEVEL_VIEW, {.stage_entry = 12020}).waits(3).taps("掃蕩").waits(1);
                        }};
static const Stop swept{"campaign_swept", IN_CHAPTER_3, [](Player& player) {
                            player.opens(LEVEL_VIEW, {.stage_entry = 12020}).waits(3).taps("掃蕩").waits(1);
                            // The first tap brings up the window where the campaign_sweep stop
                            // ends; the same word is tapped again there to carry out the sweep.
                            player.taps("掃蕩").waits(2);
                        }};
static const Stop stories{"campaign_stories", IN_CHAPTER_3,
                          [](Player& player) { player.opens(LEVEL_VIEW, {}).waits(3).taps("故事").waits(1); }};
static const Stop towers{"campaign_daily", IN_CHAPTER_3,
                         [](Player& player) { player.opens(LEVEL_VIEW, {.levelType = DAILY_TAB}).waits(3); }};
static const Stop moreTimes{"campaign_daily_buy", IN_CHAPTER_3, [](Player& player) {
                                // Sets the attempts of the daily towers to 0, so that buying more
                                // is what remains to be done, and raises vip to 5.
                                player.changes([](server::Player& role) {
                                    role.changeInfo().set_vip(5);
                                    auto& stages = role.state.change<msg::QueryMyselfStageRes>();
                                    for (auto& tower : *stages.mutable_daily_chapter())
                                        tower.set_challenge_cnt(0);
                                });
                                // Restarting and signing in again makes the game load the changed
                                // state from the server instead of going on with what it had.
                                player.restartsGame().signsIn().opens(LEVEL_VIEW, {.levelType = DAILY_TAB}).waits(2);
                                player.taps("購買次數").waits(1);
                            }};
static const Stop resetDream{"campaign_reset", ALL_STAGES_PASSED, [](Player& player) {
                                 // Uses up the remaining tries of the stages before the view
                                 // opens, so that stage 1010010 is shown with its reset button.
                                 player.changes([](server::Player& role) {
                                     for (auto& stage : *role.state.change<msg::QueryMyselfStageRes>().mutable_stages())
                                         stage.set_rest_cnt(0);
                                 });
                                 player.opens(LEVEL_VIEW, {.stage_entry = 1010010}).waits(1).taps("重置").waits(1);
                             }};
// Has no wait after opening, unlike the campaign stop, so it ends on what shows up first.
static const Stop news{"campaign_news", IN_CHAPTER_3, [](Player& player) { player.opens(LEVEL_VIEW, {}); }};
static const Stop guide{"campaign_guide", IN_CHAPTER_3, [](Player& player) {
                            // The guide is switched on and its position set before the view opens,
                            // so that the lesson can start there.
                            app.guideModel->setEnabled(true, false);
                            app.guideModel->setLastGuideId(10005); // the lesson about the star box
                            player.opens(LEVEL_VIEW, {}).waits(3);
                        }};
static const Stop towerWon{"campaign_daily_won", IN_CHAPTER_3, [](Player& player) {
                               setTeam(player, OUR_HEROES);
                               player.opens(LEVEL_VIEW, {.levelType = DAILY_TAB}).waits(1).taps("挑戰").waits(3);
                               // Waits for the continue button instead of a fixed time, since the
                               // length of the fight isn't known. The 600 replaces the default
                               // limit, and the last 3 let the result settle.
                               player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3);
                           }};
