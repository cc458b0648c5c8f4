#pragma once
#include "app/manager/WaitLoading.h"
#include "app/manager/events/helper.h"
#include "app/models/ModelBase.h"
#include "vz/geometry.h"
#include <nlohmann/json_fwd.hpp>
#include <set>

/// The feedback board. It has a web service of its own: `app.helperModel`.
class HelperModel : public ModelBase
{
public:
    enum Kind { Suggestion = 1, Bug };
    void reportQuestion(Kind kind, const std::string& content, const std::string& images);
    void requestMyQuestionInfo();
    void requestShowList();
    void acceptReq(int page = 1);
    enum class Vote { Up, Down };
    void upOrDownReq(int64_t question, Vote vote);
    void uploadImg(const std::string& file);
    void openSubmitPanel() { app.events.dispatch(OPEN_SUBMIT_QUESTION_PANEL_EVENT); }

    enum PictureSize { Thumbnail = 1, Medium, Full };
    /// Calls back with the file of a picture, which is downloaded unless the device has it.
    void loadImg(const std::string& name, PictureSize size, std::function<void(const std::string& file)> call);

    struct RenderInfo
    {
        std::string label;
        vz::Color color;
        float height = 0; // height of the row
        std::string description;
    };
    static RenderInfo getRenderInfoByStatus(int64_t status);

private:
    using Form = std::vector<std::pair<std::string, std::string>>;
    using Call = std::function<void(const nlohmann::json& reply)>;
    Form identityForm() const;
    /// Blocks all touches until the reply, for three seconds at most. A later one still counts; without any, neither
    /// function is called.
    void httpReq(const std::string& path, const std::string& body, const Call& accepted, const Call& refused = {},
                 const std::vector<std::string>& headers = {});
    void requestList(const std::string& path, const Form& form, const vz::Event<HelperQuestions>& event);
    void endWait();
    static std::string toHttpString(const Form& form);

    WaitLoading sign_;
    vz::Timer waiting_;
    std::set<int64_t> voted_; // ids of posts
};
