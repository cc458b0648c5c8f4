#include "app/config/texts.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/views/common/footerButton.h"
#include "app/views/common/ranks.h"
#include "app/views/tournament/EnsureEmbravePanel.h"
#include "app/views/tournament/mounts.h"

namespace tournament {

namespace {

enum Text : int64_t {
    TEXT_SECTIONS = 9506040,
    TEXT_GROUP_REVIEW,
    TEXT_MY_BETS = 9506044,
    TEXT_PACKETS,
    TEXT_MORALE,
    TEXT_NO_PACKETS = 9506083,
    TEXT_NEXT_ROUND = 9506096,
    TEXT_STILL_IN,
};

constexpr Size PLACE{580, 62}; // a row in the list of places

struct Place
{
    msg::Fighter who;
    int64_t round = 0; // of the next match or of the defeat; above the final: the champion
    bool isIn = true;
};

/// The best first.
std::vector<Place> placesIn(const msg::PlayoffTable& playoff)
{
    std::vector<Place> places;
    for (auto& fighter : playoff.fighters()) {
        Place place{fighter};
        for (auto& match : playoff.matches()) { // in the order of the rounds, so that the fighter's last one counts
            if (match.player1() != fighter.id() && match.player2() != fighter.id())
                continue;
            int64_t round = match.match_index();
            bool hasWon = match.winner() == fighter.id();
            place.isIn = hasWon || !match.winner();
            place.round = hasWon ? round + 1 : round;
        }
        places.push_back(place);
    }
    std::ranges::stable_sort(places, std::greater(), [](auto& place) { return std::tuple(place.round, place.isIn); });
    return places;
}

vz::Ptr<Node> rowOf(const Place& place, int index)
{
    auto cell = vz::make<Node>(PLACE);
    bool isOwn = place.who.id() == app.role().getRoleId(), isChampion = place.round > FINAL_ROUND;
    auto row = kit::row(*cell, {.at = cell->center()}, PLACE, isOwn ? kit::Row::Gold : kit::Row::Plain);
    showRank(*row, {.at = {40, 31}}, index + 1, 44);
    row->add({.at = {104, 31}}, headOf(place.who, 50));
    kit::label(*row, {.at = {144, 31}, .anchor = {0, .5f}}, place.who.name(), style::PAPER.sized(20))
        ->shrinkTo(190, 12);
    kit::label(*row, {.at = {400, 31}}, powerText(place.who.ability()), style::PAPER.colored(style::INK_LABEL));
    int64_t name = WORD_MATCH_PLACES + FINAL_ROUND + 1 - place.round; // the champion's is the first
    kit::label(*row, {.at = {514, 31}}, text(place.isIn && !isChampion ? TEXT_STILL_IN : name),
               style::PAPER.sized(19).colored(place.isIn ? style::GAIN : style::INK_LABEL));
    return cell;
}

/// Tabs at the window's left edge.
void showGroupPages(Node& on, GroupWindow& window)
{
    constexpr float WIDTH = 140;
    using Tabs = vz::TabGroup<GroupWindow::Tab>;
    auto tabs = on.add<Tabs>({.at = window.position + Vec2{6 - WIDTH, window.size.h - 40}},
                             Tabs::Options{.column = true, .gap = 10}, [](GroupWindow::Tab tab, int) {
                                 return kit::sideTab(
                                     text(tab == GroupWindow::RANKING ? WORD_MATCH_RANK : WORD_MATCH_SCHEDULE), WIDTH);
                             });
    tabs->onLook = kit::styleTab;
    tabs->fill({GroupWindow::RANKING, GroupWindow::SCHEDULE});
    tabs->onChange = [&window](GroupWindow::Tab tab) { window.show(tab); };
}

/// The group matches that came before the playoff. Players who took part in them can also see their own matches.
void showGroups(Node& on, const Model& model)
{
    auto window = on.add<GroupWindow>({.at = {301, 84}}, model);
    window->show(GroupWindow::RANKING);
    if (model->ladder().empty())
        model->requestMatchRankInfos();
    if (!model->schedule().empty())
        showGroupPages(on, *window);
}

}

/// `where` names the tab or the section that was open before, as `tabIndex` has told it.
EliminateMount::EliminateMount(Model model, const MeleeReturn& where) : PhasePanel(std::move(model))
{
    if (where.tabIndex >= FINAL)
        tabBefore_ = static_cast<Tab>(where.tabIndex);
    else if (where.tabIndex >= SECTIONS)
        sectionBefore_ = where.tabIndex - SECTIONS;
}

void EliminateMount::build()
{
    PhasePanel::build();
    showHarbour();
    auto haze = scene_->add<vz::ColorRect>({.at = DESIGN_SIZE.center(), .anchor = {.5f, .5f}, .z = -9},
                                           Size{size.w, size.h + 20} * (1 / scene_->scale.x), vz::Color(0x14205e));
    haze->opacity = .16f;
    createFooter();
    content_ = scene_->add<Node>({.anchor = {0, 0}}, DESIGN_SIZE);
    createTabs();
    updateFooter();
    auto& events = model_->events;
    for (auto& event : {MeleeModel::UPDATE_ELIMINATE_MATCH_INFO_EVENT, MeleeModel::UPDATE_FINAL_MATCH_INFO_EVENT})
        listen(events, event, &EliminateMount::update);
    for (auto& event : {MeleeModel::UPDATE_MELEE_GROUP_MATCH_RANK_INFO, MeleeModel::UPDATE_SCHEDULE_PANEL_IN_ELIMINATE})
        listen(events, event, [this] {
            if (tabs_->value() == GROUPS)
                showTab();
        });
}

void EliminateMount::createTabs()
{
    static const std::map<int, int64_t> NAMES{
        {SECTIONS, TEXT_SECTIONS}, {FINAL, WORD_MATCH_FINAL}, {PLACES, WORD_MATCH_RANK}, {GROUPS, TEXT_GROUP_REVIEW}};
    tabs_ = showTabs([](int tab) { return text(NAMES.at(tab)); });
    tabs_->onChange = [this](int) { showTab(); };
    std::vector<int> all{SECTIONS, FINAL, PLACES, GROUPS};
    int first = firstTab();
    tabs_->fill(all, static_cast<int>(std::ranges::find(all, first) - all.begin()));
}

void EliminateMount::createFooter()
{
    showFooter();
    footerButton(*footer_, 236, "ui/func_replay", WORD_MATCH_REPORT, [this] {
        auto match = board_ ? board_->match() : nullptr;
        if (!match || !match->winner())
            return toast(WORD_MATCH_NOT_FOUGHT);
        model_->requestEliminateReport(match->match_index(), match->screen_index());
    });
    auto bets =
        footerButton(*footer_, 328, "ui/func_goldhand", TEXT_MY_BETS, [this] { model_->requestMyChipInInfos(); });
    auto light = [dot = kit::dot(*bets->face())] { // during the playoff, the feature's red dot is only about this
        dot->visible = app.roleModel->getRedPointState(FUNCTION_MELEE) > 0;
    };
    listen(app.events, RED_POINT_CHANGED, light);
    light();
    packets_ = footerButton(*footer_, 420, "ui/func_redpacket", TEXT_PACKETS, [this] { grabPacket(); });
    cheers_ = footer_->add<Node>({.anchor = {0, 0}, .z = 1}, footer_->size);
}

/// What is open, to return to it: the tab or, in the tab that all sections share, the section.
int EliminateMount::tabIndex() const
{
    return tabs_->value() == SECTIONS ? SECTIONS + board_->page() : tabs_->value();
}

/// The tab to begin with: after a fight the one that the player left, else the sections or, once the semifinals are
/// drawn, the final.
EliminateMount::Tab EliminateMount::firstTab() const
{
    if (tabBefore_)
        return *tabBefore_;
    bool areSemifinalsDrawn = model_->match(FINAL_ROUND - 1, 0);
    return areSemifinalsDrawn && !sectionBefore_ ? FINAL : SECTIONS;
}

void EliminateMount::update()
{
    updateFooter();
    if (board_)
        board_->showPage(board_->page());
    else if (tabs_->value() == PLACES)
        showPlaces();
}

/// Shows the places, the groups, or a page of the playoff's board: the final has a tab of its own, the sections share
/// one.
void EliminateMount::showTab()
{
    content_->removeChildren();
    board_ = nullptr;
    int tab = tabs_->value();
    if (tab == PLACES)
        return showPlaces();
    if (tab == GROUPS)
        return showGroups(*content_, model_);
    board_ = content_->add<PlayoffBoard>({}, model_);
    auto sectionBefore = std::exchange(sectionBefore_, std::nullopt); // only the first board returns to it
    if (tab == FINAL)
        board_->showPage(PlayoffBoard::FINAL_PAGE);
    else
        board_->showPage(sectionBefore.value_or(board_->initialSection()));
}

/// The round that each of the 32 players has reached.
void EliminateMount::showPlaces()
{
    constexpr Size WINDOW{640, 486};
    content_->removeChildren();
    auto window = kit::panel(*content_, {.at = {568, 327}}, WINDOW);
    window
        ->add<vz::GridView<Place>>({.at = {30, 24}, .anchor = {0, 0}},
                                   vz::GridOptions{.view = {PLACE.w, 436}, .cell = PLACE, .gap = {0, 6}}, rowOf)
        ->fill(placesIn(model_->playoff()));
}

/// Whether the screen may close. From the groups, which belong to the phase before, the way back leads to the playoff
/// instead.
bool EliminateMount::handleBack()
{
    if (tabs_->value() != GROUPS)
        return true;
    tabs_->choose(0);
    return false;
}

// --- the lower edge

/// Players who are still in the playoff can change their teams and cheer for themselves between rounds. The others only
/// see when it goes on.
void EliminateMount::updateFooter()
{
    showPackets();
    cheers_->removeChildren();
    model_->canCheer() ? showCheers() : showNextRound();
}

/// The button for red packets shakes while there are any.
void EliminateMount::showPackets()
{
    bool hasPackets = !model_->playoff().packets().empty();
    if (packetDot_)
        packetDot_->remove();
    packets_->stopActions();
    packets_->rotation = 0;
    if (hasPackets) {
        packetDot_ = kit::dot(*packets_->face());
        packets_->run(
            vz::forever(vz::seq(vz::rotateTo(6, .08f), vz::rotateTo(-6, .16f), vz::rotateTo(0, .08f), vz::wait(1.5f))));
    }
}

void EliminateMount::showNextRound()
{
    const msg::PlayoffMatch* next = nullptr;
    for (auto& match : model_->playoff().matches())
        if (!match.winner() && (!next || match.time() < next->time()))
            next = &match;
    if (next)
        kit::label(
            *cheers_, {.at = {size.w - 30, 30}, .anchor = {1, .5f}},
            text(TEXT_NEXT_ROUND, {MeleeModel::getMatchStrByMatchIndex(next->match_index()), clockText(next->time())}),
            style::LABEL.sized(20).colored(GOLD));
}

void EliminateMount::showCheers()
{
    bool isFinal = model_->isFinal();
    int64_t morale = model_->morale(), most = cheeringOf(isFinal).maxMorale;
    constexpr float TEAMS = 512, BUTTON = 240;
    footerButton(*cheers_, TEAMS, "ui/func_lineup", WORD_MATCH_TEAMS, [this] { model_->openLineUpView(); });
    float left = TEAMS + 46, right = size.w - BUTTON - 28;
    auto bar =
        kit::bar(*cheers_, {.at = {(left + right) / 2, 34}}, kit::Bar::Life, {std::min(210.f, right - left), 26});
    bar->setPercent(most ? 100 * static_cast<float>(morale) / static_cast<float>(most) : 0);
    kit::label(*bar, {.at = bar->center(), .z = 2}, fmt::format("{} +{}%", text(TEXT_MORALE), moraleBonus(morale)),
               style::LABEL.sized(17));
    int64_t price = isFinal ? model_->final().morale_diamond() : model_->playoff().morale_diamond();
    auto button = kit::button(
        *cheers_, {.at = {size.w - 16 - BUTTON / 2, 42}}, text(WORD_MATCH_CHEER), kit::ButtonKind::Yellow,
        [this] { vz::make<EnsureEmbravePanel>(model_)->open(); }, BUTTON);
    button->setEnabled(morale < most);
    if (morale >= most)
        return;
    button->label()->position.x += 36;
    kit::price(*button->face(), {.at = {56, 34}}, "ui/res_diamond", std::to_string(price),
               style::YELLOW_BUTTON.sized(22));
}

void EliminateMount::grabPacket()
{
    if (model_->playoff().packets().empty())
        return toast(TEXT_NO_PACKETS);
    model_->requestGetRedPacket(model_->playoff().packets(0));
}

}
