/*
 * Two dialogs in which the player tries on a look before asking for it. A tap on an icon changes a
 * pending choice and redraws the preview; the request goes out through PlayerModel when the button
 * is pressed. The button doesn't close the dialog: that happens on an event to which build()
 * listens. The preview nodes and the button are created before the first choice is shown, because
 * showing it uses them.
 */
#include "app/views/profile/choosers.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/profile.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"
#include "app/views/common/listWithPlaceholders.h"
#include "table/heroes.pb.h"
#include "table/player.pb.h"
#include "vz/TabGroup.h"

namespace profile {

namespace {

enum Text : int64_t {
    TEXT_HEAD = 2773,
    TEXT_FRAME = 2774,
    TEXT_IN_USE = 2775,
    TEXT_TAKE = 2776,
    TEXT_HERO_NEEDED = 2780,
    TEXT_ITEM_NEEDED = 2781,
};

constexpr vz::Size WINDOW{784, 540};
constexpr vz::Size LIST{496, 424};
constexpr float ICON = 92;
// The list ends at 262 + 496 = 758, which leaves 26 up to the window's right edge at 784.
constexpr float LEFT = 262, BOTTOM = 32; // of the list
constexpr float SIDE = 138;              // x of the preview's middle

}

// --- head and frame

constexpr vz::Size HEAD_CELL{142, 142};

// Both pending values start from what the player wears now, so a change of one sends the other as
// it was.
HeadChooser::HeadChooser(PlayerModel& model, const msg::QueryAvatarRes& owned)
    : LayerDialog(text(WORD_CHANGE_HEAD), WINDOW), model_(model), owned_(owned), avatar_(app.roleModel->getAvatar()),
      frame_(app.roleModel->getRoleFrame())
{}

void HeadChooser::build()
{
    LayerDialog::build();
    kit::field(*bg, {.at = {LEFT, BOTTOM}, .anchor = {0, 0}}, LIST);
    // The columns fill the view exactly: 19 + 3 * 142 + 2 * 16 + 19 = 496. A change of the cell,
    // the gap or the margins has to keep this sum.
    list_ = bg->add<vz::GridView<Cell>>({.at = {LEFT, BOTTOM + 6}, .anchor = {0, 0}},
                                        vz::GridOptions{.view = {LIST.w, LIST.h - 12},
                                                        .cell = HEAD_CELL,
                                                        .columns = 3,
                                                        .gap = {16, 8},
                                                        .margin = {19, 19, 12, 12},
                                                        .atOnce = 9},
                                        [this](const Cell& cell, int) { return cellOf(cell); });
    // Has no size, so its children are placed around this point, with offsets such as -106 for the
    // name below the icon.
    chosen_ = bg->add<vz::Node>({.at = {SIDE, 380}}, vz::Size{});
    // The callback reads the members when it is pressed, so it sends the latest avatar and frame
    // together, whichever tab is open.
    kit::button(
        *bg, {.at = {SIDE, 78}}, text(TEXT_TAKE), kit::ButtonKind::Yellow,
        [this] { model_.changeHeadReq(avatar_, frame_); }, 196);
    auto tabs = bg->add<vz::TabGroup<int>>(
        {.at = {LEFT + 14, BOTTOM + LIST.h - 2}}, vz::TabGroup<int>::Options{.gap = 8},
        [](int tab, int) { return kit::topTab(text(tab == HEADS ? TEXT_HEAD : TEXT_FRAME)); });
    tabs->onLook = kit::styleTab;
    tabs->onChange = [this](int tab) { showList(tab); };
    // Comes after the list and the preview, since showList() fills both.
    tabs->fill({HEADS, FRAMES});
    listen(app.events, CLOSE_PLAYER_HEAD_DETAIL_PANEL_EVENT, [this] { close(); });
}

vz::Ptr<vz::Node> HeadChooser::cellOf(const Cell& cell)
{
    auto node = vz::make<vz::Node>(HEAD_CELL);
    // Among the heads, each avatar wears the default frame. Among the frames, each one surrounds
    // the pending avatar, so a head picked on the first tab is seen here before it is requested.
    auto icon = node->add<PlayerHeadIcon>({.at = {HEAD_CELL.w / 2, 82}},
                                          PlayerHeadIcon::Data{.avatar = tab_ == HEADS ? cell.entry : avatar_,
                                                               .frame = tab_ == HEADS ? DEFAULT_FRAME : cell.entry},
                                          ICON);
    icon->gray = cell.isLocked;
    if (cell.isNew)
        kit::dot(*icon);
    if (cell.isLocked)
        node->add<vz::Sprite>({.at = {HEAD_CELL.w / 2 + 36, 46}, .z = 2}, "ui/func_lock")->size = {34, 34};
    kit::label(*node, {.at = {HEAD_CELL.w / 2, 16}}, text(cell.name),
               style::LABEL.sized(17).colored(cell.isLocked ? vz::Color(0xb9c8ff) : style::CREAM))
        ->shrinkTo(HEAD_CELL.w);
    // The cell is captured by value, because the reference is a parameter and may not outlive this
    // call. The icon is inside the node that is returned.
    icon->onClick = [this, cell, icon] { choose(cell, *icon); };
    // Marks the pending choice while the cells are made, so it is lit again after a change of tab.
    if (cell.entry == (tab_ == HEADS ? avatar_ : frame_))
        highlight(*icon);
    return node;
}

// Moves the glow to another icon: the former one is removed first, so that one icon is lit at a
// time. The glow reaches 33 beyond each edge, so an icon of 92 gets one of 158, and z = -1 puts it
// behind.
void HeadChooser::highlight(vz::Node& icon)
{
    if (light_)
        light_->remove();
    light_ = icon.add<vz::NinePatch>({.at = icon.center(), .z = -1}, "ui/glow_soft_gold",
                                     vz::Size{icon.size.w + 66, icon.size.h + 66});
}

void HeadChooser::showList(int tab)
{
    // Must precede the fill, as cellOf() reads tab_ to tell avatars from frames.
    tab_ = tab;
    std::vector<Cell> cells;
    // Generic, so that it takes both the avatars and the frames; the values follow the order of
    // the fields in Cell.
    auto take = [&cells](const auto& choices) {
        for (auto& choice : choices)
            cells.push_back({choice.localData->entry(), choice.isNew, choice.isLock, choice.localData->name(),
                             choice.localData->description()});
    };
    if (tab == HEADS)
        take(PlayerModel::getAvatarSortInfo(owned_));
    else
        take(PlayerModel::getFrameSortInfo(owned_));
    list_->fill(cells);
    // The pending entry may be absent from the list. An empty Cell then has the name 0, and
    // showChosen() draws the icon without any text.
    auto now = std::ranges::find(cells, tab == HEADS ? avatar_ : frame_, &Cell::entry);
    showChosen(now == cells.end() ? Cell{} : *now);
}

void HeadChooser::choose(const Cell& cell, vz::Node& icon)
{
    // A locked cell explains what is needed and leaves the pending choice, the glow and the
    // preview alone.
    if (cell.isLocked)
        return toast(tab_ == HEADS ? TEXT_HERO_NEEDED : TEXT_ITEM_NEEDED);
    (tab_ == HEADS ? avatar_ : frame_) = cell.entry;
    highlight(icon);
    showChosen(cell);
}

void HeadChooser::showChosen(const Cell& cell)
{
    constexpr int ORANGE = 5; // the quality whose names have this colour
    chosen_->removeChildren();
    // Drawn from the two pending members and not from the cell, so the preview combines the
    // choices of both tabs.
    chosen_->add<PlayerHeadIcon>({}, PlayerHeadIcon::Data{avatar_, frame_}, 140.f);
    if (!cell.name)
        return;
    kit::label(*chosen_, {.at = {0, -106}}, text(cell.name), style::TITLE.sized(25).colored(style::quality(ORANGE)))
        ->shrinkTo(220);
    kit::label(*chosen_, {.at = {0, -130}, .anchor = {.5f, 1}}, text(cell.description),
               style::LABEL.sized(17).wrapped(210));
}

// --- figure

FigureChooser::FigureChooser(PlayerModel& model) : LayerDialog(text(WORD_CHANGE_FIGURE), WINDOW), model_(model) {}

void FigureChooser::build()
{
    LayerDialog::build();
    constexpr vz::Size VIEW{LIST.w, LIST.h + 30};
    kit::field(*bg, {.at = {LEFT, BOTTOM}, .anchor = {0, 0}}, VIEW);
    // Here, too, the columns fill the width: 28 + 4 * 92 + 3 * 24 + 28 = 496.
    auto list = listWithPlaceholders<int64_t>(*bg, {.at = {LEFT, BOTTOM}, .anchor = {0, 0}},
                                              vz::GridOptions{.view = VIEW,
                                                              .cell = {ICON, ICON},
                                                              .columns = 4,
                                                              .gap = {24, 20},
                                                              .margin = {28, 28, 20, 20},
                                                              .atOnce = 16},
                                              [this](int64_t model, int) -> vz::Ptr<vz::Node> {
                                                  auto row = app.configUtils->getHeroModelInfo(model);
                                                  // A model without a row in the table still gets an
                                                  // icon, with the entry 0.
                                                  auto icon = vz::make<HeroIcon>(
                                                      HeroIcon::Data{.entry = row ? row->hero_entry() : 0}, ICON);
                                                  icon->onClick = [this, model] { choose(model); };
                                                  return icon;
                                              });
    // 200 wide and starting at SIDE - 100, so the figure at x = 100 stands exactly above the
    // button.
    stage_ = bg->add<vz::Node>({.at = {SIDE - 100, 150}, .anchor = {0, 0}}, vz::Size{200, 300});
    ok_ = kit::button(
        *bg, {.at = {SIDE, 78}}, text(TEXT_TAKE), kit::ButtonKind::Yellow, [this] { model_.changeModelReq(chosen_); },
        196);
    auto models = PlayerModel::getAllRoleModel();
    list->fill(models);
    // Starts from the figure in use; if that is 0, from the first of the list. This has to follow
    // the creation of stage_ and ok_, which choose() dereferences.
    if (int64_t now = app.roleModel->getPlayerModel())
        choose(now);
    else if (!models.empty())
        choose(models.front());
    listen(app.events, CLOSE_PLAYER_MODEL_DETAIL_PANEL, [this] { close(); });
}

void FigureChooser::choose(int64_t model)
{
    chosen_ = model;
    stage_->removeChildren();
    if (auto row = app.configUtils->getHeroModelInfo(model))
        stage_->add<Role>({.at = {100, 30}}, row->image(), 1.15f);
    // The figure in use can't be requested again: its button says so and is disabled until another
    // one is tapped.
    bool isWorn = model == app.roleModel->getPlayerModel();
    ok_->setTitle(text(isWorn ? TEXT_IN_USE : TEXT_TAKE));
    ok_->setEnabled(!isWorn);
}

}
