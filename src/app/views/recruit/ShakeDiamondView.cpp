#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/recruit.h"
#include "app/manager/toast.h"
#include "app/models/ModelBase.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"
#include "app/models/recruit/AwakenBoxModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/vip.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/purchases.h"
#include "message/login.pb.h"
#include "table/rewards.pb.h"
#include "vz/Clock.h"
#include "vz/GridView.h"
#include "vz/Random.h"

namespace recruit {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_TITLE = 48776,
    TEXT_SHAKE_IT,
    TEXT_THEY_FALL,
    TEXT_SHAKE,
    TEXT_VIP = 48781,
    TEXT_NO_MORE,
    TEXT_NOT_YET,
    TEXT_COST = 48785,
    TEXT_MOST = 49027,
    TEXT_RULES_BODY = 3000006,
};

constexpr int DIGITS = 5;
constexpr double ROLLING = 2; // seconds

class ShakeDiamondModel : public ModelBase
{
public:
    ShakeDiamondModel()
    {
        onMessage(&ShakeDiamondModel::onShakeDiamondQueryRes);
        onMessage(&ShakeDiamondModel::onShakeDiamondNotify);
        onReply(&ShakeDiamondModel::onShakeDiamondRes);
        onRefusal(&ShakeDiamondModel::onShakeDiamondRefused);
        query();
    }
    std::function<void()> onData;
    std::function<void(const msg::ShakeDiamondRecord&)> onRecord;
    std::function<void(const msg::ShakeDiamondRes&)> onWon;
    std::function<void()> onRefused;

    void shake() { send(msg::ShakeDiamondReq()); }
    /// Costs and prizes of the next shake; null after the last one.
    const table::ShakeDiamondInfo* next() const
    {
        return app.configUtils->row<table::ShakeDiamondInfo>(data->times() + 1);
    }
    static int64_t getMaxBuyNum() { return std::max<int64_t>(1, app.role().getVipTimes(SHAKE_DIAMOND_VIP_ENTRY)); }

    std::optional<msg::ShakeDiamondQueryRes> data;

private:
    void query() { send(msg::ShakeDiamondQueryReq()); }
    void onShakeDiamondQueryRes(const msg::ShakeDiamondQueryRes& reply)
    {
        data = reply;
        onData();
    }
    void onShakeDiamondNotify(const msg::ShakeDiamondNotify& news) { onRecord(news.record()); }
    void onShakeDiamondRes(const msg::ShakeDiamondRes& reply) { onWon(reply); }
    void onShakeDiamondRefused() { onRefused(); }
};

}

/// The diamond tree: each shake costs more than the one before, and can bring more.
class ShakeDiamondView : public BaseView
{
public:
    void build() override;

private:
    void createTree();
    void createRecords();
    void onData();
    void onRecord(const msg::ShakeDiamondRecord& record);
    void dropDiamonds();
    void updateData();
    void updateTime();
    void rockCall();
    void showDiamonds();
    void showNoDrawsLeft();
    void shakeTree(const msg::ShakeDiamondRes& reply);
    void rollDigits(int64_t won, float part);

    ShakeDiamondModel model_;
    bool scrolling_ = false;                         // the digits run
    std::optional<msg::ShakeDiamondRecord> newInfo_; // the player's own record, held back until the digits have stopped
    vz::Sprite* tree_ = nullptr;
    ResWidget* diamonds_ = nullptr;
    vz::Label* digits_[DIGITS]{};
    vz::Node* lines_ = nullptr;
    vz::Label* time_ = nullptr;
    vz::GridView<msg::ShakeDiamondRecord>* records_ = nullptr;
};

static const vz::RegisterScreen<ShakeDiamondView> registration{SHAKE_DIAMOND_VIEW};
static const Door door{FUNCTION_SHAKE_DIAMOND, SHAKE_DIAMOND_VIEW};

void ShakeDiamondView::build()
{
    showBg("ui/bg_shake");
    auto header = attach(
        vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_TITLE), .resType = {ITEM_DIAMOND_ENTRY}}));
    header->backPreCall = [this] { return !scrolling_; }; // no way back while the digits run
    header->showEnterAction();
    diamonds_ = header->getResWidgetByIndex(0);
    rulesButton(*this, {.at = {41, 42}, .z = 2}, WORD_HELP, TEXT_RULES_BODY);
    createTree();
    createRecords();
    model_.onData = [this] { onData(); };
    model_.onRecord = [this](const msg::ShakeDiamondRecord& record) { onRecord(record); };
    model_.onWon = [this](const msg::ShakeDiamondRes& reply) { shakeTree(reply); };
    model_.onRefused = [this] { showDiamonds(); }; // rockCall has already taken the price off the shown number
    listen(app.events, PLAYER_INFO_CHANGED, &ShakeDiamondView::updateData);
    every(1, [this] { updateTime(); });
}

