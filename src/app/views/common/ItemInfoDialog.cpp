#include "app/views/common/ItemInfoDialog.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleModel.h"
#include "table/items.pb.h"
#include "table/spirit.pb.h"
#include "vz/RichText.h"
#include "vz/Stage.h"

namespace {

enum Text : int64_t { TEXT_OWNED = 1257, TEXT_VALID_FROM = 2028, TEXT_VALID_UNTIL = 2029 };

constexpr float WIDTH = 320;
constexpr float ICON = 62;
constexpr int64_t HIDDEN_CLASS = 110; // such as a guild's badges, which no player owns

}

ItemInfoDialog::ItemInfoDialog(const Item::Data& item) : Node(vz::Stage::get().size), item_(item)
{
    touchable = true;
}

std::string ItemInfoDialog::ownedText() const
{
    auto item = app.configUtils->getItemInfoByEntry(item_.entry);
    bool isPoints = item_.entry == ITEM_EXP_FLAG || item_.entry == MINE_SCORE_ITEM_ENTRY;
    bool isHidden = item && item->class_() == HIDDEN_CLASS;
    if (isPoints || isHidden)
        return "";
    int64_t owned = item_.category == TYPE_ARTIFACT ? app.roleModel->getArtifactCount(item_.entry)
                                                    : app.roleModel->getItemNum(item_.entry);
    return text(TEXT_OWNED, {owned});
}

std::string ElementJewelDialog::ownedText() const
{
    auto jewel = app.configUtils->getSpiritJewelInfoByEntry(item_.entry);
    return jewel ? fmt::format("{}:{}", text(WORD_POWER), jewel->suggest_ability()) : "";
}

/// Places the lines one below the other, around this height.
static void stackLines(const std::vector<vz::Node*>& lines, float middle)
{
    float step = lines.size() > 2 ? 21 : 26, y = middle + step * static_cast<float>(lines.size() - 1) / 2;
    for (auto line : lines) {
        line->position.y = y;
        y -= step;
    }
}

/// From when and until when an item can be used, if that is limited. The numbers are shown as they stand in the table,
/// which therefore has to hold readable dates, such as 20261231.
static std::vector<std::string> validityOf(int64_t entry)
{
    std::vector<std::string> lines;
    auto item = app.configUtils->getItemInfoByEntry(entry);
    if (item && item->use_start_time())
        lines.push_back(text(TEXT_VALID_FROM) + std::to_string(item->use_start_time()));
    if (item && item->use_end_time())
        lines.push_back(text(TEXT_VALID_UNTIL) + std::to_string(item->use_end_time()));
    return lines;
}

void ItemInfoDialog::build()
{
    auto info = displayInfo(item_.entry, item_.category);
    auto words =
        vz::make<vz::Label>(info.description, style::LABEL.sized(18).wrapped(WIDTH - 60).aligned(vz::Align::Left));
    float height = words->size.h + ICON + 70;
    panel_ = kit::panel(*this, {.at = center()}, {WIDTH, height});
    panel_->add({.at = {30, 28}, .anchor = {0, 0}}, words);

    float middle = words->size.h + 40 + ICON / 2;
    auto icon = panel_->add<Item>({.at = {28 + ICON / 2, middle}},
                                  Item::Data{.entry = item_.entry, .category = item_.category}, ICON);
    icon->touchable = false; // a tap would open these details once more

    std::vector<vz::Node*> beside;
    vz::Place left{.at = {42 + ICON, middle}, .anchor = {0, .5f}};
    auto say = [&](const std::string& line, const vz::TextStyle& style) {
        auto label = kit::label(*panel_, left, line, style);
        label->shrinkTo(WIDTH - ICON - 70, 12);
        beside.push_back(label);
    };
    say(nameAndLevel(item_.entry, item_.category),
        style::LABEL.sized(20).colored(style::quality(static_cast<int>(info.quality))));
    for (auto& line : validityOf(item_.entry))
        say(line, style::LABEL.sized(16));
    if (auto owned = ownedText(); !owned.empty()) { // unlike the other texts, this one may have colours and pictures
        auto line = panel_->add<vz::RichText>(left, vz::RichText::UNWRAPPED, style::LABEL.sized(17));
        line->setText(owned);
        beside.push_back(line);
    }
    stackLines(beside, middle);
    listen(app.events, CLOSE_ITEM_INFO_DIALOG_EVENT, [this] { remove(); });
    onBackKey(*this, [] { app.events.dispatch(CLOSE_ITEM_INFO_DIALOG_EVENT); });
}

void ItemInfoDialog::open(std::optional<vz::Vec2> at)
{
    if (at) {
        constexpr float ABOVE_FINGER = 50;
        auto keepInside = [](float middle, float half, float screen) {
            return std::clamp(middle, half, std::max(half, screen - half));
        };
        auto half = panel_->size * .5f;
        panel_->position = {keepInside(at->x, half.w, size.w),
                            keepInside(at->y + half.h + ABOVE_FINGER, half.h, size.h)};
    }
    app.scene->getLayerPop()->attach(std::static_pointer_cast<ItemInfoDialog>(shared_from_this()));
}

/// A tap elsewhere closes it and still reaches what it hits.
bool ItemInfoDialog::touched(const vz::Touch& touch)
{
    if (panel_->covers(touch.at))
        return true;
    if (touch.phase == vz::Touch::Began)
        app.events.dispatch(CLOSE_ITEM_INFO_DIALOG_EVENT);
    return false;
}
