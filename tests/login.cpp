#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "app/models/UserModel.h"
#include "player.h"
#include "vz/Clock.h"
#include <gmock/gmock.h>

TEST(Login, ANameAndATapLeadIntoTheGame)
{
    Player player({.signsIn = false});
    player.waitsFor([&] { return player.sees("帳號登錄"); });
    player.types("小華").taps("立即登錄");
    auto before = vz::Clock::get().now();
    player.signsIn();
    EXPECT_LT(vz::Clock::get().now() - before, 6);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), 20000);
}
