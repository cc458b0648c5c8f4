#pragma once
#include "app/views/common/kit.h"

namespace table {
class ChapterInfo;
class DailyChapterInfo;
}

namespace campaign {

/// The map's lower bar: the present chapter with its star boxes; or the towers of daily stages with the challenges
/// left.
class BottomInfoPanel : public vz::Node
{
public:
    explicit BottomInfoPanel(float width);
    void build() override;

    /// Shows the chapter of this stage, or else the furthest one; for daily stages, the tower that was chosen last.
    void updateListByType(int64_t kind, int64_t stage);
    void refresh();
    /// The button of the first star box that can be claimed; null without one. The tutorial points at it.
    vz::Node* getCanAwardBox() const { return claimableBox_.get(); }
    void comeAction(std::function<void()> arrived); // slides in
    void backAction();                              // slides out

    std::function<void(int64_t chapter)> onChapter;

    static constexpr float HEIGHT = 80;

private:
    void choose(int64_t chapter);
    void showLineUp();

    // --- the road
    const table::ChapterInfo* chapterAt(int64_t idx) const;
    void showChapter();
    void addArrow(const table::ChapterInfo& chapter, bool isForward);
    void showBoxes(const table::ChapterInfo& chapter);
    void addBox(const table::ChapterInfo& chapter, int box, vz::Vec2 at);

    // --- daily resources
    void showTowers();
    void addTower(const table::DailyChapterInfo& tower, float x);
    void showChallenges();

    int64_t kind_ = 0;
    int64_t chapter_ = 0;
    vz::Node* content_ = nullptr;
    vz::Ref<vz::Node> claimableBox_;
};

}
