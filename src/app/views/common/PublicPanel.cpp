#include "app/views/common/PublicPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/common.h"
#include "app/models/RoleBase.h"
#include "app/rules/displayInfo.h"
#include "app/rules/refill.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/purchases.h"
#include "table/items.pb.h"
#include "vz/Clock.h"
#include "vz/Stage.h"
#include "vz/Text.h"
#include "vz/runInstead.h"

ResWidget::ResWidget(int64_t item) : Node(vz::Size{160, 40}), item_(item) {}

void ResWidget::build()
{
    kit::field(*this, {.at = {80, 20}}, {136, 32}, .9f);
    add<vz::Sprite>({.at = {14, 20}, .z = 1}, displayInfo(item_).picture)->size = {40, 40};
    label_ = kit::label(*this, {.at = {80, 20}, .z = 1}, "", style::LABEL.sized(17));
    plus_ = kit::plus(*this, {.at = {139, 20}, .z = 1}, 30, [this] { onAdd ? onAdd() : openSourceOf(item_); });
    setAmount(app.role().getItemNum(item_));
    listen(app.events, ITEM_INFO_CHANGED, [this] {
        if (updatesItself_)
            setAmount(app.role().getItemNum(item_));
    });
}

/// Shows the amount. For what refills with time, such as energy, the limit stands beside it.
void ResWidget::setAmount(int64_t amount)
{
    amount_ = amount;
    label_->setStyle(style::LABEL.sized(17));                         // a longer number may have shrunk it
    auto shortAmount = vz::numberSwitch(static_cast<double>(amount)); // such as 123萬
    int64_t limit = refillLimit(item_);
    label_->setText(limit ? fmt::format("{}/{}", shortAmount, limit) : shortAmount);
    label_->shrinkTo(84, 11);
}

void ResWidget::changeAnimationTwo(int64_t amount, float seconds)
{
    auto from = static_cast<double>(amount_), way = static_cast<double>(amount) - from;
    runInstead(*this, vz::tween(seconds, [this, from, way](Node&, float part) {
        setAmount(std::llround(from + way * static_cast<double>(part)));
    }));
}

void ResWidgetGroup::showRes(const std::vector<int64_t>& items, float left)
{
    removeChildren();
    widgets_.clear();
    constexpr float PITCH = 166;
    float x = -PITCH * static_cast<float>(items.size());
    float fitting = std::min(1.f, (position.x - left) / std::max(-x, 1.f));
    scale = {fitting, fitting};
    for (int64_t item : items) {
        widgets_.push_back(add<ResWidget>({.at = {x, 0}, .anchor = {0, .5f}}, item));
        x += PITCH;
    }
}

PublicPanel::PublicPanel(Options options)
    : Node(vz::Size{vz::Stage::get().size.w, HEIGHT}), options_(std::move(options))
{
    anchor = {0, 1};
    position = {0, vz::Stage::get().size.h};
    z = 100;
}

void PublicPanel::build()
{
    if (!options_.hideBg)
        add<vz::NinePatch>({.at = {size.w / 2, HEIGHT}, .anchor = {.5f, 1}}, "ui/ribbon_bar", vz::Size{size.w, 76});
    if (!options_.pageName.empty()) {
        auto ribbon = kit::title(*this, {.at = {4, HEIGHT / 2}}, options_.pageName);
        ribbon->anchor = {0, .5f};
    }
    resources_ = add<ResWidgetGroup>({.at = {size.w - 66, HEIGHT / 2}});
    changeResGroup(options_.resType);
    back_ = add<vz::Button>({.at = {size.w - 33, HEIGHT / 2}, .z = 1},
                            vz::Button::Options{.picture = "ui/round", .size = {62, 62}, .sound = "CLOSE"});
    back_->face()->add<vz::Sprite>({.at = {28.5f, 32}}, "ui/arrow")->scale = {-.56f, .56f};
    back_->onClick = [this] { goBack(); };
    onBackKey(*back_, [this] { goBack(); });
}

/// Sets the displayed items. A tap on an amount shows where to get more.
void PublicPanel::changeResGroup(const std::vector<int64_t>& items)
{
    static constexpr int64_t ANY_AMOUNT = 0;
    constexpr float TITLE = 262; // with the part of the first icon that sticks out
    resources_->showRes(items, TITLE);
    for (size_t i = 0; i < items.size(); i++) {
        auto info = app.configUtils->getItemInfoByEntry(items[i]);
        if (!info || Setting(info->access()).pairs().empty())
            continue; // it only refills with time
        auto amount =
            resources_->getWidgetByIndex(i)->add<vz::Button>({.at = {60, 20}}, vz::Button::Options{.size = {120, 36}});
        amount->onClick = [item = items[i]] { app.scene->openPanel(GAIN_RESOURCE_PANEL, item, ANY_AMOUNT); };
    }
}

/// Whether this is a quick second press, which would also close the screen below.
static bool isDoublePress()
{
    constexpr int64_t PAUSE = 350; // milliseconds
    static int64_t last = -PAUSE;
    int64_t now = vz::Clock::get().milliseconds();
    if (now - last < PAUSE)
        return true;
    last = now;
    return false;
}

void PublicPanel::leaveScreen()
{
    Node* above = this;
    while (above && !dynamic_cast<BaseView*>(above))
        above = above->parent();
    above ? static_cast<BaseView*>(above)->pop() : app.scene->popView();
}

void PublicPanel::goBack()
{
    if (isDoublePress() || (backPreCall && !backPreCall()))
        return;
    auto back = options_.backCall ? options_.backCall : [this] { leaveScreen(); };
    if (slidesOutOnBack_)
        onlyRunOutAction(back);
    else
        back();
}

void PublicPanel::showEnterAction()
{
    position.y = vz::Stage::get().size.h + HEIGHT;
    run(vz::moveTo({position.x, vz::Stage::get().size.h}, .25f, vz::Ease::BackOut));
}

void PublicPanel::onlyRunOutAction(std::function<void()> done)
{
    runInstead(*this, seq(vz::moveBy({0, HEIGHT + 14}, .15f), vz::call([done] {
                              if (done)
                                  done();
                          })));
}
