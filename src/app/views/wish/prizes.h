#pragma once
#include "app/models/recruit/WishModel.h"
#include "vz/Node.h"

namespace wish {

/// Something that a wish may bring, with how much of it and how often.
vz::Ptr<vz::Node> prizeCell(const WishModel::WishPrize& prize, float width);

}
