#pragma once
#include <cstdint>
#include <string>

enum RechargeTab { RECHARGE_VIP = 1, RECHARGE_PRODUCTS = 2 };

/// Leads to the recharge screen. Whoever is in a team's room is asked first, since he would leave it.
void gotoRecharge(int tab);

/// Asks whether he wants to go there, after telling him what he lacks.
void offerRecharge(const std::string& question);

/// Whether the player has that many diamonds. If not, he is asked whether he wants more.
bool diamondEnoughJudge(int64_t cost);

/// What the plus beside an amount does: the screen where more of it is to be had.
void getMore(int64_t item);
