#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/activity.h"
#include "app/models/home/Door.h"
#include "app/models/store/MonthCardModel.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/buttonColor.h"
#include "app/views/common/purchases.h"
#include "vz/Figure.h"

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
    TEXT_EVERY_DAY = 990616,
    TEXT_RULES_TITLE = 48994,
    TEXT_RULES = 9504104,
};

}

/// The monthly cards: a payment activates one, and it gives diamonds every day.
class ActivityMonthCard : public vz::Node
{
public:
    ActivityMonthCard() : Node(HUB_PAGE) {}
    void build() override;

private:
    static constexpr vz::Size CARD{256, 490};
    struct Card
    {
        vz::Label* days;
        vz::Button* button;
        vz::Label* claimed;
        vz::Node* reminder;
        vz::Node* ribbon;
        vz::Node* dot;
        vz::Node* glow;
    };

    void showMoon();
    vz::Node* makeCard(int place, Card& parts);
    void createCardItem(int place, const MonthCardModel::Card& card);
    size_t bestCard();
    void updateStatus();
    void onClaimed(const Prizes& prizes);
    void rewardBtnClick(int card);

    MonthCardModel model_;
    std::vector<Card> cards_;
};

static const vz::RegisterScreen<ActivityMonthCard> registration{ACTIVITY_MONTH_CARD};
const Door door{FUNCTION_MONTH_CARD, ACTIVITY_VIEW, {.type = WELFARE_HUB, .funId = FUNCTION_MONTH_CARD}};

void ActivityMonthCard::build()
{
    showMoon();
    kit::label(*this, {.at = {14, size.h - 38}, .anchor = {0, .5f}}, text(TEXT_TITLE),
               style::TITLE.sized(34).colored(vz::Color(0xffe98a)));
    kit::label(*this, {.at = {16, size.h - 74}, .anchor = {0, .5f}}, text(TEXT_SUBTITLE), style::LABEL.sized(19));
    rulesButton(*this, {.at = {206, size.h - 38}}, TEXT_RULES_TITLE, TEXT_RULES);
    int place = 0;
    for (auto& card : model_.getMonthCardInfo())
        createCardItem(place++, card);
    listen(app.events, QUERY_MONTHCARDINFO_SUCESS, &ActivityMonthCard::updateStatus);
    listen(app.events, GET_REWARD_RES, &ActivityMonthCard::onClaimed);
    listen(app.events, ITEM_INFO_CHANGED, [this] { model_.reqMonthCardInfo(); }); // a payment may have activated a card
}

/// Shows the diamonds that the player has got: a card has no other prizes.
void ActivityMonthCard::onClaimed(const Prizes& prizes)
{
    if (!prizes.empty())
        app.events.dispatch(PRIZES_GAINED, {{.entry = prizes[0].refer(), .amount = prizes[0].amount()}});
    updateStatus();
}

/// Lets a diamond jump out of the mortar when the hare strikes, and fall beside it.
static void throwDiamond(vz::Node& sky)
{
    constexpr vz::Vec2 MORTAR{279, 140}; // its opening
    constexpr float UNTIL_STROKE = .55f; // seconds from the beginning of the hare's movement
    auto gem = sky.add<vz::Sprite>({.at = MORTAR}, "ui/res_diamond");
    gem->size = {30, 30};
    gem->opacity = 0;
    gem->run(seq(vz::wait(UNTIL_STROKE), vz::fadeIn(0), vz::moveBy({24, 70}, .25f, vz::Ease::SineOut),
                 vz::moveBy({16, -110}, .35f, vz::Ease::SineIn), vz::fadeOut(.3f), vz::removeSelf()));
}

void ActivityMonthCard::showMoon()
{
    constexpr double REST = 3;
    auto sky = showScene(*this);
    sky->add<vz::Sprite>({.at = {409, 240}, .scale = .82f}, "ui/bg_moon");
    sky->add<vz::Sprite>({.at = {279, 107}, .z = 1, .scale = .75f}, "ui/gift_mortar");
    auto hare = sky->add<vz::Figure>({.at = {144, 57}, .z = 2, .scale = 1.7f}, "3151");
    hare->play("hold");
    every(REST, [sky, hare] {
        hare->play("skill0", vz::ONCE, [hare] { hare->play("hold"); });
        throwDiamond(*sky);
    });
}

