#include "app/views/common/requestAfterEachLogin.h"
#include "app/manager/App.h"
#include "app/manager/events/login.h"
#include "app/models/UserModel.h"

void requestAfterEachLogin(vz::Owner& screen, std::function<void()> ask)
{
    ask();
    screen.listen(app.userModel->events, EVENT_LOGIN_SUCCESS, std::move(ask));
}
