#include "app/views/guild/DonationPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/guild/GuildModel.h"
#include "app/views/common/Item.h"
#include "app/views/common/ScoreBarNode.h"
#include "app/views/common/purchases.h"
#include "vz/Text.h"

namespace guild {

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_PROGRESS = 91200114,
    TEXT_DONATE = 91200115,
    TEXT_DONATED = 91200116,
    TEXT_SALARY_TAKEN = 91200136,
};

constexpr float TOP_LINE = 336; // the height of the prize boxes and of the salary

bool isClaimed(int box)
{
    auto guild = app.GuildModel->getGuildInfo();
    return guild && std::ranges::any_of(guild->info.progress_award_stats(),
                                        [box](auto& stat) { return stat.idx() == box && stat.is_got(); });
}

bool isFull(int box)
{
    auto guild = app.GuildModel->getGuildInfo();
    auto boxes = app.GuildModel->getDonateProInfo();
    return guild && box <= static_cast<int>(boxes.size()) &&
           guild->info.donate_progress() >= boxes[static_cast<size_t>(box) - 1].points;
}

}

void DonationPanel::build()
{
    content_ = add<Node>({.anchor = {0, 0}}, size);
    refresh();
    listen(app.events, GUILD_INFO_CHANGE, &DonationPanel::refresh);
    listen(app.events, GUILD_SALARY_GET_STATE_CHANGE, &DonationPanel::refresh);
}

void DonationPanel::refresh()
{
    if (!app.GuildModel->getGuildInfo())
        return;
    content_->removeChildren();
    showBoxes();
    showSalary();
    showClasses();
}

void DonationPanel::showBoxes()
{
    auto& info = app.GuildModel->getGuildInfo()->info;
    std::vector<ScoreBarNode::Box> boxes;
    for (auto& box : app.GuildModel->getDonateProInfo()) {
        int number = static_cast<int>(boxes.size()) + 1;
        int picture = number + 1; // without the plainest box
        boxes.push_back({.points = box.points, .isClaimed = isClaimed(number), .picture = picture});
    }
    auto bar = content_->add<ScoreBarNode>({.at = {24, TOP_LINE - 28}, .anchor = {0, 0}}, 600.f);
    // The same panel shows the prizes and has the button for claiming them.
    bar->onClaim = bar->onPreview = [](int box) { app.GuildModel->openDonateBoxPanel(box); };
    constexpr const char* NO_WORDS = "";
    bar->show(info.donate_progress(), boxes, NO_WORDS);
    kit::label(*content_, {.at = {24, TOP_LINE + 20}, .anchor = {0, .5f}},
               fmt::format("{} {}", text(TEXT_PROGRESS), info.donate_progress()), style::LABEL.sized(16))
        ->shrinkTo(118, 10); // ends before the first box
}

void DonationPanel::showSalary()
{
    bool isTaken = app.GuildModel->getGuildInfo()->info.is_salary();
    auto salary = kit::button(
        *content_, {.at = {size.w - 92, TOP_LINE}}, text(isTaken ? TEXT_SALARY_TAKEN : WORD_GUILD_SALARY),
        kit::ButtonKind::SmallYellow, [] { app.GuildModel->GuildGetDailyAwardReq(); }, 156);
    salary->setEnabled(!isTaken);
}

/// A card for each class of donation. A member donates once a day, and chooses one of them.
void DonationPanel::showClasses()
{
    constexpr Size CARD{280, 268};
    constexpr int64_t CLASSES = 3, HIGHLIGHTED = 2;
    auto& info = app.GuildModel->getGuildInfo()->info;
    for (int64_t kind = 1; kind <= CLASSES; kind++) {
        auto row = GuildModel::getDonateInfoByClass(kind);
        if (!row)
            continue;
        auto card = kit::card(*content_, {.at = {CARD.w / 2 + 302 * static_cast<float>(kind - 1), CARD.h / 2}}, CARD);
        float middle = CARD.w / 2;
        card->add<Item>({.at = {middle, CARD.h - 66}, .anchor = {.5f, .5f}},
                        Item::Data{ITEM_GUILD_TOKEN, row->guild_coin()}, 84.f);
        kit::label(*card, {.at = {middle, 134}}, fmt::format("{} +{}", text(WORD_GUILD_EXPERIENCE), row->guild_exp()),
                   style::PAPER.aligned(vz::Align::Center).colored(style::GAIN));
        kit::label(*card, {.at = {middle, 108}}, fmt::format("{} +{}", text(WORD_GUILD_MONEY), row->guild_money()),
                   style::PAPER.aligned(vz::Align::Center).colored(style::GAIN));
        kit::Cost cost{row->cost_item(), row->cost_value()}; // the price is red while the player has less
        kit::price(*card, {.at = {middle, 78}}, displayInfo(cost.item).picture, vz::formatThousands(cost.amount),
                   style::PAPER.sized(20), cost);
        bool isDone = info.donate_class() == kind;
        auto button = kit::button(
            *card, {.at = {middle, 38}}, text(isDone ? TEXT_DONATED : TEXT_DONATE),
            kind == HIGHLIGHTED ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small,
            [row] {
                // With too few diamonds, the player is offered more. Of other items the server says that there are too
                // few.
                bool costsDiamonds = row->cost_item() == ITEM_DIAMOND_ENTRY;
                if (!costsDiamonds || diamondEnoughJudge(row->cost_value()))
                    app.GuildModel->requestDonate(row->class_());
            },
            150);
        button->setEnabled(info.donate_class() == 0); // the player hasn't donated today
    }
}

DonateBoxAwardPanel::DonateBoxAwardPanel(int box) : LayerDialog(text(WORD_GUILD_BOX), {480, 300}), box_(box) {}

void DonateBoxAwardPanel::build()
{
    constexpr float SIDE = 84, STEP = 96;
    LayerDialog::build();
    auto boxes = app.GuildModel->getDonateProInfo();
    if (box_ < 1 || box_ > static_cast<int>(boxes.size()))
        return;
    auto prizes = app.role().getItemsByDropId(boxes[static_cast<size_t>(box_) - 1].drop);
    float x = bg->size.w / 2 - STEP * (static_cast<float>(prizes.size()) - 1) / 2;
    for (auto& prize : prizes) {
        bg->add({.at = {x, 168}, .anchor = {.5f, .5f}}, itemOf(prize, SIDE));
        x += STEP;
    }
    auto claim = kit::button(*bg, {.at = {bg->size.w / 2, 70}}, text(isClaimed(box_) ? WORD_COLLECTED : WORD_COLLECT),
                             kit::ButtonKind::Yellow, [this] {
                                 app.GuildModel->requestGetDonateBoxReward(box_);
                                 close();
                             });
    claim->setEnabled(isFull(box_) && !isClaimed(box_));
}

void DonateBoxAwardPanel::left()
{
    LayerDialog::left();
    app.events.dispatch(CLOSE_GUILD_DONATE_BOX_PANEL); // now the hall can show another box
}

}
