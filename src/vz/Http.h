#pragma once
#include "vz/Owner.h"
#include <string>
#include <vector>

namespace vz {

struct HttpResponse
{
    int status = 0; // 0 when there was no response
    std::string body;
    std::string error;

    bool succeeded() const { return status >= 200 && status <= 206; }
};

/// An asynchronous HTTP client. The callback runs in a later step, unless its owner has gone.
class Http : Owner
{
public:
    static Http& get();

    struct Request
    {
        std::string address;
        std::string method = "GET";
        std::vector<std::string> headers = {}; // "Name: value"
        std::string body = {};
        double timeout = 15; // seconds on the app's clock
    };
    using Call = std::function<void(const HttpResponse&)>;
    void send(const Request& request, OwnerRef owner, Call call);

    /// To be called in every step. Runs the callbacks of finished requests.
    void step();
    size_t pending() const { return requests_.size(); }

    Http();
    ~Http() override;

private:
    struct Running;
    void finish(Running& request, const char* error);

    struct Handles;
    std::unique_ptr<Handles> handles_;
    std::vector<std::unique_ptr<Running>> requests_;
};

std::string urlEncode(std::string_view text);

}
