#pragma once
#include "app/models/spirit/SpiritModel.h"
#include "app/views/common/kit.h"

namespace spirit {

/// A spirit's figure that floats above the place; `kind` is 1 to 7.
vz::Sprite* figure(vz::Node& on, vz::Place place, int64_t kind);
/// "大燎燎 +9"
std::string fullName(const table::ElementSprite& spirit);
vz::TextStyle nameStyle(int64_t quality, float size);

/// A spirit's card in the colour of its quality. Spirits that the player never had are silhouettes.
vz::Ptr<vz::Node> spiritCard(const table::ElementSprite& spirit, vz::Size size, const std::string& caption,
                             bool isMet = true);

/// How the table describes a spirit; null for none.
const table::ElementSprite* rowOf(const SpiritModel::Sprite* spirit);

}
