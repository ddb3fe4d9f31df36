#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "levels/PieceId.h"
#include "runtime/SingletonAsset.h"

class Piece;

// A kind of piece in one colour, and the template that is copied for it. Placeholder colours have none.
struct PieceInfo {
    PieceId id;
    Piece* gamePrefab = nullptr;
};

struct PieceTypeInfo {
    Name typeName;
    bool hasMultipleColors = false;
    std::vector<PieceInfo> infoPerColor;

    bool IsColorValid(MatchFlag color) const;
    bool IsRotatable() const;
    bool IsAttachment() const;
};

// The catalogue of all pieces. Resources/PieceDatabase.xml lists the kinds with their colours and pictures.
class PieceDatabase final : public SingletonAsset<PieceDatabase> {
public:
    static constexpr std::string_view resourcePath = "PieceDatabase";

    // One line of the file. In the name of a sprite {0} stands for the colour. A class that has fields of these names
    // gets them set, too.
    struct Kind {
        static void Describe(Description<Kind>& type);
        std::string typeName, sprite;
        std::vector<std::string> colors, spriteNames;
        std::string look;  // a template with more than a sprite, which is copied into the piece
        float size = 50;
        int prewarmAmount = 0;
    };

    static void Describe(Description<PieceDatabase>& type);
    // Makes pieces without pictures, which are quicker, for runs that nobody watches.
    static void UseWithoutPictures() { hasPictures = false; }

    std::vector<const PieceInfo*> AllPieces() const;
    const std::vector<PieceTypeInfo>& AllPieceTypes() const { return pieceTypeInfos; }
    const PieceInfo* GetPiece(const PieceId& id) const;  // null when there is none
    const PieceTypeInfo* GetPieceType(::Name typeName) const;
    bool MatchFlagIsTokenOnly(MatchFlag color) const;

    void RebuildFromAssets(const std::vector<Piece*>& templates);
    void Loaded() override;

private:
    std::shared_ptr<SceneObject> MakePiece(const Kind& kind, const std::string& color) const;

    static inline bool hasPictures = true;
    std::vector<Kind> kinds;
    std::vector<PieceTypeInfo> pieceTypeInfos;
    std::vector<std::string> specialMatchIds;
    std::vector<std::shared_ptr<SceneObject>> templates;
};
