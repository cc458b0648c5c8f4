#include "app/scenes/ViewStack.h"
#include "app/manager/App.h"
#include "app/manager/Dialogs.h"
#include "app/manager/Resumable.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/campaign.h"
#include "app/manager/screens/halvane.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/lineup.h"
#include "app/manager/toast.h"
#include "app/manager/urgent.h"
#include "app/scenes/fitToStage.h"
#include "app/views/common/HeroInfoTip.h"
#include "vz/Log.h"
#include "vz/Stage.h"
#include "vz/Textures.h"
#include "vz/ranges.h"

// `opened_` has the names of the screens that lie above each other now. `history_` has the whole way back to the home
// screen: it also leads through screens that were closed to open another one instead.

namespace {

// Tags of delayed calls, of which a new one replaces the last: hiding or removing a screen, and dropping pictures.
constexpr int PENDING = 39876, PURGE = 2704;
constexpr int TEXT_ALREADY_THERE = 48074;

/// Tells a screen that it isn't on top any more. It saves what the player has changed, ends what only goes on while it
/// is on top, and begins its exit animation. Returns how many seconds that takes.
double loseFocus(vz::Node& view)
{
    auto stacked = dynamic_cast<StackedView*>(&view);
    return stacked ? stacked->onLoseFocus() : 0;
}

void focus(vz::Node& view)
{
    if (auto stacked = dynamic_cast<StackedView*>(&view))
        stacked->onFocus();
}

}

vz::Node* ViewStack::getView(std::string_view name) const
{
    auto found = views_.find(name);
    return found == views_.end() ? nullptr : found->second.get();
}

/// The screens that must be removed, if they are open, before the named one opens: they would show, or save, something
/// outdated.
std::vector<std::string> ViewStack::outdatedBy(const std::string& name) const
{
    // The line-up's editor and the screen of team spells both save the whole line-up when they close. An older one of
    // them below the new one would later undo what the player changes now.
    bool savesLineup = name == LINE_VIEW.name || name == TEAM_SPELL_VIEW.name;
    // But the editor also opens the team spells itself, for the line-up that it is editing: then both save the same.
    bool isOpenedByEditor = name == TEAM_SPELL_VIEW.name && !history_.empty() && history_.back() == LINE_VIEW.name;
    if (savesLineup && !isOpenedByEditor)
        return {TEAM_SPELL_VIEW.name, LINE_VIEW.name};
    // If one of these is already open, it shows another hero, stage or battle.
    bool isBuiltAnew = name == HERO_VIEW.name || name == LEVEL_VIEW.name || name == HALVANE_BATTLE_VIEW.name;
    return isBuiltAnew ? std::vector{name} : std::vector<std::string>();
}

void ViewStack::show(vz::Node& view)
{
    view.stop(PENDING);
    view.visible = true;
}

void ViewStack::dropUnusedPictures(double seconds)
{
    delay(
        seconds, [] { vz::Textures::get().dropUnused(); }, PURGE);
}

/// If the screen on top is the wanted one and has taken over the new arguments, nothing else is to do.
void ViewStack::push(const std::string& name, std::any arguments)
{
    auto there = dynamic_cast<Reopenable*>(getView(name));
    bool hasChanged = there && there->reopened(arguments);
    arguments_[name] = std::move(arguments);
    choices_.erase(name); // the tabs and entries that the player had chosen belong to the old arguments
    if (!hasChanged || getTopViewName() != name)
        pushView_(name);
}

/// Hides the top screen after its exit animation, and returns how many seconds that takes.
double ViewStack::coverTopView()
{
    auto covered = getTopView();
    if (!covered)
        return 0;
    double exit = loseFocus(*covered);
    covered->delay(
        exit, [covered] { covered->visible = false; }, PENDING);
    return exit;
}

vz::Node& ViewStack::getOrMakeView(const std::string& name)
{
    if (auto view = getView(name))
        return *view;
    auto made = vz::Screens::make(name, arguments_[name]);
    views_[name] = made;
    return *getLayerView()->attach(made);
}

void ViewStack::removeOutdated(const std::string& name)
{
    for (auto& old : outdatedBy(name)) {
        removeNamed(old);
        if (auto gone = views_.extract(old))
            gone.mapped()->remove(); // at once, otherwise it would be shown again
    }
}

/// Closes the screens, and forgets the history, that mustn't remain behind the named screen.
void ViewStack::prepareFor(const std::string& name)
{
    if (name == BATTLE_VIEW.name)
        return clearViews(); // after the fight the screen to return to is built anew
    if (name == HOME_VIEW.name)
        history_.clear(); // no way leads back from the town
    // If the screen is on top already, nothing opens: the player is only told so.
    bool isOnTop = getTopViewName() == name;
    if (!isOnTop)
        removeOutdated(name);
}

/// Opens a screen on top of the others, or shows it again if it is open below them.
void ViewStack::pushView_(const std::string& name)
{
    bool exists = getView(name) || vz::Screens::has(name);
    if (!exists) {
        vz::logError("There is no screen {}", name);
        if (opened_.empty() && name != HOME_VIEW.name)
            pushView_(HOME_VIEW.name); // so that the player sees something
        return;
    }
    prepareFor(name);
    if (getTopViewName() == name)
        return toast(TEXT_ALREADY_THERE);

    double exit = coverTopView();
    auto& view = getOrMakeView(name);
    opened_.push_back(name);
    history_.push_back(name);
    show(view);
    focus(view);
    if (auto choices = choices_.extract(name))
        choices.mapped().restore(view);
    dropUnusedPictures(exit);
}

