#pragma once
#include "app/manager/screens.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/kit.h"
#include "message/campaign.pb.h"
#include "table/stages.pb.h"

namespace campaign {

/// The journey as a map: a chapter's stages along the road, and beside them the stage that was tapped.
class LevelView3 : public BaseView
{
public:
    explicit LevelView3(LevelViewParam param) : param_(param) {}
    void build() override;
    void onFocus() override;

private:
    enum Kind { Normal = 1, Elite };

    void showKinds();
    void chooseKind(int kind);
    int64_t lastStage() const;
    const table::ChapterInfo* chapterAt(int64_t idx) const;
    void showChapter(int64_t idx);
    void refresh();
    void showStage(const table::StageInfo& stage, vz::Vec2 at);
    void showFoot();
    void showBoxes(const table::ChapterInfo& chapter, int64_t stars);

    // --- the stage's panel
    void choose(const table::StageInfo& stage);
    void showFoes(const table::StageInfo& stage);
    void showActions(const table::StageInfo& stage);
    void sweep(const table::StageInfo& stage, int64_t times);
    void reset(const table::StageInfo& stage, int64_t price);

    LevelViewParam param_;
    int kind_ = Normal;
    int64_t chapter_ = 1; // by its place
    int64_t chosen_ = 0;
    vz::Node* map_ = nullptr;
    vz::Node* foot_ = nullptr;
    vz::Node* panel_ = nullptr;
    std::vector<vz::Button*> kinds_;
};

}
