#include "app/views/common/quit.h"
#include "app/manager/App.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/texts.h"
#include "app/views/common/ConfirmDialog.h"

void askToQuit()
{
    enum Text { TEXT_CANCEL = 2003, TEXT_HINT = 14007, TEXT_QUIT = 14008 };
    if (app.vantorsdk->exitGame())
        return;
    vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(TEXT_HINT),
                                            .alertTxt = text(TEXT_QUIT),
                                            .cancelTxt = text(TEXT_CANCEL),
                                            .okFun = [] { app.quit(); }})
        ->open();
}
