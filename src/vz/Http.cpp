#include "vz/Http.h"
#include <curl/curl.h>
#include <fmt/format.h>

namespace vz {

struct Http::Handles
{
    CURLM* multi = curl_multi_init();
    ~Handles() { curl_multi_cleanup(multi); }
};

struct Http::Running
{
    CURLM* multi;
    CURL* easy = curl_easy_init();
    curl_slist* headers = nullptr;
    OwnerRef owner;
    Call call;
    Timer timeout;
    HttpResponse response;
    bool over = false;

    ~Running()
    {
        timeout.stop();
        curl_multi_remove_handle(multi, easy);
        curl_easy_cleanup(easy);
        curl_slist_free_all(headers);
    }
};

Http& Http::get()
{
    static Http http;
    return http;
}

Http::Http()
{
    curl_global_init(CURL_GLOBAL_DEFAULT);
    handles_ = std::make_unique<Handles>();
}

Http::~Http()
{
    requests_.clear();
}

/// Called by the library with each part of a response.
static size_t receive(char* data, size_t, size_t size, void* body)
{
    static_cast<std::string*>(body)->append(data, size);
    return size;
}

void Http::send(const Request& request, OwnerRef owner, Call call)
{
    auto running = std::make_unique<Running>(handles_->multi);
    running->owner = std::move(owner);
    running->call = std::move(call);

    CURL* easy = running->easy;
    for (auto& header : request.headers)
        running->headers = curl_slist_append(running->headers, header.c_str());
    running->headers = curl_slist_append(running->headers, "Expect:"); // or long bodies wait for the server's consent
    curl_easy_setopt(easy, CURLOPT_URL, request.address.c_str());
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, running->headers);
    curl_easy_setopt(easy, CURLOPT_ACCEPT_ENCODING, "gzip");
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L); // otherwise cancelling waits for the name server
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, receive);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &running->response.body);
    curl_easy_setopt(easy, CURLOPT_PRIVATE, running.get());
    if (request.method == "POST") {
        curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
        curl_easy_setopt(easy, CURLOPT_COPYPOSTFIELDS, request.body.data());
    }
    running->timeout = after(request.timeout, [this, late = running.get()] { finish(*late, "no response in time"); });
    curl_multi_add_handle(handles_->multi, easy);
    requests_.push_back(std::move(running));
}

/// Notes how a request has ended: with an error or, if `error` is null, with a response. The next `step` passes the
/// result to the caller.
void Http::finish(Running& request, const char* error)
{
    if (request.over) // the response comes too late: the caller hears that there was none in time
        return;
    long status = 0;
    if (error)
        request.response.error = error;
    else
        curl_easy_getinfo(request.easy, CURLINFO_RESPONSE_CODE, &status);
    request.response.status = static_cast<int>(status);
    request.over = true;
}

void Http::step()
{
    int count = 0;
    curl_multi_perform(handles_->multi, &count);
    while (CURLMsg* message = curl_multi_info_read(handles_->multi, &count)) {
        if (message->msg != CURLMSG_DONE)
            continue;
        char* running = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &running);
        auto result = message->data.result;
        finish(*reinterpret_cast<Running*>(running), result == CURLE_OK ? nullptr : curl_easy_strerror(result));
    }

    // Finished requests leave the list before their callbacks run: these may send the next request.
    std::vector<std::unique_ptr<Running>> over;
    for (auto& request : requests_)
        if (request->over || request->owner.expired())
            over.push_back(std::move(request));
    std::erase(requests_, nullptr);
    for (auto& request : over)
        if (!request->owner.expired())
            request->call(request->response);
}

std::string urlEncode(std::string_view text)
{
    std::string form;
    for (char letter : text) {
        bool plain = std::isalnum(static_cast<unsigned char>(letter)) ||
                     std::string_view("-_.~").find(letter) != std::string_view::npos;
        form += plain ? std::string(1, letter) : fmt::format("%{:02X}", static_cast<uint8_t>(letter));
    }
    return form;
}

}
