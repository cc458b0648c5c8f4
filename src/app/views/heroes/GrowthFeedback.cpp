#include "app/views/heroes/GrowthFeedback.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/heroes.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/heroes/Artifact.h"
#include "app/rules/equipment.h"
#include "app/views/growth/AttrStyleType2.h"
#include "app/views/growth/AttrStyleType3.h"
#include "table/growth.pb.h"
#include "vz/Json.h"
#include "vz/Text.h"

namespace heroes {

namespace {

/// The refinement level of the piece that has just been refined; 0 if none was.
int64_t refinedTo(const HeroModel& before, const HeroModel& now)
{
    for (auto& equip : now.record.equips())
        if (auto old = before.getEquip(equip.position()); old && equip.refine_level() > old->refine_level())
            return equip.refine_level();
    return 0;
}

/// What has happened to the artifact in a slot, as one of AttrStyleTYPE; 0 if nothing has.
int upgradeOf(const msg::ArtifactRecord& before, const msg::ArtifactRecord& now)
{
    if (before.entry() != now.entry())
        return AttrStyleTYPE::ARTIFACT_CHANGE;
    if (before.level() < now.level())
        return AttrStyleTYPE::ARTIFACT_LV_UP;
    return before.refine_level() < now.refine_level() ? AttrStyleTYPE::ARTIFACT_REFINE : 0;
}

/// The first position whose piece of equipment was awakened; nothing if none was.
std::optional<int64_t> awakenedPosition(const HeroModel& before, const HeroModel& now)
{
    for (int64_t position = 0; position < EQUIP_SLOTS; position++) {
        auto old = before.getEquip(position), equip = now.getEquip(position);
        if (old && equip && equip->awaken_level() > old->awaken_level())
            return position;
    }
    return {};
}

/// How an upgrade is shown that doesn't get the whole screen.
enum class Display { Panel, Notice, PowerOnly };

Display displayOf(int kind)
{
    switch (kind) {
    case AttrStyleTYPE::HERO_ADVANCE_UP:
    case AttrStyleTYPE::EQUIP_QU_UP:
    case AttrStyleTYPE::EQUIP_JX:
    case AttrStyleTYPE::ARTIFACT_SET:
    case AttrStyleTYPE::ARTIFACT_CHANGE:
    case AttrStyleTYPE::ARTIFACT_LV_UP:
    case AttrStyleTYPE::ARTIFACT_REFINE:
        return Display::Panel;
    case AttrStyleTYPE::HERO_TALENT_UP: // the panel for talents announces the higher skill itself
    case AttrStyleTYPE::HERO_FETTER_UP: // the list of bonds shows what each grants
        return Display::PowerOnly;
    default: // small steps, and changes that no reply has announced
        return Display::Notice;
    }
}

/// Converts "#ffb25a蒼嵐#ffffff的羈絆" into rich text elements of one colour each.
std::string colored(std::string_view words)
{
    auto elements = nlohmann::json::array();
    std::string color = "ffffff";
    while (!words.empty()) {
        size_t mark = words.find('#', 1);
        auto run = words.substr(0, mark);
        if (run.size() > 6 && run[0] == '#' && vz::toColor(run.substr(0, 7))) {
            color = run.substr(1, 6);
            run.remove_prefix(7);
        }
        if (!run.empty())
            elements.push_back({{"Type", "TEXT"}, {"Text", run}, {"Color", color}, {"FontSize", 22}});
        words = mark == std::string_view::npos ? "" : words.substr(mark);
    }
    return elements.dump();
}

}

void GrowthFeedback::build()
{
    listenToUpgradeSteps();
    listenToChangedGear();
    listenToUpgradeTexts();
    // The reply and the notification of the changed hero arrive right after one another, in either order.
    constexpr double TOGETHER = .1;
    listen(app.events, NOTIFY_DEAL_COMPLETED,
           [this] { comparisonTimer_ = after(TOGETHER, [this] { showChanges(); }); });
    listen(app.events, HERO_SHOW_ADD_ABILITY, &GrowthFeedback::rollPower);
}

/// Notes which upgrade a reply announces. Some are shown on the whole screen.
void GrowthFeedback::listenToUpgradeSteps()
{
    auto on = [this](auto& event, int kind, int whole = 0) {
        listen(app.events, event, [this, kind, whole] { step_ = {kind, whole}; });
    };
    on(HERO_LEVEL_UP, AttrStyleTYPE::HERO_LV_UP);
    on(HERO_EVOLUTION, AttrStyleTYPE::HERO_Ad_LV_UP, GROWTH::HERO_EVOLUTION); // a higher grade
    on(HERO_UPSTAR, AttrStyleTYPE::HERO_STAR_UP, GROWTH::HERO_UPSTAR);
    on(ACTIVE_STAR_ITEM_RES, AttrStyleTYPE::HERO_STAR_PY); // PY, a small step: an item was placed for the next star
    on(HERO_EQUIP_LEVEL_UP, AttrStyleTYPE::EQUIP_LV_UP);
    on(HERO_EQUIP_UPGRADE, AttrStyleTYPE::EQUIP_QU_UP);
    on(HERO_EQUIP_AWAKEN, AttrStyleTYPE::EQUIP_JX, GROWTH::HERO_EQUIP_AWAKEN); // JX: awakening
    on(HERO_FETTER_UPGRADE, AttrStyleTYPE::HERO_FETTER_UP);
    listen(app.events, HERO_TALENT_UP, [this](const msg::TalentUpgradeRes& reply) {
        // PY again: the training has raised attributes, but not the talent skill.
        step_ = {reply.skill_up() ? AttrStyleTYPE::HERO_TALENT_UP : AttrStyleTYPE::HERO_TALENT_PY};
    });
    listen(app.events, HERO_ADVANCE_RES, [this](const msg::HeroAdvanceRes& reply) {
        if (reply.level_up())
            step_ = {AttrStyleTYPE::HERO_ADVANCE_UP};
    });
    listen(app.events, ARTIFACT_CHANGED, [this] { artifactsChanged_ = true; }); // `showChanges` finds the step
}

/// Computes the masteries again when equipment or artifacts have changed, and announces higher ones.
void GrowthFeedback::listenToChangedGear()
{
    listen(app.events, HERO_EQUIP_CHANGED, [this] { screen_.model.equipInfoUpdate(/*announces=*/true); });
    listen(app.events, ARTIFACT_CHANGE_MASTER, [this] {        // an artifact was put on, taken off or upgraded
        vz::playButtonSound(UI_EFFECT_MUSIC::STAR_ITEM_EUQIP); // artifacts sound like star items
        screen_.model.equipInfoUpdate(/*announces=*/true);
    });
}

/// Collects what the notice of the upgrade will say.
void GrowthFeedback::listenToUpgradeTexts()
{
    enum Text : int64_t { TEXT_LUCK = 2338, TEXT_LUCK_MORE = 2350, TEXT_STEPS = 8060, TEXT_MASTER = 8061 };
    listen(app.events, EQUIP_INTENSIFY_EVENT_TXT, [this](const StrengthenText& told) {
        if (told.kind == StrengthenText::LevelUp && told.isOnekey)
            content_.push_back({vz::format(text(TEXT_STEPS), told.cri_hit_times, told.levelup_times, told.level_add)});
        constexpr int64_t USUAL_MULTIPLE = 1; // for refining, `cri_hit_times` is what the experience was multiplied by
        if (told.kind == StrengthenText::LevelUp && told.cri_hit_times > 0)
            title_ = text(TEXT_LUCK) + text(WORD_EXCLAMATION);
        else if (told.kind == StrengthenText::Refine && told.cri_hit_times > USUAL_MULTIPLE)
            title_ = text(TEXT_LUCK_MORE) + text(WORD_EXCLAMATION);
    });
    listen(app.events, HERO_EQUIP_MASTER_CHANGED, [this](const MasterRise& rise) {
        content_.push_back({text(TEXT_MASTER, {text(MASTERY_NAMES[rise.master_type]), rise.curLevel})});
        hasMasteryText_ = true;
    });
    listen(app.events, EQUIP_SHOW_EFFECT,
           [this](const std::string& words) { content_.push_back({.showStr = colored(words), .isRichText = true}); });
    listen(app.events, EQUIP_CLEAR_EVENT_TXT, [this] {
        title_.clear();
        content_.clear();
        hasMasteryText_ = false;
    });
}

/// Compares the hero with what was shown before, and shows the gain if there is one.
void GrowthFeedback::showChanges()
{
    auto hero = screen_.hero();
    auto known = screen_.model.getOldHeroData();
    bool isSameHero = hero && known && known->entry() == hero->entry();
    if (screen_.isCovered() || !isSameHero)
        return;
    HeroModel before(*known);
    // The replies don't say what exactly has happened to an artifact, or whether an awakening was undone.
    if (std::exchange(artifactsChanged_, false))
        compareArtifacts(*hero);
    if (step_.whole == GROWTH::HERO_EQUIP_AWAKEN)
        compareAwakening(before, *hero);
    auto step = std::exchange(step_, {});
    AttrNotice notice{title_, "", screen_.model.getHeroChangedAttrList(*hero), content_};
    if (hasMasteryText_)
        screen_.detail.shakeFirstButton(); // it opens the masteries

    // The next upgrade is compared with the present state.
    screen_.model.setHeroData(*hero);   // notes the masteries
    screen_.model.setOldHeroData(hero); // notes everything else; its event clears `title_` and `content_`

    if (hero->ability() != before.ability())
        present(step, before, *hero, notice);
}

/// By its kind, an upgrade gets the whole screen, a panel, a notice, or only the power that counts up.
void GrowthFeedback::present(const Step& step, const HeroModel& before, const HeroModel& now, AttrNotice notice)
{
    if (step.whole)
        return celebrate(before, now, step.whole);
    auto display = displayOf(step.kind);
    if (display == Display::Panel) {
        AttrStyleType2::show(step.kind, {before, now, notice.content, step.artifactBefore, step.artifactNow});
        return rollPower();
    }
    if (display == Display::PowerOnly || notice.list.empty())
        return rollPower();
    if (now.ability() == screen_.badge.ability())
        return; // an earlier notice has already shown it
    app.attrStyleType1->setHeroInfo(&now);
    bool wasLucky = !notice.title.empty(); // the title says so
    int64_t refined = refinedTo(before, now);
    if (refined && !wasLucky) {
        notice.title = text(WORD_REFINED_STEP, {refined});
        notice.value = text(WORD_SUCCESS);
    }
    app.attrStyleType1->show(notice);
}

/// Finds the artifact that has changed. Usually it is only one. If there are several, an exchange or upgrade counts
/// more than an artifact that was put into an empty slot.
void GrowthFeedback::compareArtifacts(const HeroModel& now)
{
    for (int slot = 0; slot < ARTIFACT_SLOTS; slot++) {
        auto artifact = now.getArtifact(slot);
        if (!artifact)
            continue;
        auto& record = artifact->record;
        auto& old = screen_.model.getOldArtifact(slot);
        if (!old) {
            step_ = {.kind = AttrStyleTYPE::ARTIFACT_SET, .artifactNow = record.entry()};
        } else if (int kind = upgradeOf(*old, record)) {
            step_ = {.kind = kind, .artifactBefore = old->entry(), .artifactNow = record.entry()};
            return;
        }
    }
}

/// An awakening gets the whole screen only when the weapon's look changes.
void GrowthFeedback::compareAwakening(const HeroModel& before, const HeroModel& now)
{
    auto position = awakenedPosition(before, now);
    if (!position) { // an awakening was undone, which is no upgrade
        step_.kind = step_.whole = 0;
        return;
    }
    auto lookOf = [](const msg::HeroEquipRecord& equip) {
        auto row = app.configUtils->getWeaponAwakenConfigByEntry(equip.entry(), equip.awaken_level());
        return row ? row->display_level() : 0;
    };
    bool hasNewLook =
        position == WEAPON_SLOT && lookOf(*now.getEquip(WEAPON_SLOT)) > lookOf(*before.getEquip(WEAPON_SLOT));
    step_.whole = hasNewLook ? GROWTH::HERO_EQUIP_AWAKEN : 0;
}

/// Shows the upgrade on the whole screen; for a new star after its animation.
void GrowthFeedback::celebrate(const HeroModel& before, const HeroModel& now, int whole)
{
    auto open = [this, before, now, whole] {
        auto panel = parent()->add({.z = 999}, vz::make<AttrStyleType3>(now, before, whole));
        panel->setClickHandler([this, owner = ownerRef()] {
            if (owner.expired())
                return;
            screen_.detail.cheer();
            rollPower();
            constexpr int64_t BACK_STEPS[] = {10014, 900070, 900030}; // the tutorial goes on at the back button
            for (int64_t step : BACK_STEPS)
                app.guideModel->check(step);
        });
    };
    if (whole == GROWTH::HERO_UPSTAR)
        screen_.shine(open);
    else
        open();
}

void GrowthFeedback::rollPower()
{
    if (auto hero = screen_.hero())
        screen_.badge.rollTo(hero->ability());
}

}
