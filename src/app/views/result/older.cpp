/*
 * Decides which panel a finished fight gets, and draws the older one. useOlderPanelNext sets a
 * stored flag; panelOf reads it and clears it again, so one request is good for one panel. The
 * older panel then picks one of three layouts from the fight's data, and a lost team or level
 * fight shows advice instead of experience and prizes. The developers' entry sets the flag and
 * starts a stage.
 */
#include "app/views/result/older.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/fight.h"
#include "app/manager/events/teamfight.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Item.h"
#include "app/views/older/OlderScreen.h"
#include "app/views/result/sharing.h"
#include "message/login.pb.h"
#include "table/player.pb.h"
#include "vz/Storage.h"

namespace result {

namespace {

// Set by useOlderPanelNext, cleared by panelOf.
constexpr const char* OLDER_PANEL_KEY = "OLDER_RESULT";

enum Text : int64_t { TEXT_ADVICE = 48219, TEXT_AGAIN = 48227 };

/// The older result panel: the player's level and prizes, or after a defeat three pieces of advice.
class BattleResultPanel : public NewBattleResultPanel
{
public:
    using NewBattleResultPanel::NewBattleResultPanel;

private:
    // The order counts: a fight with team data gets the team page even if isSpecial() is true as
    // well. options() tests for the team first too, so that buttons and content match.
    void createContent() override
    {
        if (end().team)
            showTeamResult();
        else if (isSpecial()) // a boss that can't be beaten, as in an exploration
            showExploreResult();
        else
            showLevelResult();
    }
    std::vector<Option> options() override;

    void showLevelResult();
    void showExploreResult();
    void showTeamResult();
    void showDrops();
    void showAdvice();
};

// A team fight brings its own callbacks for both buttons. Otherwise a new ordinary fight gets
// "share" and "again", while a special fight or a replay gets "again" alone.
std::vector<NewBattleResultPanel::Option> BattleResultPanel::options()
{
    if (end().team)
        return {{WORD_FIGHTS, end().team->report}, {TEXT_AGAIN, end().team->replay}};
    static constexpr const char* UNKNOWN = ""; // the defender's name, for which the chat then shows a placeholder
    std::vector<Option> row{{TEXT_AGAIN, [this] { replay(); }}};
    bool isReplay = end().isReporter; // only the player's own new fight can be shared
    // Inserted at the front, so that sharing comes before fighting again.
    if (!isSpecial() && !isReplay)
        row.insert(row.begin(), {WORD_SHARE, [this] { shareFight(end(), NOTICE_ENTRY_SHARE_REPORT, UNKNOWN); }});
    return row;
}

void BattleResultPanel::showLevelResult()
{
    constexpr int64_t NO_GAIN = 0; // the bar stands still: how much the fight has brought isn't known here
    if (!end().isWin())
        return showAdvice();
    // Without data on the growth the bar is left out, but the prizes still follow.
    if (auto& before = end().growth)
        experienceBar(before->level, before->exp, NO_GAIN, [](int64_t level) {
            // A level without a row in the table needs 0 experience here, which avoids reading
            // through a null row.
            auto row = app.configUtils->getPlayerInfo(level);
            return row ? row->need_exp() : 0;
        });
    showDrops();
}

void BattleResultPanel::showExploreResult()
{
    createSpecialUI(); // points and damage
    showDrops();
}

void BattleResultPanel::showTeamResult()
{
    constexpr int64_t NOTHING = 48231;
    constexpr float ICON = 60;
    if (!end().isWin())
        return showAdvice();
    caption(WORD_PRIZES_GAINED);
    for (auto& member : end().team->members) {
        // Compared by guid, so another member with the same name isn't coloured as the player.
        bool isMine = app.role().equalGuid(member.info.guid());
        auto row = withFadeIn(addPart(ICON + 28));
        float middle = WIDTH / 2;
        kit::label(*row, {.at = {middle, ICON + 16}}, member.info.name(),
                   style::LABEL.colored(isMine ? colors::BLUE4 : colors::WHITE));
        if (member.awards.empty())
            kit::label(*row, {.at = {middle, ICON / 2}}, text(NOTHING), style::LABEL.sized(16));
        // Centre of the first icon, at a step of 66. For three prizes that is middle - 99 + 30 =
        // middle - 69; the next two stand at middle - 3 and middle + 63. In the loop,
        // std::exchange hands out the present x and moves it on for the next icon.
        float x = middle - (ICON + 6) * static_cast<float>(member.awards.size()) / 2 + ICON / 2;
        for (auto& prize : member.awards)
            row->add({.at = {std::exchange(x, x + ICON + 6), ICON / 2}, .anchor = {.5f, .5f}}, itemOf(prize, ICON));
    }
}

void BattleResultPanel::showDrops()
{
    // A copy, so that sorting leaves the fight's own list in its order.
    auto prizes = end().prizes;
    // Highest quality first; prizes of equal quality keep their order, as the sort is stable.
    std::ranges::stable_sort(prizes, std::greater(), [](auto& prize) { return displayInfo(prize).quality; });
    listPrizes(prizes);
}

void BattleResultPanel::showAdvice()
{
    // Each piece of advice is a picture and the id of its text.
    struct
    {
        const char* picture;
        int64_t words;
    } const WAYS[] = {{"ui/func_levelup", 48220}, {"ui/func_forge", 48221}, {"ui/func_lineup", 48222}};
    constexpr float STEP = 124;
    auto title = withFadeIn(addPart(26));
    kit::label(*title, {.at = title->center()}, text(TEXT_ADVICE), style::LABEL.sized(20));
    auto row = addPart(130);
    // The three columns are centred at WIDTH / 2 - 124, WIDTH / 2 and WIDTH / 2 + 124; another
    // entry in WAYS would need a new start.
    float x = WIDTH / 2 - STEP;
    for (auto& [picture, words] : WAYS) {
        auto way = withFadeIn(row->add<vz::Node>({.at = {x, 65}, .anchor = {.5f, .5f}}, vz::Size{STEP, 130}));
        way->add<vz::Sprite>({.at = {STEP / 2, 80}}, "image/common/border/quality_1.png")->size = {100, 100};
        way->add<vz::Sprite>({.at = {STEP / 2, 80}}, picture)->size = {76, 76};
        kit::label(*way, {.at = {STEP / 2, 12}}, text(words), style::LABEL.sized(17))->shrinkTo(STEP - 4, 11);
        x += STEP;
    }
}

// The panel appears after the fight that starts here, or after any other one that the developer fights next.
const OlderScreen older{"戰鬥結果", [] {
                            // The flag has to be set before the fight starts, so that panelOf
                            // finds it at the end.
                            useOlderPanelNext();
                            app.events.dispatch(START_STAGE, app.role().getRoleStats().last_stage_entry());
                        }};

}

void useOlderPanelNext()
{
    vz::Storage::get().setItem(OLDER_PANEL_KEY, true);
}

vz::Ptr<NewBattleResultPanel> panelOf(const FightEnd& end)
{
    if (!vz::Storage::get().isOn(OLDER_PANEL_KEY))
        return vz::make<NewBattleResultPanel>(end);
    // Cleared as soon as it has been used, else every later fight would get the older panel too.
    vz::Storage::get().setItem(OLDER_PANEL_KEY, false);
    return vz::make<BattleResultPanel>(end);
}

}
