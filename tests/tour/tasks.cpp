#include "server/tasks.h"
#include "Stop.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/screens/tasks.h"

/// A player who has finished half of the daily tasks.
static Player::Options playerOptions()
{
    return {.name = "勤勞的人", .level = 30, .prepare = [](server::Player& role) {
                server::count(role, TASK_STAGE, 5);
                server::count(role, TASK_RECRUIT, 1);
                server::count(role, TASK_EQUIP_STRONG, 2);
                server::count(role, TASK_HERO_LEVEL_UP, 20);
                role.changeDaily().set_task_score(65);
                role.changeDaily().set_task_score_status(1);
            }};
}

static const Stop daily{"tasks", playerOptions(), [](Player& player) { player.opens(TASK_VIEW).waits(1.5); }};
static const Stop achievements{"tasks_achievements", playerOptions(),
                               [](Player& player) { player.opens(TASK_VIEW).taps("成就").waits(1); }};
static const Stop claimed{"tasks_claimed", playerOptions(),
                          [](Player& player) { player.opens(TASK_VIEW).waits(1).taps("領取").waits(1.2); }};
