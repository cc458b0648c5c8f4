/*
 * Shows the astrology screen in four states: partly lit, after a run of looks, with the offer to
 * look again, and after a spark was won. Instead of playing up to a star, most stops write to the
 * role's saved astrology and open the screen afterwards, so that it shows the change. The last two
 * repeat this until the outcome they want turns up.
 */
#include "app/manager/screens/astrology.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "message/login.pb.h"
#include "save/astrology.pb.h"

static const Stop sky{"astrology", {.level = 62}, [](Player& player) {
                          auto& stars = player.role().state.change<save::Astrology>();
                          // The setter below needs an existing element, so the list gets five
                          // entries first; new ones are false.
                          stars.mutable_awake()->Resize(5, false);
                          stars.set_awake(1, true);
                          stars.set_looks(3);
                          player.opens(ASTROLOGY_VIEW).waits(2);
                      }};
static const Stop run{"astrology_run",
                      {.has = {{ITEM_GOLD_ENTRY, 3'000'000}},
                       .level = 62,
                       .prepare = [](server::Player& role) { role.changeInfo().set_vip(6); }},
                      [](Player& player) {
                          player.opens(ASTROLOGY_VIEW);
                          // Twelve looks with 1.5 seconds each, 18 seconds in all, before the
                          // automatic run is started.
                          for (int i = 0; i < 12; i++)
                              player.taps("草鞋座").waits(1.5);
                          player.taps("自動觀星").waits(.6);
                      }};
static const Stop again{"astrology_again", {.has = {{ITEM_GOLD_ENTRY, 9'000'000}}, .level = 62}, [](Player& player) {
                            player.opens(ASTROLOGY_VIEW);
                            // The offer doesn't come with every look, so this tries up to 60
                            // times. Each round wakes the star again and reopens the screen,
                            // because the round before may have changed both.
                            for (int i = 0; i < 60 && !player.sees("再看一次嗎"); i++) {
                                auto& stars = player.role().state.change<save::Astrology>();
                                stars.set_awake(3, true);
                                stars.set_looks(1);
                                player.goesBack().opens(ASTROLOGY_VIEW).taps("帆船座").waits(2);
                            }
                        }};
static const Stop last{"astrology_spark", {.has = {{ITEM_GOLD_ENTRY, 90'000'000}}, .level = 62}, [](Player& player) {
                           player.opens(ASTROLOGY_VIEW);
                           auto& sparks = player.role().state.get<msg::QueryMyselfHeroRes>().element_sprite();
                           // `sparks` is a reference into the role's state, so its size follows
                           // what is won, while `had` keeps the size at the start. The loop ends
                           // with the first change, or after 60 rounds.
                           for (int i = 0, had = sparks.size(); i < 60 && sparks.size() == had; i++) {
                               auto& stars = player.role().state.change<save::Astrology>();
                               stars.set_awake(4, true);
                               stars.set_looks(1);
                               player.goesBack().opens(ASTROLOGY_VIEW).taps("晨燈座").waits(2);
                           }
                       }};
