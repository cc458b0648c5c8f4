#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/bag/BagModel.h"
#include "app/views/bag/SellOrUseConfirmDialog.h"
#include "app/views/bag/screens.h"
#include "app/views/common/Item.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/QuantityPicker.h"
#include "table/items.pb.h"

namespace bag {

/// For boxes from which the player picks one prize: asks which one, and how many boxes to open.
class BoxUseDialog : public LayerDialog
{
public:
    explicit BoxUseDialog(const BagItemRef& box)
        : LayerDialog(text(TEXT_CHOOSE), {560, 452}), box_(box.entry), most_(std::min(box.amount, MAX_AT_ONCE))
    {}
    void build() override;

private:
    static constexpr int64_t TEXT_CHOOSE = 2608;
    static constexpr vz::Size CARD{126, 186};

    void loadChoices();
    void showChoices();
    void showChoice(vz::Node& card, int index);
    void choose(int index);
    void showQuantity();
    void confirm();

    int64_t box_;
    int64_t most_;
    int chosen_ = -1;
    std::vector<std::optional<msg::ClientPrizeEntry>> choices_; // the first prize of each choice
    std::vector<vz::Sprite*> ticks_;
    QuantityPicker* picker_ = nullptr;
};

static const vz::RegisterScreen<BoxUseDialog> registration{BOX_USE_DIALOG};

void BoxUseDialog::build()
{
    LayerDialog::build();
    loadChoices();
    showChoices();
    showQuantity();
    kit::button(
        *bg, {.at = {bg->size.w / 2, 54}}, text(WORD_CONFIRM), kit::ButtonKind::Yellow, [this] { confirm(); }, 184);
}

/// Finds the prizes from which the player can pick. Choices without a prize keep their place in the list, because the
/// server knows a choice by its place.
void BoxUseDialog::loadChoices()
{
    auto box = app.configUtils->getItemInfoByEntry(box_);
    if (!box || box->arg().empty())
        return;
    for (auto& choice : app.configUtils->getDropSelectInfoByRefer(box->arg(0))) {
        auto prizes = app.role().getItemsByDropId(choice.drop_id());
        choices_.push_back(prizes.empty() ? std::nullopt : std::optional(prizes.front()));
    }
}

void BoxUseDialog::showChoices()
{
    constexpr float MAX_CARDS = 3.4f; // a part of the next card shows that there are more
    auto count = static_cast<float>(choices_.size());
    float width = CARD.w * std::min(count, MAX_CARDS);
    kit::card(*bg, {.at = {bg->size.w / 2, 304}}, {std::max(width, CARD.w * 3) + 24, CARD.h + 20});
    auto strip = bg->add<vz::ScrollView>({.at = {(bg->size.w - width) / 2, 304 - CARD.h / 2}, .anchor = {0, 0}},
                                         vz::Size{width, CARD.h}, vz::ScrollView::Way::Sideways);
    strip->setContentSize({CARD.w * count, CARD.h});
    for (int i = 0; i < static_cast<int>(choices_.size()); i++) {
        auto card =
            strip->content()->add<vz::Node>({.at = {CARD.w * static_cast<float>(i), 0}, .anchor = {0, 0}}, CARD);
        showChoice(*card, i);
    }
}

/// Shows a prize, and below it the place for the tick. A choice without a prize for players of this level only has that
/// place: the server decides what they get.
void BoxUseDialog::showChoice(vz::Node& card, int index)
{
    if (auto& prize = choices_[static_cast<size_t>(index)]) {
        auto info = displayInfo(*prize);
        card.add({.at = {CARD.w / 2, 132}}, itemOf(*prize, 92));
        kit::label(card, {.at = {CARD.w / 2, 68}}, info.name,
                   style::PAPER.colored(style::qualityInk(static_cast<int>(info.quality))))
            ->shrinkTo(113);
    }
    auto tickBox = card.add<vz::Button>({.at = {CARD.w / 2, 30}, .anchor = {.5f, .5f}},
                                        vz::Button::Options{.size = {CARD.w - 8, 56}, .coolDown = 0});
    tickBox->add<vz::Sprite>({.at = tickBox->center()}, "ui/row_check_box")->size = {36, 36};
    auto tick = tickBox->add<vz::Sprite>({.at = tickBox->center()}, "ui/row_check_done");
    tick->size = {36, 36};
    tick->visible = false;
    ticks_.push_back(tick);
    tickBox->onClick = [this, index] { choose(index); };
}

void BoxUseDialog::choose(int index)
{
    chosen_ = index;
    for (int i = 0; i < static_cast<int>(ticks_.size()); i++)
        ticks_[static_cast<size_t>(i)]->visible = i == index;
}

void BoxUseDialog::showQuantity()
{
    constexpr vz::Color RED = style::NOT_ENOUGH_DARK; // since these boxes will be used up
    auto caption = kit::label(*bg, {.at = {bg->size.w / 2 - 20, 176}, .anchor = {1, .5f}}, text(WORD_QUANTITY));
    auto shown = kit::label(*bg, {.at = caption->position + vz::Vec2{4, 0}, .anchor = {0, .5f}}, "1",
                            style::LABEL.sized(22).colored(RED));
    auto most = kit::label(*bg, {.at = {0, 176}, .anchor = {0, .5f}}, text(WORD_AT_MOST, {most_}));
    picker_ = bg->add<QuantityPicker>({.at = {bg->size.w / 2, 126}}, most_);
    picker_->onChange = [shown, most](int64_t quantity) {
        shown->setText(std::to_string(quantity));
        most->position.x = shown->position.x + shown->size.w + 4;
    };
    picker_->choose(1);
}

/// Closes this dialog. Then another one shows what the player will get, and asks whether to open the boxes.
void BoxUseDialog::confirm()
{
    if (chosen_ < 0)
        return toast(TEXT_CHOOSE);
    int64_t boxes = picker_->quantity();
    std::optional<SellOrUseConfirmDialog::ItemAmount> gain;
    if (auto& prize = choices_[static_cast<size_t>(chosen_)])
        gain = {{.entry = prize->refer(), .amount = prize->amount() * boxes, .category = prize->category()}};
    setClosedCall([gain, boxes, box = box_, choice = chosen_] {
        vz::make<SellOrUseConfirmDialog>(SellOrUseConfirmDialog::Options{
                                             .title = WORD_USE,
                                             .getData = gain,
                                             .okFun = [=] { BagModel::useItem(box, boxes, choice); },
                                         })
            ->open();
    });
    close();
}

}
