#include "app/views/develop/DevToolsDialog.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/login.h"
#include "app/manager/toast.h"
#include "app/models/battle/Fights.h"
#include "app/views/older/OlderScreen.h"
#include "app/views/result/older.h"
#include "table/stores.pb.h"
#include "vz/Audio.h"
#include "vz/ScrollView.h"

static const vz::RegisterScreen<DevToolsDialog> registration{DEV_TOOLS_DIALOG};

DevToolsDialog::DevToolsDialog()
    : BaseConfirmDialog({.titleTxt = "GM", .size = {700, 550}}), model_(std::make_shared<DevtoolsModel>())
{}

namespace {

enum Text : int64_t {
    TEXT_PLAYER = 6016,
    TEXT_OTHER = 6017,
    TEXT_RECHARGE = 6025,
    TEXT_VOLUMES = 48382,
    TEXT_FIGHTS = 500000725,
    TEXT_STAGES = 500001008,
};

constexpr const char* NO_VALUE = nullptr; // for commands without an input field

/// A command with one number.
template<class Request>
auto numberTo(DevtoolsModel& model, void (Request::*set)(int64_t))
{
    return [&model, set](const std::string& value) {
        Request request;
        std::invoke(set, request, static_cast<int64_t>(vz::toNumber(value).value_or(0)));
        model.send(request);
    };
}

template<class Request>
auto plain(DevtoolsModel& model)
{
    return [&model](const std::string&) { model.send(Request()); };
}

}

/// Commands for screens that nothing in the game leads to any more.
std::vector<DevToolsDialog::Command> DevToolsDialog::olderScreens()
{
    using TeamScreen = DevtoolsModel::OlderScreen;
    auto& model = *model_;
    std::vector<Command> commands{
        {"上一場隊伍戰", NO_VALUE, [&model](const std::string&) { model.showTeamFight(TeamScreen::Field); }},
        {"上一場隊伍戰的結果", NO_VALUE,
         [&model](const std::string&) {
             result::useOlderPanelNext();
             model.showTeamFight(TeamScreen::Field);
         }},
        {"上一場隊伍戰，一來一往", NO_VALUE, [&model](const std::string&) { model.showTeamFight(TeamScreen::Blows); }},
    };
    for (auto screen : OlderScreen::all()) // registered by the features
        commands.push_back({screen->title, NO_VALUE, [this, screen](const std::string&) {
                                close();
                                screen->open();
                            }});
    return commands;
}

/// All commands, a panel for each subject. A command has its title, the first text of its input field, if it needs a
/// value, and what it does.
std::vector<DevToolsDialog::Panel> DevToolsDialog::panels()
{
    auto& model = *model_;
    auto giveItem = [&model](const std::string& value) {
        auto parts = vz::split(value, " ");
        msg::DevGetItemReq request;
        request.set_entry(static_cast<int64_t>(vz::toNumber(parts[0]).value_or(0)));
        request.set_amount(parts.size() > 1 ? static_cast<int64_t>(vz::toNumber(parts[1]).value_or(1)) : 1);
        model.send(request);
    };
    auto recharge = [&model](const std::string& value) {
        msg::DevRechargeReq request;
        request.set_product_id(value);
        model.send(request);
    };
    auto code = [&model](const std::string& value) {
        msg::DevCodeReq request;
        request.set_code(value);
        model.send(request);
    };
    auto check = [&model](const std::string& value) {
        if (!model.reporterCheck(value))
            toast("這不是一場戰鬥");
    };
    auto number = [](const std::string& value) { return static_cast<int64_t>(vz::toNumber(value).value_or(1)); };
    auto challenge = [this, number](const std::string& value) {
        close();
        app.events.dispatch(START_STAGE, number(value));
    };
    auto& product = app.configUtils->getTable<table::RechargeInfo>().begin()->product_id();
    return {
        {text(TEXT_PLAYER),
         {{"團長等級", "30", numberTo(model, &msg::DevChangeLevelReq::set_level)},
          {"VIP等級", "5", numberTo(model, &msg::DevChangeVipReq::set_vip)},
          {"給物品（編號 數量）", "3 1000", giveItem},
          {"每種物品都給", "100", numberTo(model, &msg::DevGetAllItemReq::set_amount)},
          {"補滿體力、活力和技能點", NO_VALUE, plain<msg::DevSupplyReq>(model)}}},
        {text(TEXT_RECHARGE), {{"儲值商品", product.c_str(), recharge}}},
        {text(TEXT_OTHER),
         {{"得到所有魔導士", NO_VALUE, plain<msg::DevGetAllHeroReq>(model)},
          {"魔導士全部練滿", NO_VALUE, plain<msg::DevAllHeroMaxReq>(model)},
          {"公會等級", "5", numberTo(model, &msg::DevChangeGuildLevelReq::set_level)},
          {"神殿層數", "10", numberTo(model, &msg::DevChangeTempleReq::set_floor)},
          {"樂園塔層數", "10", numberTo(model, &msg::DevPagodaReq::set_floor)},
          {"指令", "time 18:30", code}}},
        {text(TEXT_FIGHTS),
         {{"看戰報（編號）", "1", [&model](const std::string& value) { model.showReport(value); }},
          {"播放戰鬥資料", "", check},
          {.title = "即時測試（房號）",
           .value = "1",
           .run = [&model, number](const std::string& value) { model.realtimecreate(number(value)); },
           .isRealtime = true}, // where its field and button then tell whether another client has come
          {"開始即時測試", NO_VALUE, [&model](const std::string&) { model.realtimestart(); }},
          {"即時配對", NO_VALUE, [&model](const std::string&) { model.realtimeMatching(); }}}},
        {text(TEXT_STAGES),
         {{"所有關卡都算通過", NO_VALUE, plain<msg::DevGetAllStageReq>(model)}, {"挑戰關卡", "11010", challenge}}},
        {text(TEXT_VOLUMES), {}}, // which has sliders instead of commands
        {"從前", olderScreens()},
    };
}

