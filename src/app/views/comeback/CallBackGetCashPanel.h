#pragma once
#include "vz/Node.h"

namespace comeback {

/// The page with the refund for the old role's payments.
vz::Ptr<vz::Node> makeCashPanel();

}
