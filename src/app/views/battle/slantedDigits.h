#pragma once
#include "vz/Node.h"

/// A number as pictures of slanted digits, which overlap. Each style is a folder: "crit", "heal". Like a single
/// picture, it is placed by its middle.
vz::Ptr<vz::Node> slantedDigits(const std::string& style, int64_t number);
