#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/activity.h"
#include "app/models/home/Door.h"
#include "app/models/store/MonthCardModel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/purchases.h"
#include "vz/Json.h"
#include "vz/RichText.h"

namespace activity {

namespace {

enum Text {
    TEXT_TITLE = 8078,
    TEXT_SUBTITLE = 8079,
    TEXT_RUNNING = 8080,
    TEXT_ENDS_SOON = 8081,
    TEXT_BUY = 8082,
    TEXT_CLAIM = 8083,
    TEXT_DAYS_LEFT = 8084,
    TEXT_CONDITION = 8085,
    TEXT_CLAIMED = 8086,
    TEXT_DAILY = 8087,
    TEXT_RULES_TITLE = 48994,
    TEXT_RULES = 9504104,
};

}

/// A card that one payment starts brings diamonds every day.
class ActivityMonthCard : public vz::Node
{
public:
    ActivityMonthCard() : Node(HUB_PAGE) {}
    void build() override;

private:
    static constexpr vz::Size CARD{254, 372};
    struct Card
    {
        vz::Label* days;
        vz::Button* button;
        vz::Label* claimed;
        vz::Node* reminder;
        vz::Node* ribbon;
    };

    void createCardItem(int place, const MonthCardModel::Card& card);
    void updateStatus();
    void rewardBtnClick(int card);

    MonthCardModel model_;
    std::vector<Card> cards_;
};

static const vz::Shows<ActivityMonthCard> shows{ACTIVITY_MONTH_CARD};
const Door door{FUNCTION_MONTH_CARD, ACTIVITY_VIEW, {.type = 1, .funId = FUNCTION_MONTH_CARD}};

void ActivityMonthCard::build()
{
    kit::label(*this, {.at = {size.w / 2, size.h - 28}}, text(TEXT_TITLE), style::TITLE.sized(34));
    kit::label(*this, {.at = {size.w / 2, size.h - 68}}, text(TEXT_SUBTITLE), style::LABEL.sized(20));
    rulesButton(*this, {.at = {size.w - 40, size.h - 40}}, TEXT_RULES_TITLE, TEXT_RULES);
    for (auto& card : model_.getMonthCardInfo())
        createCardItem(static_cast<int>(cards_.size()), card);
    listen(app.events, QUERY_MONTHCARDINFO_SUCESS, &ActivityMonthCard::updateStatus);
    listen(app.events, GET_REWARD_RES, [this](const Prizes& prizes) {
        if (!prizes.empty())
            app.events.dispatch(REWARDS_GAINED, {{.entry = prizes[0].refer(), .amount = prizes[0].amount()}});
        updateStatus();
    });
    listen(app.events, ITEM_INFO_CHANGED, [this] { model_.reqMonthCardInfo(); });
}

void ActivityMonthCard::createCardItem(int place, const MonthCardModel::Card& card)
{
    auto count = static_cast<float>(model_.getMonthCardInfo().size());
    float x = size.w / 2 + (static_cast<float>(place) - (count - 1) / 2) * CARD.w * 1.5f;
    auto frame = add<vz::Node>({.at = {place ? size.w + CARD.w : -CARD.w, 210}, .anchor = {.5f, .5f}}, CARD);
    frame->run(vz::moveTo({x, 210}, .3f, vz::Ease::BounceOut));
    auto picture = [&](const char* name, vz::Vec2 at, vz::Size shown) {
        auto made = frame->add<vz::Sprite>({.at = at}, fmt::format("image/monthCard/{}_{}", name, place + 1));
        if (shown.w > 0)
            made->size = shown;
        return made;
    };
    float middle = CARD.w / 2;
    picture("card", frame->center(), {CARD.w - 16, CARD.h - 16});
    frame->add<vz::NinePatch>({.at = frame->center()}, fmt::format("ui/card_hero_{}", 4 + place), CARD);
    picture("card_icon", {middle, 256}, {96, 96});
    picture("card_word", {middle, 322}, {})->scale = {.8f, .8f};
    kit::label(*frame, {.at = {middle, 178}}, text(TEXT_CONDITION, {card.price, card.diamondReward}),
               style::LABEL.sized(16).wrapped(204));
    auto daily = frame->add<vz::RichText>({.at = {middle, 132}, .anchor = {.5f, .5f}});
    daily->addKind("SCALE_IMAGE", [](const vz::Json& element) -> vz::Ptr<vz::Node> {
        auto icon = vz::make<vz::Sprite>(vz::textIn(element, "FilePath"));
        icon->size = icon->size * static_cast<float>(vz::numberIn(element, "scaleValue", 1));
        icon->rotation = 30;
        return icon;
    });
    daily->setText(text(TEXT_DAILY, {"ui/res_diamond", card.diamondReward}));
    auto look = style::LABEL.sized(19).colored(vz::Color(0xffe27a));
    auto& made = cards_.emplace_back();
    made.days = kit::label(*frame, {.at = {middle, 100}}, "", look);
    made.button = kit::button(*frame, {.at = {middle, 50}}, text(TEXT_BUY), kit::ButtonKind::Yellow,
                              [this, place] { rewardBtnClick(place); });
    made.claimed = kit::label(*frame, {.at = {middle, 50}}, text(TEXT_CLAIMED), look);
    made.ribbon = kit::tag(*frame, {.at = {-6, CARD.h - 40}, .anchor = {0, .5f}, .z = 3}, text(TEXT_RUNNING));
    made.reminder = kit::tag(*frame, {.at = {middle, 6}, .anchor = {.5f, 1}, .z = 3}, text(TEXT_ENDS_SOON), "gold");
    updateStatus();
}

void ActivityMonthCard::updateStatus()
{
    for (size_t i = 0; i < cards_.size(); i++) {
        auto& state = model_.getMonthCardInfo()[i];
        auto& card = cards_[i];
        bool runs = state.isRunning();
        card.days->setText(runs ? text(TEXT_DAYS_LEFT, {state.leftTime}) : "");
        card.button->setTitle(text(runs ? TEXT_CLAIM : TEXT_BUY));
        card.claimed->visible = runs && state.dayStatus;
        card.button->visible = !card.claimed->visible;
        card.reminder->visible = runs && state.leftTime <= state.rePayDay;
        card.ribbon->visible = runs;
    }
}

void ActivityMonthCard::rewardBtnClick(int card)
{
    if (model_.getMonthCardInfo()[static_cast<size_t>(card)].isRunning())
        model_.reqMonthReward(card);
    else
        gotoRecharge(RECHARGE_PRODUCTS);
}

}
