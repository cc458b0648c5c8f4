#pragma once
#include "app/manager/Resumable.h"
#include "app/manager/events/campaign.h"
#include "app/manager/screens/campaign.h"
#include "app/models/campaign/LevelModel.h"
#include "app/views/campaign/SweepPanel.h"
#include "app/views/common/BaseView.h"
#include "vz/TabGroup.h"

namespace campaign {

class BottomInfoPanel;
class ChapterGround;
class StageDetailPanel;
class StageScrollPanel;

/// The campaign's map: the stages of a chapter along a road, the details of the chosen one beside them, and the
/// chapters with their star boxes below. Daily stages look alike, with towers instead of chapters.
class LevelView3 : public BaseView, public Resumable
{
public:
    explicit LevelView3(LevelViewParam param) : param_(param) {}
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;
    std::any arguments() const override;

private:
    int64_t initialKind() const;
    void showHeader();
    void slideTop(bool in);
    void showTabs();
    void showLevel();
    void showDots();
    void addParts();
    void listenToPlayer();
    void listenToReplies();
    bool isDaily() const { return kind_ == LevelModel::Daily; }

    void showKind(int64_t kind);
    void showTower();
    void showGround(int64_t background);
    void showChapter(int64_t chapter);
    void lookAt(float x);
    void refresh();
    void refreshSoon();

    void fight(const msg::StageChallengeRes& reply);
    void showClears(const msg::StageRecordRes& clears);
    void showSweep(const StageSweep& sweep);
    bool countWantedItem(const StageSweep& sweep);
    void showBox(const msg::StageChapterRewardRes& reply);
    void announceChapter(const std::string& words);
    void setGuidePoints();
    void continueTutorial();

    LevelViewParam param_;
    int64_t kind_ = 0;
    int64_t wanted_ = 0; // the stage to show first
    vz::Timer refreshing_;
    bool isNew_ = true;
    ChapterGround* ground_ = nullptr; // null for daily stages
    int64_t background_ = 0;
    vz::TabGroup<int64_t>* tabs_ = nullptr;
    vz::Node* level_ = nullptr;
    StageScrollPanel* map_ = nullptr;
    StageDetailPanel* details_ = nullptr;
    BottomInfoPanel* footer_ = nullptr;
    vz::Ref<SweepPanel> sweep_;
    std::string waitingTip_; // shown after the celebration of a new level
};

}
