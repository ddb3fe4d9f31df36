#include "levelplay/board/PieceDatabase.h"

#include <algorithm>

#include "base/Errors.h"
#include "base/Log.h"
#include "base/Text.h"
#include "base/TypeRegistry.h"
#include "engine/assets/Resources.h"
#include "levelplay/board/Piece.h"
#include "ui/UISprite.h"
#include "ui/ZSorter.h"

bool PieceTypeInfo::IsColorValid(MatchFlag color) const {
    return std::ranges::any_of(infoPerColor, [&](const PieceInfo& info) { return info.id.matchFlag == color; });
}
bool PieceTypeInfo::IsRotatable() const { return infoPerColor.front().gamePrefab->IsRotatable(); }
bool PieceTypeInfo::IsAttachment() const { return infoPerColor.front().gamePrefab->IsAttachment(); }

void PieceDatabase::Kind::Describe(Description<Kind>& type) {
    type.Field("type", &Kind::typeName)
        .Field("sprite", &Kind::sprite)
        .Field("colors", &Kind::colors)
        .Field("spriteNames", &Kind::spriteNames)
        .Field("look", &Kind::look)
        .Field("size", &Kind::size)
        .Field("prewarmAmount", &Kind::prewarmAmount);
}
void PieceDatabase::Describe(Description<PieceDatabase>& type) {
    type.Extends<Asset>()
        .Field("specialMatchIds", &PieceDatabase::specialMatchIds)
        .Field("kind", &PieceDatabase::kinds);
}

std::shared_ptr<SceneObject> PieceDatabase::MakePiece(const Kind& kind, const std::string& color) const {
    const TypeInfo* type = TypeRegistry::Find(kind.typeName);
    if (!type || !type->Is(TypeOf<Piece>()) || !type->make) {
        Log::Error("PieceDatabase.xml: there is no piece of the class '{}'", kind.typeName);
        return nullptr;
    }
    auto object = SceneObject::MakeTemplate(kind.typeName + (color.empty() ? "" : ":" + color));
    auto& piece = static_cast<Piece&>(object->Add(*type));
    piece.prewarmAmount = kind.prewarmAmount;
    void* holder = dynamic_cast<void*>(&piece);
    if (const Member* field = type->FindMember(&TypeInfo::fields, "matchColor", holder))
        *static_cast<MatchFlag*>(field->In(holder)) = MatchFlag(color);
    if (const Member* field = type->FindMember(&TypeInfo::fields, "spriteNames", holder))
        *static_cast<std::vector<std::string>*>(field->In(holder)) = kind.spriteNames;
    if (!hasPictures) return object;

    object->Add<UIElement>().SetNewSize(vec2(kind.size), false);
    object->Add<ZSorter>();
    if (!kind.sprite.empty()) {
        auto& sprite = object->Add<UISprite>();
        sprite.SetAtlas(Resources::Load<UIAtlas>("Atlases/Board"));
        sprite.SetSpriteName(Text::Fill(kind.sprite, {color}));
    }
    if (!kind.look.empty()) {
        if (const SceneObject* look = Resources::LoadTemplate(Text::Fill(kind.look, {color})))
            SceneObject::Clone(*look, object.get());
    }
    object->Add<PieceSpriteVisuals>();
    return object;
}

void PieceDatabase::Loaded() {
    std::vector<Piece*> pieces;
    for (const Kind& kind : kinds) {
        for (const std::string& color : kind.colors.empty() ? std::vector<std::string>{""} : kind.colors) {
            const auto made = MakePiece(kind, color);
            if (!made) continue;
            templates.push_back(made);
            pieces.push_back(made->Get<Piece>());
        }
    }
    RebuildFromAssets(pieces);
}

void PieceDatabase::RebuildFromAssets(const std::vector<Piece*>& pieces) {
    pieceTypeInfos.clear();
    for (Piece* piece : pieces) {
        const PieceId id = piece->TypeId();
        auto type = std::ranges::find(pieceTypeInfos, id.typeName, &PieceTypeInfo::typeName);
        if (type == pieceTypeInfos.end()) type = pieceTypeInfos.insert(type, {id.typeName});
        type->infoPerColor.push_back({id, piece});
        type->hasMultipleColors = !id.matchFlag.IsEmpty();
    }
    for (PieceTypeInfo& type : pieceTypeInfos) {
        if (!type.hasMultipleColors) continue;
        for (const std::string& special : specialMatchIds)
            type.infoPerColor.push_back({{type.typeName, special}, nullptr});
    }
}

std::vector<const PieceInfo*> PieceDatabase::AllPieces() const {
    std::vector<const PieceInfo*> all;
    for (const PieceTypeInfo& type : pieceTypeInfos) {
        for (const PieceInfo& info : type.infoPerColor) all.push_back(&info);
    }
    return all;
}

const PieceInfo* PieceDatabase::GetPiece(const PieceId& id) const {
    for (const PieceTypeInfo& type : pieceTypeInfos) {
        if (type.typeName != id.typeName) continue;
        for (const PieceInfo& info : type.infoPerColor) {
            if (info.id.matchFlag == id.matchFlag) return &info;
        }
    }
    return nullptr;
}

const PieceTypeInfo* PieceDatabase::GetPieceType(::Name typeName) const {
    const auto found = std::ranges::find(pieceTypeInfos, typeName, &PieceTypeInfo::typeName);
    return found == pieceTypeInfos.end() ? nullptr : &*found;
}

bool PieceDatabase::MatchFlagIsTokenOnly(MatchFlag color) const {
    return std::ranges::find(specialMatchIds, color.Text()) != specialMatchIds.end();
}
