#include "vz/Textures.h"
#include "vz/PageReader.h"

namespace vz {

Textures& Textures::get()
{
    static Textures textures;
    return textures;
}

void Textures::use(SDL_Renderer* renderer)
{
    if (renderer != renderer_) {
        pages_.clear();
        PageReader::get().begin(renderer);
    }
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

void Textures::dropUnused()
{
    PageReader::get().dropExpected();
    std::erase_if(pages_, [this](auto& page) {
        bool isUnused = frame_ - page.second.used > KEPT_FRAMES;
        if (isUnused)
            PageReader::get().drop(page.first);
        return isUnused;
    });
}

}
