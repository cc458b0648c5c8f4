/*
 * Scenes of the escort screen, all for a player of level 57 without prepared data. The scripts
 * create what they show by playing: they send off a transport or rob one, then look at the result.
 */
#include "app/manager/screens/escort.h"
#include "../advance_time.h"
#include "Stop.h"
#include "message/escort.pb.h"
#include "vz/Stage.h"

static const Player::Options OPTIONS{.level = 57};
static const Stop road{"escort", OPTIONS, [](Player& player) {
                           player.opens(TRANSPORT_VIEW, false).waits(3).taps("護送").waits(1).taps("出發").waits(3);
                       }};
static const Stop goods{"escort_goods", OPTIONS, [](Player& player) {
                            player.opens(TRANSPORT_VIEW, false).waits(3);
                            player.taps("護送").waits(1).taps("換貨").waits(1);
                        }};
// The clock is moved before the screen opens, and the label is tapped a second time once the
// transport has left.
static const Stop away{"escort_away", OPTIONS, [](Player& player) {
                           advanceToNoon(player).opens(TRANSPORT_VIEW, false).waits(3);
                           player.taps("護送").waits(1).taps("出發").waits(2).taps("護送").waits(1);
                       }};
static const Stop rob{"escort_rob", OPTIONS, [](Player& player) {
                          player.opens(TRANSPORT_VIEW, false).waits(3).tapsPicture("ui/func_pvp").waits(1);
                      }};
// The robbery comes first so that there is something to report; the screen is then opened anew.
static const Stop reports{"reports_escort", OPTIONS, [](Player& player) {
                              player.opens(TRANSPORT_VIEW, false).waits(3).tapsPicture("ui/func_pvp").waits(1);
                              player.taps("攔路").waits(3).opens(TRANSPORT_VIEW, false).waits(2).taps("戰報").waits(2);
                          }};
static const Stop own{"escort_own", OPTIONS, [](Player& player) {
                          player.opens(TRANSPORT_VIEW, false).waits(3).taps("護送").waits(1).taps("出發").waits(3);
                          float wide = vz::Stage::get().size.w;
                          // The tapped point follows the stage width: 1000 gives 1000 - 200 = 800,
                          // while from 1180 on it stays 236 from the right edge.
                          vz::Stage::get().tap({wide - std::min(236.f, wide / 5), 244});
                          player.waits(1);
                      }};
