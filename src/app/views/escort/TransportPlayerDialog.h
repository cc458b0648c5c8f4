#pragma once
#include "app/models/escort/TransportModel.h"
#include "app/views/common/LayerDialog.h"

namespace escort {

/// Offers another robbery today, for diamonds.
void buyRobbery(const std::shared_ptr<TransportModel>& model);

/// Details of a transport: its owner, the guards, and what a robbery brings.
class TransportPlayerDialog : public LayerDialog
{
public:
    struct Data
    {
        std::string guid;
        int64_t quality = 1, num = 0, level = 0, ability = 0;
        std::string name;
        msg::ClientSimpleLineup lineup;
        int64_t arrives = 0; // server seconds
        bool isSelf = false;
    };
    TransportPlayerDialog(std::shared_ptr<TransportModel> model, Data data);
    void build() override;

private:
    void showGuards();
    void showGains();
    void showRobbery();
    void showTimes();

    std::shared_ptr<TransportModel> model_;
    Data data_;
    Node* card_ = nullptr;
    vz::Label* times_ = nullptr;
};

}
