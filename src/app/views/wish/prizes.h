#pragma once
#include "app/models/wish/WishModel.h"
#include "vz/Node.h"

namespace wish {

/// A possible prize of a wish, with its amount and probability.
vz::Ptr<vz::Node> prizeCell(const WishModel::WishPrize& prize, float width);

}
