#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/mine/MineLineModel.h"
#include "app/models/mine/MineModel.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/lineup/LineView.h"
#include "table/contests.pb.h"

using vz::Size;

namespace mine {

namespace {

enum Text : int64_t { TEXT_GIVE_UP = 9504351, TEXT_OTHER_TEAM = 9504467, TEXT_IS_AWAY = 9504468 };

}

/// Edits the team for a point. Heroes at the player's other point can't be chosen.
class MineLineView : public lineup::LineView
{
public:
    explicit MineLineView(MineLine line = {}) : LineView({.lineType = line.lineType}), line_(line) {}
    std::any arguments() const override { return MINE_LINE_VIEW.with(line_); }

protected:
    std::shared_ptr<LineModel> createModel() override
    {
        mineLine_ = vz::make<MineLineModel>(line_);
        return mineLine_;
    }

    void addListeners() override
    {
        LineView::addListeners();
        listen(app.events, LINE_SERVER_INIT, &MineLineView::showPointAndOtherTeam);
        listen(app.events, LINE_CHANGE_RESULT_RES, &MineLineView::onLineupSaved);
    }

    battle::BackgroundOptions ground() const override { return {.name = "battle_mine"}; }

    void createHeader() override
    {
        LineView::createHeader();
        if (line_.isFirst)
            kit::button(
                *this, {.at = {size.w - 110, 348}, .z = 7}, text(WORD_MINE_GARRISON), kit::ButtonKind::Yellow,
                [this] { occupiesOnceSaved_ = saveLineInfo(); }, 200);
    }

    void createInfoPanel() override
    {
        LineView::createInfoPanel();
        pointInfo_ = infoPanel()->add<Node>({.anchor = {0, 0}, .z = 10}, infoPanel()->size);
        showPointAndOtherTeam();
    }

    vz::Ptr<lineup::LineHeroIcon> createHeroIcon(const LineHero& hero, lineup::LineHeroIcon::Touched touched) override
    {
        auto icon = LineView::createHeroIcon(hero, std::move(touched));
        if (!mineLine_->isHeroInAnotherTeam(hero.entry))
            return icon;
        icon->card()->gray = true;
        kit::tag(*icon, {.at = {4, icon->size.h - 52}, .anchor = {0, .5f}, .z = 6}, text(TEXT_IS_AWAY), "violet");
        return icon;
    }

    bool canUpHero(const LineHero& hero, bool saysWhyNot, int64_t leaving) override
    {
        if (!mineLine_->isHeroInAnotherTeam(hero.entry))
            return LineView::canUpHero(hero, saysWhyNot, leaving);
        if (saysWhyNot)
            toast(WORD_IN_OTHER_TEAM);
        return false;
    }

    /// Whoever leaves without occupying the point gives it up.
    void onClose() override
    {
        if (!line_.isFirst)
            return LineView::onClose();
        vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(WORD_NOTICE),
                                                .alertTxt = text(TEXT_GIVE_UP),
                                                .cancelTxt = text(WORD_CANCEL),
                                                .okFun =
                                                    [view = vz::Ref<MineLineView>(this)] {
                                                        if (view)
                                                            view->pop();
                                                    }})
            ->open();
    }

    void saveChanges() override
    {
        if (!line_.isFirst) // else the player gives up the point, and keeps the heroes for others
            LineView::saveChanges();
    }

private:
    /// The button that occupies the point first saves the team. Here the server has saved it or refused it.
    void onLineupSaved(bool isSaved)
    {
        bool wantsToOccupy = std::exchange(occupiesOnceSaved_, false);
        if (!wantsToOccupy || !isSaved)
            return;
        mineLine_->requestLineup(); // sends the saved team to the point
        pop();
    }

    /// False when the team is empty; the player is told so.
    bool saveLineInfo()
    {
        if (!checkCanClose())
            return false;
        LineView::saveChanges();
        return true;
    }

    /// Covers the panel on the left, where other line-ups show auras and the team's spell.
    void showPointAndOtherTeam()
    {
        pointInfo_->removeChildren();
        kit::row(*pointInfo_, {.at = pointInfo_->center()}, pointInfo_->size, kit::Row::Blue);
        auto point = app.mineModel ? app.mineModel->getMinePointDataById(line_.mineId) : nullptr;
        if (!point)
            return;
        showYield(*point);
        showOtherTeam();
    }

    void showYield(const MineModel::MinePointData& point)
    {
        Size room = pointInfo_->size;
        kit::label(*pointInfo_, {.at = {18, room.h - 28}, .anchor = {0, .5f}}, text(MineModel::infoOf(point).name()),
                   style::TITLE.sized(22).colored(vz::Color(0xa8f090)));
        auto field = kit::field(*pointInfo_, {.at = {room.w / 2, room.h - 80}}, {room.w - 24, 54});
        kit::label(*field, {.at = {16, 27}, .anchor = {0, .5f}}, text(WORD_MINE_OUTPUT), style::LABEL.sized(18));
        float x = 92;
        for (auto& prize : MineModel::getMineAwardsPerMin(point)) {
            field->add<vz::Sprite>({.at = {x, 27}}, displayInfo(prize).picture)->size = {40, 40};
            auto amount = kit::label(*field, {.at = {x + 24, 27}, .anchor = {0, .5f}}, std::to_string(prize.amount()),
                                     style::LABEL.sized(20));
            x += 66 + amount->size.w;
        }
        kit::label(*field, {.at = {x - 30, 27}, .anchor = {0, .5f}}, text(WORD_MINE_A_MINUTE), style::LABEL.sized(17));
    }

    void showOtherTeam()
    {
        constexpr float HEAD = 84;
        Size room = pointInfo_->size;
        kit::label(*pointInfo_, {.at = {18, room.h - 130}, .anchor = {0, .5f}}, text(TEXT_OTHER_TEAM),
                   style::TITLE.sized(20));
        for (size_t i = 0; i < mineLine_->otherTeam().size(); i++) {
            vz::Vec2 at{62 + 97 * static_cast<float>(i % 3), room.h - 192 - 92 * static_cast<float>(i / 3)};
            if (auto hero = app.role().getHeroByHeroEntry(mineLine_->otherTeam()[i]))
                pointInfo_->add<HeroIcon>({.at = at, .anchor = {.5f, .5f}}, *hero, HEAD);
            else
                kit::field(*pointInfo_, {.at = at}, {HEAD - 12, HEAD - 12}, .8f);
        }
    }

    MineLine line_; // `isFirst`: the player doesn't hold the point yet
    std::shared_ptr<MineLineModel> mineLine_;
    bool occupiesOnceSaved_ = false;
    Node* pointInfo_ = nullptr;
};

static const vz::RegisterScreen<MineLineView> registration{MINE_LINE_VIEW};
}
