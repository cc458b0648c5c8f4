#include "app/views/guild/NoguildView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/screens/guild.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guild/GuildModel.h"
#include "app/views/guild/CreateGuildDialog.h"
#include "app/views/home/Town.h"
#include "vz/Audio.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Text.h"

static const vz::RegisterScreen<guild::NoguildView> registration{NO_GUILD_VIEW};

namespace guild {

using vz::Size;
using vz::Vec2;

namespace {

enum Text {
    TEXT_TITLE = 2307,
    TEXT_CREATE = 2218,
    TEXT_SEARCH = 2223,
    TEXT_NAME = 2224,
    TEXT_NONE = 2225,
    TEXT_LOADING = 2476,
    TEXT_NO_MORE = 2477,
    TEXT_QUICK = 2478,
    TEXT_APPLY = 91200101,
    TEXT_CANCEL = 91200102,
    TEXT_LEADER = 91200103,
    TEXT_FROM_LEVEL = 91200104,
    TEXT_REST = 91200105, // for a day after leaving a guild
};

constexpr Size WINDOW{900, 552}, ROW{836, 92};

/// A guild in the list.
class GuildInfoItem : public vz::Node
{
public:
    GuildInfoItem(const msg::GuildListEntry& entry, int64_t quitTime) : Node(ROW), entry_(entry), quitTime_(quitTime) {}
    void build() override
    {
        auto ground = kit::row(*this, {.at = center()}, {ROW.w, ROW.h - 6});
        showFacts(*ground);
        button_ = kit::button(*ground, {.at = {ROW.w - 86, ground->center().y}}, "", kit::ButtonKind::Small,
                              [this] { toggleApplication(); });
        button_->gray = mustRest(); // a tap still says why
        if (button_->gray)
            every(1, [this] { button_->gray = mustRest(); });
        showButton();
        listen(app.events, GUILD_APPLICATION, [this](const Application& application) {
            if (application.guild != entry_.id())
                return;
            entry_.set_is_applied(application.isWaiting);
            showButton();
        });
    }

private:
    void showFacts(vz::Node& ground) const
    {
        float upper = ground.center().y + 18, lower = ground.center().y - 16;
        auto badge = app.configUtils->getGuildBadgeConfig(entry_.badge());
        ground
            .add<vz::Sprite>({.at = {52, ground.center().y}},
                             fmt::format("image/configImage/badgeIcon/{}.png", badge ? badge->icon() : 1))
            ->size = {66, 66};
        auto name = kit::label(ground, {.at = {96, upper}, .anchor = {0, .5f}}, entry_.name(), style::PAPER.sized(22));
        kit::label(ground, {.at = {108 + name->size.w, upper}, .anchor = {0, .5f}},
                   fmt::format("Lv.{}", entry_.level()), style::PAPER.sized(19).colored(style::COST));
        kit::label(ground, {.at = {96, lower}, .anchor = {0, .5f}}, vz::split(entry_.notice(), "\n").front(),
                   style::PAPER.sized(16).colored(style::INK_LABEL))
            ->shrinkTo(300, 12);
        kit::label(ground, {.at = {430, upper}, .anchor = {0, .5f}}, text(TEXT_LEADER, {entry_.leader()}), style::PAPER)
            ->shrinkTo(252);
        kit::label(ground, {.at = {430, lower}, .anchor = {0, .5f}},
                   fmt::format("{}/{}", entry_.member_count(), entry_.member_max()),
                   style::PAPER.sized(19).colored(style::GAIN));
        if (entry_.apply_limit())
            kit::label(ground, {.at = {510, lower}, .anchor = {0, .5f}}, text(TEXT_FROM_LEVEL, {entry_.apply_limit()}),
                       style::PAPER.sized(16).colored(style::INK_LABEL));
    }
    /// Whether the player has left a guild less than a day ago, and so can't join one yet.
    bool mustRest() const { return vz::Clock::get().serverTime() < quitTime_ + vz::DAY; }
    void toggleApplication()
    {
        auto& model = *app.GuildModel;
        if (mustRest())
            return toast(TEXT_REST);
        entry_.is_applied() ? model.GuildCancelApplyReq(entry_.id()) : model.ApplyGuildReq(entry_.id());
    }
    void showButton() { button_->setTitle(text(entry_.is_applied() ? TEXT_CANCEL : TEXT_APPLY)); }