void ShakeDiamondView::createRecords()
{
    Size list{300, 420};
    auto panel = kit::panel(*this, {.at = {24, 100}, .anchor = {0, 0}}, list);
    kit::label(*panel, {.at = {list.w / 2, list.h - 38}}, text(WORD_DRAW_RECORDS), style::TITLE.sized(21));
    time_ = kit::label(*this, {.at = {30, 548}, .anchor = {0, .5f}}, text(WORD_ENDS_IN), style::LABEL.sized(18));
    records_ = panel->add<vz::GridView<msg::ShakeDiamondRecord>>(
        {.at = {26, 38}, .anchor = {0, 0}},
        vz::GridOptions{.view = {list.w - 52, list.h - 98}, .cell = {list.w - 52, 38}},
        [](const msg::ShakeDiamondRecord& record, int) {
            auto cell = vz::make<Node>(Size{248, 38});
            kit::label(*cell, {.at = {0, 19}, .anchor = {0, .5f}}, record.name(),
                       style::LABEL.sized(17).colored(colors::BLUE4))
                ->shrinkTo(140, 11);
            kit::price(*cell, {.at = {248, 19}, .anchor = {1, .5f}}, displayInfo(ITEM_DIAMOND_ENTRY).picture,
                       vz::formatThousands(record.diamond()), style::LABEL.sized(17));
            return cell;
        });
}

void ShakeDiamondView::onData()
{
    auto records = model_.data->records();
    std::ranges::reverse(records); // the newest first
    records_->fill(records);
    newInfo_.reset(); // the new list contains it
    updateData();
    updateTime();
    if (!scrolling_)
        showDiamonds();
}

/// Somebody has won. The player's own record waits until the digits have stopped.
void ShakeDiamondView::onRecord(const msg::ShakeDiamondRecord& record)
{
    if (record.name() == app.role().getNickName())
        newInfo_ = record;
    else
        records_->insert(record, 0);
}

void ShakeDiamondView::createTree()
{
    float middle = size.w / 2 + 170;
    tree_ = add<vz::Sprite>({.at = {middle, 112}, .anchor = {.5f, 0}}, "ui/shake_tree");
    auto words = text(TEXT_SHAKE_IT) + text(TEXT_THEY_FALL);
    add<vz::NinePatch>({.at = {middle, 276}, .z = 2}, "ui/name", Size{420, 40});
    kit::label(*this, {.at = {middle, 276}, .z = 2}, words, style::TITLE.sized(23).colored(vz::Color(0xffe98a)));
    constexpr float STEP = 74;
    for (int i = 0; i < DIGITS; i++) {
        Vec2 at{middle + STEP * (static_cast<float>(i) - (DIGITS - 1) / 2.f), 214};
        auto window = kit::field(*this, {.at = at, .z = 2}, {68, 80});
        digits_[i] = kit::label(*window, {.at = window->center()}, "0", style::TITLE.sized(50));
    }
    constexpr Size LINES{460, 66};
    kit::field(*this, {.at = {middle, 134}, .z = 2}, LINES, .8f);
    lines_ = add<Node>({.at = {middle, 134}, .anchor = {.5f, .5f}, .z = 2}, LINES);
    kit::button(
        *this, {.at = {middle, 54}, .z = 2}, text(TEXT_SHAKE), kit::ButtonKind::Yellow, [this] { rockCall(); }, 240);
}

void ShakeDiamondView::dropDiamonds()
{
    constexpr int COUNT = 14;
    constexpr float CROWN = 190, FALL = 240, SECONDS = .5f;
    auto& random = vz::Random::get();
    for (int i = 0; i < COUNT; i++) {
        Vec2 from{tree_->position.x + (static_cast<float>(random.real()) * 2 - 1) * CROWN, 350};
        auto diamond = add<vz::Sprite>({.at = from, .z = 1}, displayInfo(ITEM_DIAMOND_ENTRY).picture);
        diamond->size = {38, 38};
        diamond->opacity = 0;
        diamond->run(seq(vz::wait(static_cast<float>(ROLLING) * .8f * static_cast<float>(i) / COUNT), vz::fadeIn(.05f),
                         vz::moveBy({0, -FALL}, SECONDS, vz::Ease::SineIn), vz::fadeOut(.15f), vz::removeSelf()));
    }
}

