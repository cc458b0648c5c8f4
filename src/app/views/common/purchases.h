#pragma once
#include <cstdint>
#include <string>

enum RechargeTab { RECHARGE_VIP = 1, RECHARGE_PRODUCTS = 2 };

/// Opens the recharge screen. Asks first when the player would leave a team's room by that.
void gotoRecharge(int tab);

/// Asks the player whether to open the recharge screen. `question` says what is missing.
void offerRecharge(const std::string& question);

/// Whether the player has that many diamonds; if not, offers the recharge screen. False, too, for a tap in haste.
bool diamondEnoughJudge(int64_t cost);

/// Opens the screen where the player can get more of an item.
void openSourceOf(int64_t item);
