#pragma once
#include "app/models/spirit/SpiritModel.h"
#include "app/views/common/kit.h"
#include "vz/Figure.h"

// Widgets that the screens of spirits and jewels share.

namespace spirit {

enum Text : int64_t {
    TEXT_JEWELS = 48757,
    TEXT_BOOK = 48791,
    TEXT_CHOOSE = 48834,
    TEXT_NONE = 48836,
    TEXT_LEVEL = 996121,
    TEXT_GRADES,
    TEXT_GRADE,
    TEXT_LEVEL_UP,
    TEXT_GRADE_UP,
    TEXT_FOR_OTHERS,
    TEXT_HIGHEST,
    TEXT_PICK,
    TEXT_FEEDING,
    TEXT_FEED,
    TEXT_SLOTS,
    TEXT_PUT_ON,
    TEXT_JEWEL_FEEDING,
    TEXT_CHOSEN,
    TEXT_CHOOSE_ALL,
    TEXT_JEWEL_GRADE_UP,
    TEXT_REPLACE,
    TEXT_TAKE_OFF,
    TEXT_IN_SLOT,
    TEXT_NO_JEWEL,
    TEXT_NO_SPIRIT,
    TEXT_CLAIM,
    TEXT_SKILL,
    TEXT_SAME_KIND,
    TEXT_FULL_LEVEL,
    TEXT_HOLD = 996153,
};

/// A spirit's figure that floats above the place; `kind` is 1 to 7.
vz::Sprite* figure(vz::Node& on, vz::Place place, int64_t kind);
/// "大燎燎 +9"
std::string fullName(const table::ElementSprite& spirit);
vz::TextStyle nameStyle(int64_t quality, float size);

/// A spirit's card in the colour of its quality. Spirits that the player never had are silhouettes.
vz::Ptr<vz::Node> spiritCard(const table::ElementSprite& spirit, vz::Size size, const std::string& caption,
                             bool isMet = true);
/// A jewel in a golden setting, with a glow.
void jewelHolder(vz::Node& on, vz::Vec2 at, float width, int64_t jewel);

/// The attributes that something grants, a row for each; with `next` also the values after an upgrade. Returns the y
/// below the last row.
float attributeRows(vz::Node& on, vz::Vec2 at, float width, const AttributeBonuses& now,
                    const AttributeBonuses* next = nullptr, float pitch = 42);
/// A row for anything else with a name and a value.
void valueRow(vz::Node& on, vz::Vec2 at, float width, const std::string& name, const std::string& now,
              const std::string& next = {}, float height = 36);

/// The icons of a price, centred. A tap on one shows where to get more.
void showPrice(vz::Node& on, vz::Vec2 at, std::string_view price, float width = 82, float gap = 42);
bool canPay(std::string_view price);
/// Calls `act` if the player can pay; else shows where to get what is missing.
void pay(std::string_view price, const std::function<void()>& act);
/// A button for something that has a price. It is grey while the player can't pay; a tap then shows where to get what
/// is missing.
vz::Button* payButton(vz::Node& on, vz::Vec2 at, const std::string& title, std::string_view price,
                      std::function<void()> act, float width = 0);

}