void DevToolsDialog::build()
{
    BaseConfirmDialog::build();
    removeAllBtn();
    setInfoBgSize(); // the parchment takes the buttons' place
    content_ = infoWarpBg->add<vz::Node>({.anchor = {0, 0}}, infoWarpBg->size);
    constexpr float TAB = 97;
    auto all = panels();
    for (size_t i = 0; i < all.size(); i++)
        kit::button(
            *this, {.at = {59 + TAB * static_cast<float>(i), size.h - 58}, .z = 5}, all[i].title,
            kit::ButtonKind::Small,
            [this, panel = all[i]] { panel.commands.empty() ? showVolumes() : show(panel.commands); }, TAB);
    show(all[0].commands);

    listen(model_->events, DevtoolsModel::RECEIVE_RESULT,
           [](const std::string& result) { toast(result, colors::ITEM_NAME_ORGIN_COLOR); });
    listen(model_->events, DevtoolsModel::OPEN_LEVEL_VIEW, [this] { close(); });
    listen(model_->events, DevtoolsModel::FIGHT_REPORTER_VIEW, [this](const msg::FightArg& fight) {
        close();
        openFight({.fight_arg = fight, .stage_entry = COMPETE_STAGE_ENTRY}); // for the background and the music
    });
    listen(model_->events, DevtoolsModel::REALTIME_WAITING, &DevToolsDialog::showWaiting);
}

/// A real-time test fight begins when another client has asked for the same room. The field in which its number was
/// entered tells how the wait for that goes.
void DevToolsDialog::showWaiting(const DevtoolsModel::Waiting& waiting)
{
    constexpr int64_t TEXT_ENTERED = 500000586;
    if (!room_)
        return toast(waiting.text); // another panel is open
    room_->setText(text(waiting.text));
    enter_->setTitle(text(TEXT_ENTERED)); // also after the wait: the developer is still in the room
    enter_->setEnabled(waiting.isOver);   // then he can enter another one instead
}

static vz::TextField* addField(vz::Node& rows, float y, const char* value)
{
    auto box = rows.add<vz::NinePatch>({.at = {160, y}}, "ui/input", vz::Size{270, 46});
    auto field = box->add<vz::TextField>({.at = box->center()},
                                         vz::TextField::Options{.size = {240, 40}, .style = style::PAPER});
    field->setText(value);
    return field;
}

/// Lists a panel's commands. If none of them needs a value, their buttons are in two columns.
void DevToolsDialog::show(const std::vector<Command>& commands)
{
    bool isPlain = std::ranges::none_of(commands, [](auto& command) { return command.value; });
    const float ROW = isPlain ? 47 : 62;
    const int COLUMNS = isPlain ? 2 : 1;
    content_->removeChildren();
    auto list = content_->add<vz::ScrollView>({.at = {0, 14}, .anchor = {0, 0}},
                                              vz::Size{content_->size.w, content_->size.h - 52});
    auto rowCount = (static_cast<int>(commands.size()) + COLUMNS - 1) / COLUMNS;
    list->setContentSize({list->size.w, std::max(list->size.h, ROW * static_cast<float>(rowCount))});
    auto& rows = *list->content();
    for (int place = 0; auto& command : commands) {
        float y = rows.size.h - ROW * (static_cast<float>(place / COLUMNS) + .5f);
        vz::TextField* field = command.value ? addField(rows, y, command.value) : nullptr;
        float x = !isPlain ? 460 : rows.size.w * (place % COLUMNS == 0 ? .26f : .74f);
        auto button = kit::button(
            rows, {.at = {x, y}}, command.title, kit::ButtonKind::Small,
            [run = command.run, field] { run(field ? field->text() : ""); }, 290);
        if (command.isRealtime) {
            room_ = field;
            enter_ = button;
        }
        place++;
    }
}

void DevToolsDialog::showVolumes()
{
    constexpr int FULL = 100;
    content_->removeChildren();
    float y = content_->size.h - 120;
    for (auto [title, set] :
         {std::pair("音樂", &vz::Audio::setMusicVolume), std::pair("音效", &vz::Audio::setSoundVolume)}) {
        kit::label(*content_, {.at = {70, y}}, title, style::PAPER.sized(22));
        auto slider = content_->add<vz::Slider>({.at = {330, y}, .anchor = {.5f, .5f}},
                                                vz::Slider::Pictures{"ui/bar_bg", "ui/row_step_knob", "ui/bar_exp"},
                                                vz::Size{380, 22});
        slider->setMaximum(FULL);
        slider->setValue(FULL); // whatever the volume is: `vz::Audio` doesn't tell it
        slider->onChange = [set](int percent) {
            std::invoke(set, vz::Audio::get(), static_cast<float>(percent) / FULL);
        };
        y -= 90;
    }
}
