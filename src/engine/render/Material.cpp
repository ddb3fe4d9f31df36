#include "engine/render/Material.h"

void Material::Describe(Description<Material>& type) {
    type.Extends<Asset>()
        .Field("shader", &Material::shader)
        .Field("texture", &Material::texture)
        .Field("textureOffset", &Material::textureOffset)
        .Field("queue", &Material::queue)
        .Field("colors", &Material::colors)
        .Field("numbers", &Material::numbers);
}

Material::Material(std::string shader, std::shared_ptr<Texture> texture)
    : shader(std::move(shader)), texture(std::move(texture)) {}

std::shared_ptr<Material> Material::Copy() const {
    auto copy = std::make_shared<Material>(shader, texture);
    copy->textureOffset = textureOffset;
    copy->queue = queue;
    copy->colors = colors;
    copy->numbers = numbers;
    return copy;
}