    msg::GuildListEntry entry_;
    int64_t quitTime_;
    vz::Button* button_ = nullptr;
};

}

void playGuildMusic()
{
    bool isNight = home::Town::getBgType() == home::Town::Night;
    vz::Audio::get().playMusic(isNight ? UI_EFFECT_MUSIC::GUILD_NIGHT : UI_EFFECT_MUSIC::GUILD_DAY);
}

void NoguildView::build()
{
    showBg("ui/bg_guild");
    header_ = attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_TITLE),
                                                                .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY},
                                                                .backCall = [this] { leaveScreen(); }}));
    home_ = {size.w / 2, (size.h - PublicPanel::HEIGHT) / 2};
    panel_ = kit::panel(*this, {.at = home_}, WINDOW);
    showTools();
    list_ = panel_->add<vz::GridView<msg::GuildListEntry>>(
        {.at = {WINDOW.w / 2, 40}, .anchor = {.5f, 0}}, vz::GridOptions{.view = {ROW.w, WINDOW.h - 138}, .cell = ROW},
        [this](const msg::GuildListEntry& entry, int) { return vz::make<GuildInfoItem>(entry, quitTime_); });
    list_->onScroll = [this] {
        if (list_->count() > 0 && list_->percent() >= 100)
            requestNextPage();
    };
    noGuildsLabel_ = kit::label(*panel_, {.at = panel_->center()}, text(TEXT_NONE), style::LABEL.sized(20));
    noGuildsLabel_->visible = false; // until the list has loaded

    listen(app.events, GUILD_LIST_RES, [this](const msg::GuildListRes& reply) {
        quitTime_ = reply.quit_time();
        addList(reply);
        requesting_ = false;
    });
    // Some guilds accept at once, others later. Several notices may come at once: what counts is the state after them.
    listen(app.events, APPLY_GUILD_RES, [this] { openGuildIfJoined(); });
    listen(app.events, GUILD_INFO_CHANGE_NOTIFY, [this] { nextFrame([this] { openGuildIfJoined(); }); });
    listen(app.events, CREATE_GUILD_RES, &NoguildView::openGuild);
    constexpr int64_t FIRST_PAGE = 1;
    constexpr auto ANY_NAME = std::nullopt;
    app.GuildModel->GuildListReq(ANY_NAME, FIRST_PAGE);
}

void NoguildView::showTools()
{
    float y = WINDOW.h - 62;
    auto ground = panel_->add<vz::NinePatch>({.at = {172, y}}, "ui/input", Size{280, 50});
    field_ = ground->add<vz::TextField>(
        {.at = ground->center()},
        vz::TextField::Options{
            .size = {246, 44}, .style = style::PAPER.sized(19), .placeholder = text(TEXT_NAME), .maxLength = 12});
    field_->onEnter = [this] { search(); };
    kit::button(*panel_, {.at = {392, y}}, text(TEXT_SEARCH), kit::ButtonKind::Small, [this] { search(); });
    kit::button(
        *panel_, {.at = {WINDOW.w - 322, y}}, text(TEXT_QUICK), kit::ButtonKind::Yellow,
        [] { app.GuildModel->AutoJoinGuildReq(); }, 184);
    kit::button(
        *panel_, {.at = {WINDOW.w - 126, y}}, text(TEXT_CREATE), kit::ButtonKind::Blue,
        [] { vz::make<CreateGuildDialog>()->open(); }, 184);
}

void NoguildView::onFocus()
{
    constexpr float FALL = .3f;
    playGuildMusic();
    header_->showEnterAction();
    panel_->position = home_ + Vec2{0, size.h + 300};
    panel_->run(vz::moveTo(home_, FALL));
}

void NoguildView::leaveScreen()
{
    constexpr float RISE = .3f;
    panel_->run(
        vz::seq(vz::moveTo(home_ + Vec2{0, size.h + 300}, RISE, vz::Ease::SineIn), vz::call([this] { pop(); })));
}

void NoguildView::openGuildIfJoined()
{
    if (app.role().isInGuild())
        openGuild();
}

/// The player has joined a guild. Another screen that is on top stays.
void NoguildView::openGuild()
{
    bool isOnTop = app.scene->getTopView() == this;
    pop();
    if (isOnTop)
        app.scene->pushView(GUILD_VIEW);
}

// --- the list

void NoguildView::search()
{
    replacesList_ = true;
    pages_ = 0;
    app.GuildModel->GuildListReq(field_->text(), {}); // no page: from the beginning
}

/// Adds a page to the list. The page after the last one is empty.
void NoguildView::addList(const msg::GuildListRes& reply)
{
    if (loading_)
        loading_->remove();
    isComplete_ = reply.guilds().empty();
    if (isComplete_)
        toast(TEXT_NO_MORE);
    else
        pages_++;
    if (std::exchange(replacesList_, false))
        list_->clear();
    for (auto& guild : reply.guilds())
        list_->insert(guild);
    noGuildsLabel_->visible = list_->count() == 0;
}

void NoguildView::requestNextPage()
{
    if (requesting_ || isComplete_)
        return;
    showLoading();
    requesting_ = true;
    app.GuildModel->GuildListReq(field_->text(), pages_ + 1);
}

/// While the next page is loading, a text says so. It appears half written, then grows letter by letter, again and
/// again.
void NoguildView::showLoading()
{
    constexpr float STEP = .2f;
    constexpr size_t HALF = 5, SHORTEST = 3; // letters
    if (loading_)
        loading_->remove();
    auto label = kit::label(*panel_, {.at = {WINDOW.w / 2, 28}}, "", style::LABEL.sized(17));
    loading_ = label;
    auto grow = [label, words = text(TEXT_LOADING), shown = HALF]() mutable {
        label->setText(std::string(vz::cutLetters(words, 0, shown)));
        shown = shown < vz::countLetters(words) ? shown + 1 : SHORTEST;
    };
    label->run(vz::forever(vz::seq(vz::wait(STEP), vz::call(grow))));
}

}
