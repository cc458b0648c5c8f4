#include "vz/Textures.h"

namespace vz {

Textures& Textures::get()
{
    static Textures textures;
    return textures;
}

void Textures::use(SDL_Renderer* renderer)
{
    if (renderer != renderer_)
        pages_.clear();
    renderer_ = renderer;
}

Region Textures::region(const Picture& picture)
{
    if (!renderer_ || picture.page < 0)
        return {};
    auto& page = pages_[picture.page];
    if (!page.texture) {
        auto pixels = Pictures::get().load(picture.page);
        page.texture = std::make_unique<Texture>(renderer_, pixels.w, pixels.h, pixels.data,
                                                 [number = picture.page] { return Pictures::get().load(number).data; });
    }
    page.used = frame_;
    return {page.texture.get(), picture.area};
}

void Textures::expect(const Picture& picture)
{
    if (renderer_ && !pages_.contains(picture.page))
        Pictures::get().expect(picture.page);
}

void Textures::dropUnused()
{
    Pictures::get().dropExpected();
    std::erase_if(pages_, [this](auto& page) { return frame_ - page.second.used > KEPT_FRAMES; });
}

}