/// Adds a card with its pictures, which comes in from the right. Its glow is noted in `parts`.
vz::Node* ActivityMonthCard::makeCard(int place, Card& parts)
{
    constexpr float STEP = 272, FIRST = 474;
    constexpr int HEAPS[] = {3, 6};  // pictures of diamonds
    constexpr int FIRST_QUALITY = 4; // the cards look like those of rare heroes
    float x = FIRST + STEP * static_cast<float>(place), y = CARD.h / 2 + 10;
    auto frame = add<vz::Node>({.at = {size.w + CARD.w, y}, .anchor = {.5f, .5f}}, CARD);
    frame->run(vz::moveTo({x, y}, .3f, vz::Ease::BounceOut));
    float middle = CARD.w / 2;
    int quality = FIRST_QUALITY + place;
    parts.glow = kit::glow(*frame, CARD);
    frame->add<vz::Sprite>({.at = frame->center()}, fmt::format("ui/card_ground_{}", quality))->size = {CARD.w - 8,
                                                                                                        CARD.h - 8};
    frame->add<vz::NinePatch>({.at = {middle, 10}, .anchor = {.5f, 0}}, "ui/card_veil", vz::Size{CARD.w - 20, 270});
    frame->add<vz::NinePatch>({.at = frame->center()}, fmt::format("ui/card_hero_{}", quality), CARD);
    frame->add<vz::Sprite>({.at = {middle, CARD.h - 44}}, fmt::format("image/monthCard/card_word_{}", place + 1));
    frame->add<vz::Sprite>({.at = {middle, 354}}, fmt::format("ui/recharge_heap_{}", HEAPS[place % 2]))->size = {180,
                                                                                                                 150};
    return frame;
}

/// Adds a card with all its words and its button. `updateStatus` shows those that fit the card's state.
void ActivityMonthCard::createCardItem(int place, const MonthCardModel::Card& card)
{
    auto& made = cards_.emplace_back();
    auto frame = makeCard(place, made);
    float middle = CARD.w / 2;
    kit::label(*frame, {.at = {middle, 240}}, text(TEXT_EVERY_DAY), style::LABEL.sized(20));
    kit::price(*frame, {.at = {middle, 194}, .anchor = {.5f, .5f}}, "ui/res_diamond",
               std::to_string(card.diamondReward), style::LABEL.sized(44).colored(vz::Color(0xffe98a)));
    kit::label(*frame, {.at = {middle, 136}}, text(TEXT_CONDITION, {card.price, card.diamondReward}),
               style::LABEL.sized(17).wrapped(190));
    made.days = kit::label(*frame, {.at = {middle, 96}}, "", style::LABEL.sized(18));
    made.button = kit::button(*frame, {.at = {middle, 48}}, text(TEXT_BUY), kit::ButtonKind::Yellow,
                              [this, place] { rewardBtnClick(place); });
    made.dot = kit::dot(*made.button);
    made.claimed = kit::label(*frame, {.at = {middle + 18, 48}}, text(TEXT_CLAIMED),
                              style::LABEL.sized(19).colored(vz::Color(0xffe27a)));
    made.claimed->add<vz::Sprite>({.at = {-22, made.claimed->size.h / 2}}, "ui/row_check_done")->size = {34, 34};
    made.ribbon = kit::tag(*frame, {.at = {-8, CARD.h - 30}, .anchor = {0, .5f}, .z = 3}, text(TEXT_RUNNING), "green");
    made.reminder =
        kit::tag(*frame, {.at = {middle, CARD.h - 84}, .anchor = {.5f, .5f}, .z = 3}, text(TEXT_ENDS_SOON), "gold");
    updateStatus();
}

/// The first card that can be claimed today, or else the most expensive inactive one: the last.
size_t ActivityMonthCard::bestCard()
{
    auto& all = model_.getMonthCardInfo();
    size_t best = cards_.size(); // none
    for (size_t i = 0; i < cards_.size(); i++) {
        if (!all[i].isRunning())
            best = i;
        else if (!all[i].dayStatus)
            return i;
    }
    return best;
}

/// Shows what can be done with each card: buy it, claim today's diamonds, or wait for tomorrow's. The best card glows.
void ActivityMonthCard::updateStatus()
{
    auto& all = model_.getMonthCardInfo();
    size_t best = bestCard();
    for (size_t i = 0; i < cards_.size(); i++) {
        auto& state = all[i];
        auto& card = cards_[i];
        bool runs = state.isRunning(), isBest = i == best;
        bool endsSoon = runs && state.leftTime <= state.rePayDay; // both in days
        bool isClaimed = runs && state.dayStatus;                 // for today
        card.days->setText(runs ? text(TEXT_DAYS_LEFT, {state.leftTime}) : "");
        card.days->setColor(endsSoon ? style::NOT_ENOUGH_DARK : colors::GREEN4);
        card.button->setTitle(text(runs ? TEXT_CLAIM : TEXT_BUY));
        setYellow(*card.button, isBest);
        card.claimed->visible = isClaimed;
        card.button->visible = !isClaimed;
        card.dot->visible = runs; // on the button, so it vanishes with it after claiming
        card.reminder->visible = endsSoon;
        card.ribbon->visible = runs;
        card.glow->visible = isBest;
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
