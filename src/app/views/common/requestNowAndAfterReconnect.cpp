#include "app/views/common/requestNowAndAfterReconnect.h"
#include "app/manager/App.h"
#include "app/manager/events/login.h"
#include "app/models/UserModel.h"

void requestNowAndAfterReconnect(vz::Owner& screen, std::function<void()> ask)
{
    ask();
    screen.listen(app.userModel->events, EVENT_LOGIN_SUCCESS, std::move(ask));
}
