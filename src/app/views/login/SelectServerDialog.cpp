#include "app/views/login/SelectServerDialog.h"
#include "app/manager/App.h"
#include "app/manager/screens/login.h"
#include "app/models/UserModel.h"
#include "app/views/common/kit.h"
#include "vz/GridView.h"

namespace {

const vz::RegisterScreen<SelectServerDialog> registration{SELECT_SERVER_DIALOG};
}

SelectServerDialog::SelectServerDialog() : BaseDialog({560, 346}) {}

void SelectServerDialog::build()
{
    BaseDialog::build();
    kit::panel(*this, {.at = center(), .z = -2}, size);
    auto list = add<vz::GridView<ServerInfo>>(
        {.at = {28, 34}}, vz::GridOptions{.view = {504, 270}, .columns = 2, .gap = {10, 5}, .margin = {10, 20, 10, 20}},
        [this](const ServerInfo& server, int) {
            bool isMine = server.server_id == app.userModel->getServerId();
            auto button =
                vz::make<vz::Button>(vz::Button::Options{.picture = isMine ? "ui/btn_small_yellow" : "ui/btn_small",
                                                         .size = {232, 50},
                                                         .title = server.server_name,
                                                         .style = isMine ? style::YELLOW_BUTTON : style::BLUE_BUTTON});
            button->label()->shrinkTo(200, 12);
            button->onClick = [this, server] {
                app.userModel->setSelectServer(server);
                close();
            };
            return button;
        });
    list->fill(app.userModel->getServers());
}
