#pragma once
#include "server/Player.h"

namespace server {

/// A payment has arrived: gifts for paying on many days, or certain amounts, may be had now.
void countPayment(Player& player, double money);

}