void ShakeDiamondView::updateData()
{
    if (!model_.data)
        return;
    lines_->removeChildren();
    auto next = model_.next();
    auto line = [&](float x, int64_t words, int64_t amount) {
        auto label = kit::label(*lines_, {.at = {x, 46}, .anchor = {0, .5f}}, text(words), style::LABEL.sized(18));
        kit::price(*lines_, {.at = {x + label->size.w + 4, 46}, .anchor = {0, .5f}},
                   displayInfo(ITEM_DIAMOND_ENTRY).picture, next ? vz::formatThousands(amount) : "----",
                   style::LABEL.sized(20));
    };
    line(30, TEXT_COST, next ? next->diamond() : 0);
    line(240, TEXT_MOST, next ? next->drop_limit() : 0);
    int64_t limit = ShakeDiamondModel::getMaxBuyNum();
    kit::label(*lines_, {.at = {lines_->size.w / 2, 19}},
               fmt::format("{}{}/{}", text(WORD_DRAWS_LEFT), std::max<int64_t>(0, limit - model_.data->times()), limit),
               style::LABEL.sized(18).colored(vz::Color(0xffc000)));
}

void ShakeDiamondView::updateTime()
{
    if (!model_.data)
        return;
    int64_t now = vz::Clock::get().serverTime(), end = model_.data->switch_().end_time();
    bool isOpen = model_.data->switch_().start_time() <= now && now <= end;
    std::string left = "_ _ _ _ _ _";
    if (isOpen)
        left = app.timeUtils.getTimeStr4_2_diff(end - now); // such as "3天 04:05:06"
    time_->setText(text(WORD_ENDS_IN) + left);
}

/// Shakes the tree, if the event is open and the player can pay for it.
void ShakeDiamondView::rockCall()
{
    if (!model_.data || scrolling_)
        return;
    int64_t now = vz::Clock::get().serverTime();
    if (now < model_.data->switch_().start_time())
        return toast(TEXT_NOT_YET);
    if (now > model_.data->switch_().end_time())
        return toast(WORD_EVENT_OVER);
    if (model_.data->times() >= ShakeDiamondModel::getMaxBuyNum())
        return showNoDrawsLeft();
    auto next = model_.next();
    if (!next)
        return toast(TEXT_NO_MORE);
    if (!diamondEnoughJudge(next->diamond()))
        return;
    // The header at first shows the diamonds less the price. It stops following the player's amount, which would give
    // away the gain before the digits have stopped.
    diamonds_->setAutoUpdateClose(true);
    diamonds_->setAmount(app.role().getDiamond() - next->diamond());
    model_.shake();
}

/// Lets the header show the player's diamonds again.
void ShakeDiamondView::showDiamonds()
{
    diamonds_->setAutoUpdateClose(false);
    diamonds_->setAmount(app.role().getDiamond());
}

void ShakeDiamondView::showNoDrawsLeft()
{
    auto raise = nextVipRaise(SHAKE_DIAMOND_VIP_ENTRY, app.role().getVip());
    if (raise)
        offerRecharge(vz::format(text(TEXT_VIP), raise->vip, raise->more));
    else
        toast(TEXT_NO_MORE);
}

/// Shows one moment of the running digits, which stop one after the other, from the left. `part`: how much of their
/// time is over, from 0 to 1.
void ShakeDiamondView::rollDigits(int64_t won, float part)
{
    auto result = fmt::format("{:05}", won);
    result = result.substr(result.size() - DIGITS); // there are no more windows for digits
    for (int i = 0; i < DIGITS; i++) {
        bool hasStopped = part * (DIGITS + 1) > static_cast<float>(i + 1);
        auto running = std::to_string(static_cast<int>(part * 97 + static_cast<float>(i) * 3) % 10); // looks random
        digits_[i]->setText(hasStopped ? result.substr(static_cast<size_t>(i), 1) : running);
    }
}

/// The tree shakes while the digits run; then the player sees what was won.
void ShakeDiamondView::shakeTree(const msg::ShakeDiamondRes& reply)
{
    scrolling_ = true;
    vz::playButtonSound(UI_EFFECT_MUSIC::UI_Diamond);
    tree_->run(seq(vz::repeat(12, seq(vz::rotateTo(1.6f, .07f), vz::rotateTo(-1.6f, .07f))), vz::rotateTo(0, .07f)));
    dropDiamonds();
    int64_t won = reply.award().empty() ? 0 : reply.award(0).amount();
    run(vz::tween(ROLLING, [this, won](Node&, float part) { rollDigits(won, part); }));
    // Counted now: if the data is loaded again while the digits run, it already includes this shake.
    int64_t times = model_.data->times() + 1;
    delay(ROLLING, [this, reply, times] {
        scrolling_ = false;
        showDiamonds();
        model_.data->set_times(times);
        updateData();
        if (newInfo_)
            records_->insert(*std::exchange(newInfo_, {}), 0);
        RewardsPanel::show({reply.award().begin(), reply.award().end()});
    });
}

}
