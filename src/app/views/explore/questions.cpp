/*
 * Asks two questions about bosses, and first decides whether each needs asking. The offer to share
 * ends without a dialog unless the boss qualifies, and a yes hands him to the model. The reminder
 * stands before the next exploration: it either calls `go` at once or leaves the choice between
 * `go` and `stay` to the dialog.
 */
#include "app/views/explore/questions.h"
#include "app/config/tables.h"
#include "app/manager/constants/words.h"
#include "app/views/common/ConfirmDialog.h"

namespace explore {

using vz::Size;

void offerToShare(const std::shared_ptr<ExploreModel>& model, const ExploreReturn& back, const Boss& boss)
{
    enum : int64_t { TEXT_FOUND = 3163, TEXT_ASK = 3164 };
    bool canShare = model->isMine(boss) && !boss.is_share_friends() && ExploreModel::isAlive(boss);
    if (back.isReplay || !canShare)
        return;
    auto details = bossDetailsOf(boss);
    auto picture = vz::make<vz::Node>(Size{440, 200});
    // showFigure may let a tap open the bestiary; that is switched off here, so that no other view
    // covers the question.
    showFigure(*picture, {.at = {110, 20}}, details, .8f)->touchable = false;
    kit::label(*picture, {.at = {310, 130}}, details.name,
               style::PAPER.sized(25).colored(style::qualityInk(static_cast<int>(details.quality))))
        ->shrinkTo(220);
    kit::label(*picture, {.at = {310, 84}}, text(TEXT_ASK), style::PAPER.sized(20).wrapped(230));
    vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(TEXT_FOUND),
                                            .alertNode = picture,
                                            .cancelTxt = text(WORD_CANCEL),
                                            .okFun =
                                                [model = vz::Ref<ExploreModel>(model), boss] {
                                                    // The answer comes after this function has returned,
                                                    // so the model is tested before use.
                                                    if (model)
                                                        model->share(boss);
                                                }})
        ->open();
}

void remindOfBosses(const ExploreModel& model, std::function<void()> go, std::function<void()> stay)
{
    constexpr int64_t TEXT_MANY_BOSSES = 3153;
    constexpr const char* SILENT_KEY = "_explore_view";
    auto waiting = static_cast<int64_t>(model.getMyFightBossList()); // a count, in spite of its name
    int64_t limit = setting("EXPLORE_BOSS_MAX_NUM");
    // The limit itself already counts as many: with a limit of 5, four waiting bosses let the
    // player go on at once and five bring up the question.
    if (waiting < limit || BaseConfirmDialog::isSilencedToday(SILENT_KEY))
        return go();
    vz::make<StorageKeyConfirm>(ConfirmDialogData{.titleTxt = text(WORD_NOTICE),
                                                  .alertTxt = vz::format(text(TEXT_MANY_BOSSES), waiting, limit),
                                                  .cancelTxt = text(WORD_CANCEL),
                                                  .okFun = std::move(go),
                                                  .closeHandle =
                                                      [stay = std::move(stay)](BaseDialog::Answer answer) {
                                                          // A dialog closed without an answer counts as a no,
                                                          // so `stay` is called then too.
                                                          if (!answer.value_or(false))
                                                              stay();
                                                      }},
                                SILENT_KEY)
        ->open();
}

}
