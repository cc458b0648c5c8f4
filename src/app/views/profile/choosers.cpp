#include "app/views/profile/choosers.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/texts.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"
#include "table/heroes.pb.h"
#include "table/player.pb.h"
#include "vz/TabGroup.h"

namespace profile {

namespace {

enum Text {
    TEXT_CHANGE_HEAD = 2763,
    TEXT_CHANGE_FIGURE = 2764,
    TEXT_HEAD = 2773,
    TEXT_FRAME = 2774,
    TEXT_IN_USE = 2775,
    TEXT_TAKE = 2776,
    TEXT_HERO_NEEDED = 2780,
    TEXT_ITEM_NEEDED = 2781,
};

constexpr vz::Size WINDOW{700, 480};
constexpr vz::Size LIST{430, 330};
constexpr float ICON = 92;
constexpr float SIDE = 148; // the middle of what shows the choice

vz::GridOptions gridOptions()
{
    return {
        .view = LIST, .cell = {ICON, ICON}, .columns = 4, .gap = {11, 12}, .margin = {14, 14, 12, 12}, .atOnce = 12};
}

}

// --- head and frame

HeadChooser::HeadChooser(PlayerModel& model, const msg::QueryAvatarRes& owned)
    : LayerDialog(text(TEXT_CHANGE_HEAD), WINDOW), model_(model), owned_(owned), avatar_(app.roleModel->getAvatar()),
      frame_(app.roleModel->getRoleFrame())
{}

void HeadChooser::build()
{
    LayerDialog::build();
    kit::field(*bg, {.at = {234, 44}, .anchor = {0, 0}}, LIST);
    list_ = bg->add<vz::GridView<Cell>>(
        {.at = {234, 44}, .anchor = {0, 0}}, gridOptions(), [this](const Cell& cell, int) -> vz::Ptr<vz::Node> {
            PlayerHeadIcon::Data data{.avatar = tab_ == 0 ? cell.entry : avatar_,
                                      .frame = tab_ == 0 ? PlayerModel::DEFAULT_FRAME : cell.entry};
            auto icon = vz::make<PlayerHeadIcon>(data, ICON);
            icon->gray = cell.isLocked;
            if (cell.isNew)
                kit::dot(*icon);
            icon->onClick = [this, cell] { choose(cell); };
            return icon;
        });
    chosen_ = bg->add<vz::Node>({.at = {SIDE - 64, 230}, .anchor = {0, 0}}, vz::Size{128, 128});
    kit::button(
        *bg, {.at = {SIDE - 6, 120}}, text(TEXT_TAKE), kit::ButtonKind::Yellow,
        [this] { model_.changeHeadReq(avatar_, frame_); }, 160);
    auto tabs = bg->add<vz::TabGroup<int>>({.at = {250, 372}}, vz::TabGroup<int>::Options{.gap = 8}, [](int tab, int) {
        return kit::topTab(text(tab == 0 ? TEXT_HEAD : TEXT_FRAME));
    });
    tabs->onLook = kit::lookOfTab;
    tabs->onChange = [this](int tab) { showList(tab); };
    tabs->fill({0, 1});
    showChosen();
    listen(app.events, CLOSE_PLAYER_HEAD_DETAIL_PANEL_EVENT, [this] { close(); });
}

void HeadChooser::showList(int tab)
{
    tab_ = tab;
    std::vector<Cell> cells;
    if (tab == 0)
        for (auto& avatar : PlayerModel::getAvatarSortInfo(owned_))
            cells.push_back({avatar.localData->entry(), avatar.isNew, avatar.isLock});
    else
        for (auto& frame : PlayerModel::getFrameSortInfo(owned_))
            cells.push_back({frame.localData->entry(), frame.isNew, frame.isLock});
    list_->fill(cells);
}

void HeadChooser::choose(const Cell& cell)
{
    if (cell.isLocked)
        return toast(tab_ == 0 ? TEXT_HERO_NEEDED : TEXT_ITEM_NEEDED);
    (tab_ == 0 ? avatar_ : frame_) = cell.entry;
    showChosen();
}

void HeadChooser::showChosen()
{
    chosen_->removeChildren();
    chosen_->add<PlayerHeadIcon>({.at = {58, 64}}, PlayerHeadIcon::Data{avatar_, frame_}, 116.f);
}

// --- figure

FigureChooser::FigureChooser(PlayerModel& model, const msg::QueryPlayerModelRes& owned)
    : LayerDialog(text(TEXT_CHANGE_FIGURE), WINDOW), model_(model), owned_(owned)
{}

void FigureChooser::build()
{
    LayerDialog::build();
    kit::field(*bg, {.at = {234, 44}, .anchor = {0, 0}}, {LIST.w, LIST.h + 46});
    auto options = gridOptions();
    options.view.h += 46;
    auto list = bg->add<vz::GridView<int64_t>>(
        {.at = {234, 44}, .anchor = {0, 0}}, options, [this](int64_t model, int) -> vz::Ptr<vz::Node> {
            auto row = app.configUtils->getHeroModelInfo(model);
            auto icon = vz::make<HeroIcon>(HeroIcon::Data{.entry = row ? row->hero_entry() : 0}, ICON);
            icon->onClick = [this, model] { choose(model); };
            return icon;
        });
    stage_ = bg->add<vz::Node>({.at = {SIDE - 106, 120}, .anchor = {0, 0}}, vz::Size{200, 300});
    ok_ = kit::button(
        *bg, {.at = {SIDE - 6, 76}}, text(TEXT_TAKE), kit::ButtonKind::Yellow,
        [this] { model_.changeModelReq(chosen_); }, 160);
    auto models = PlayerModel::getAllRoleModel(owned_);
    list->fill(models);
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
    bool isWorn = model == app.roleModel->getPlayerModel();
    ok_->setTitle(text(isWorn ? TEXT_IN_USE : TEXT_TAKE));
    ok_->setEnabled(!isWorn);
}

}
