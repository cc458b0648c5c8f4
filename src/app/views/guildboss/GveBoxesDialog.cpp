#include "app/views/guildboss/GveBoxesDialog.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/rules/guildboss.h"
#include "app/views/common/Item.h"
#include "app/views/common/RewardsPanel.h"
#include "message/login.pb.h"
#include "table/guild_instance.pb.h"
#include "vz/ranges.h"

namespace guildboss {

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_NOT_NOW = 4270,
    TEXT_NOT_YOURS = 4271,
    TEXT_CHOOSE = 91200306,
    TEXT_FOUND = 91200307,
    TEXT_OF_OTHERS = 91200308,
};

constexpr Size SMALL_BOX{132, 118}; // the members choose among small boxes, which are numbered from 1

}

GveBoxesDialog::GveBoxesDialog(GveModel& model, GveModel::Box box)
    : LayerDialog(text(box.number == LAST_HIT_BOX ? WORD_BOSS_LAST_BLOW : WORD_GUILD_BOX), {976, 540}), model_(model),
      box_(std::move(box))
{}

void GveBoxesDialog::build()
{
    constexpr Size GRID{920, 400};
    LayerDialog::build();
    words_ = kit::label(*bg, {.at = {bg->size.w / 2, 470}}, "", style::LABEL.sized(20));
    boxGrid_ = bg->add<vz::GridView<int64_t>>({.at = {bg->size.w / 2, 36}, .anchor = {.5f, 0}},
                                              vz::GridOptions{.view = GRID,
                                                              .cell = SMALL_BOX,
                                                              .columns = 6,
                                                              .gap = {25, 14},
                                                              .margin = {.top = 6, .bottom = 10},
                                                              .atOnce = 24},
                                              [this](const int64_t& smallBox, int) { return cellOf(smallBox); });
    show(box_);
    listen(model_.events, GveModel::PROGRESS_BOX_RES, [this](const GveModel::Box& box) {
        bool isAnother = box.stage != box_.stage || box.number != box_.number; // the player has tapped two boxes
        if (isAnother)
            return;
        bool hadNone = !ownRecord(); // if there is one now, the player has just opened a box
        show(box);
        if (auto found = ownRecord(); found && hadNone) {
            msg::ClientPrizeEntry prize;
            prize.set_category(TYPE_ITEM);
            prize.set_refer(found->item());
            prize.set_amount(found->amount());
            RewardsPanel::show({prize});
        }
    });
}

const msg::GveKillBoxRecord* GveBoxesDialog::ownRecord() const
{
    auto mine = std::ranges::find(box_.records, app.role().getRoleId(), &msg::GveKillBoxRecord::player_id);
    return mine == box_.records.end() ? nullptr : &*mine;
}

void GveBoxesDialog::show(const GveModel::Box& box)
{
    box_ = box;
    words_->setText(text(ownRecord() ? TEXT_FOUND : box_.can_get ? TEXT_CHOOSE : TEXT_OF_OTHERS));
    auto row = app.configUtils->getGveInfo(box_.stage);
    // The pool has a prize for each small box, and so tells how many there are.
    auto count = row ? std::ssize(app.configUtils->getGvePoolInfo(boxPrizePool(*row, box_.number))) : 0;
    std::vector<int64_t> boxes;
    for (int64_t smallBox = 1; smallBox <= count; smallBox++)
        boxes.push_back(smallBox);
    boxGrid_->refill(boxes);
}

vz::Ptr<vz::Node> GveBoxesDialog::cellOf(int64_t smallBox)
{
    auto cell = vz::make<vz::Button>(vz::Button::Options{.picture = "", .size = SMALL_BOX});
    cell->onClick = [this, smallBox] { choose(smallBox); };
    auto& face = *cell->face();
    auto open = std::ranges::find(box_.records, smallBox, &msg::GveKillBoxRecord::index);
    bool isOpen = open != box_.records.end();
    bool isMine = isOpen && open->player_id() == app.role().getRoleId();
    kit::row(face, {.at = face.center()}, SMALL_BOX,
             isMine   ? kit::Row::Gold
             : isOpen ? kit::Row::Done
                      : kit::Row::Blue);
    if (!isOpen) {
        face.add<vz::Sprite>({.at = face.center()}, box_.can_get ? "ui/star_box_ready" : "ui/star_box_shut")->size = {
            76, 76};
        return cell;
    }
    face.add<Item>({.at = {SMALL_BOX.w / 2, 70}}, Item::Data{open->item(), open->amount()}, 68.f);
    kit::label(face, {.at = {SMALL_BOX.w / 2, 18}}, open->player_name(), style::PAPER.sized(16))
        ->shrinkTo(SMALL_BOX.w - 16, 10);
    return cell;
}

void GveBoxesDialog::choose(int64_t smallBox)
{
    // The boxes for the last blow can be opened on the day of that blow.
    auto state = model_.getStageStats(box_.stage);
    bool isBossAlive = state == GveModel::OPEN, isOfEarlierDay = state == GveModel::PAST;
    if (box_.number == LAST_HIT_BOX && (isBossAlive || isOfEarlierDay))
        return toast(TEXT_NOT_NOW);
    if (!box_.can_get || vz::contains(box_.records, smallBox, &msg::GveKillBoxRecord::index))
        return toast(TEXT_NOT_YOURS);
    // After the reply, the model loads the box again. Meanwhile the player can tap, but has made his choice.
    box_.can_get = false;
    model_.openBox(box_.stage, box_.number, smallBox);
}

}
