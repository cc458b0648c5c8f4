#include "app/manager/texts.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"

std::string text(int64_t id, const TextArguments& arguments)
{
    return app.configUtils->getLangText(id, arguments).value_or("");
}