/// Removes a closed screen after its exit animation. If it is also open further below, it is only hidden.
void ViewStack::leave(const std::string& name)
{
    auto view = getView(name);
    if (!view)
        return;
    double exit = loseFocus(*view);
    view->delay(
        exit,
        [this, name, view] {
            bool isOpenBelow = vz::contains(opened_, name);
            if (isOpenBelow) {
                view->visible = false;
                return;
            }
            views_.erase(name);
            if (!vz::contains(history_, name)) // else the way back needs them
                arguments_.erase(name);
            view->remove();
        },
        PENDING);
}

/// Removes one fight from the history. Others may stay in it: the way back leaves fights out.
void ViewStack::removeFightFromHistory()
{
    auto fight = std::ranges::find(history_, std::string(BATTLE_VIEW.name));
    if (fight != history_.end())
        history_.erase(fight);
}

void ViewStack::removeFromHistory(const std::string& name)
{
    // A fight closes all screens when it begins, but the town still exists, hidden. Rebuilding `opened_` from what
    // exists, as below, would count it as open.
    if (name == BATTLE_VIEW.name)
        return removeFightFromHistory();
    std::erase(history_, name);
    // Now the screens of the history that still exist are the open ones.
    opened_.clear();
    for (auto& each : history_)
        if (getView(each))
            opened_.push_back(each);
}

/// Closes a screen, also one below others.
void ViewStack::removeNamed(const std::string& name)
{
    if (auto first = std::ranges::find(opened_, name); first != opened_.end())
        opened_.erase(first);
    removeFromHistory(name);
    leave(name);
    dropUnusedPictures();
}

/// Closes the top screen. False when the model of the previous screen opens that one itself, with new data.
bool ViewStack::closeTopView()
{
    std::string closed;
    if (!opened_.empty()) {
        closed = opened_.back();
        opened_.pop_back();
    }
    removeFromHistory(closed);
    bool mustReopen = !history_.empty() && !getView(history_.back());
    bool isReopenedByModel = mustReopen && openServerDataView(closed, history_.back());
    if (isReopenedByModel)
        return false; // the model also removes the closed screen
    leave(closed);
    return true;
}

/// Shows the screen that is on top now. If none is open, the way back tells which one to open.
void ViewStack::showTopView()
{
    if (opened_.empty()) {
        openPrevious();
    } else if (auto top = getTopView()) {
        show(*top);
        focus(*top);
    }
    dropUnusedPictures();
}

/// Goes back to the previous screen. Fights are left out on the way back.
void ViewStack::popView()
{
    while (history_.size() > 1) { // without a previous screen the top one stays open
        bool isReopenedByModel = !closeTopView();
        if (isReopenedByModel)
            return;
        bool isBackAtFight = getTopViewName() == BATTLE_VIEW.name; // which is closed as well
        if (!isBackAtFight)
            break;
    }
    showTopView();
}

void ViewStack::pop(const vz::Node& view)
{
    auto own = std::ranges::find(views_, &view, [](auto& entry) { return entry.second.get(); });
    if (own == views_.end())
        return; // already removed
    if (own->first == getTopViewName())
        popView();
    else
        removeNamed(std::string(own->first));
}

/// Opens the last screen in the history that isn't a fight, or else the home screen.
void ViewStack::openPrevious()
{
    std::string target = HOME_VIEW.name;
    while (!history_.empty()) {
        std::string name = history_.back();
        history_.pop_back();
        if (name == BATTLE_VIEW.name)
            continue;
        target = name;
        break;
    }
    pushView_(target);
}

void ViewStack::rebuildForWidth()
{
    fitToStage(*this);
    if (opened_.empty())
        return;
    auto top = opened_.back();
    loseFocus(*getView(top)); // so that it saves changes; it is removed before its exit animation
    for (auto& [name, view] : std::exchange(views_, {})) {
        choices_.insert_or_assign(name, Choices(*view));
        if (auto resumable = dynamic_cast<Resumable*>(view.get()))
            arguments_[name] = resumable->arguments();
        view->remove();
    }
    opened_.clear();
    if (!history_.empty())
        history_.pop_back(); // it is pushed again
    pushView_(top);
}

/// Closes the dialogs of closed screens without an answer. Urgent messages of the server stay.
static void dropDialogs()
{
    for (auto dialog = app.dialogs->getDialogOpened(); dialog && dialog->getPriority() < URGENT;
         dialog = app.dialogs->getDialogOpened()) {
        dialog->node().remove();
        app.dialogs->closed(*dialog);
    }
}

/// Closes all screens without waiting for their exit animations. The town is only hidden.
void ViewStack::clearViews()
{
    dropDialogs();
    closeTips();
    while (!opened_.empty()) {
        std::string name = opened_.back();
        opened_.pop_back();
        auto view = getView(name);
        if (!view)
            continue;
        loseFocus(*view); // so that it saves changes
        if (name == HOME_VIEW.name) {
            view->visible = false;
            continue;
        }
        auto gone = views_.extract(std::string(name));
        gone.mapped()->remove();
    }
}
