/*
 * Builds request URLs from one shared base address, which must be set first.
 */
#include "app/manager/service.h"

static std::string service;

std::string getGMURL(std::string_view key)
{
    // No slash is added after the base: "base/" and "server" give "base/server/".
    return service + std::string(key) + "/";
}

void setWebService(std::string address)
{
    service = std::move(address);
}
