#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/login.h"
#include "app/models/battle/Fights.h"
#include "app/views/common/ConfirmDialog.h"

namespace {

class NewDayDialog : public BaseConfirmDialog
{
public:
    static constexpr int64_t TEXT_NEW_DAY = 14002;

    NewDayDialog()
        : BaseConfirmDialog({.titleTxt = text(WORD_TIP), .alertTxt = text(TEXT_NEW_DAY), .closeHandle = [](Answer) {
                                 if (!isFighting()) // it may have begun meanwhile
                                     app.scene->openView(HOME_VIEW);
                             }})
    {}

    void build() override
    {
        constexpr int ABOVE_ALL_OTHERS = 9999999;
        BaseConfirmDialog::build();
        showOkOnly();
        resetBtnPos();
        setPriority(ABOVE_ALL_OTHERS);
    }
};

const vz::RegisterScreen<NewDayDialog> registration{NEW_DAY_DIALOG};
}
