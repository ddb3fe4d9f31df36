#include "levelplay/cannon/Trajectory.h"

#include <array>
#include <limits>

#include "levelplay/board/Intersect2D.h"
#include "levelplay/board/PieceTypes.h"

namespace {

constexpr float segmentLength = 10000;
constexpr int maxReflections = 24;

// A point at which a segment of the way could end.
struct Candidate {
    vec2 point{0}, normal{0};
    Tile tile;
    bool reflects = false;
};

class Nearest {
public:
    explicit Nearest(vec2 start) : start(start) {}
    void Offer(const Candidate& candidate) {
        const vec2 way = candidate.point - start;
        const float distance = glm::dot(way, way);
        if (distance >= bestDistance) return;
        best = candidate;
        bestDistance = distance;
    }
    Candidate best;

private:
    vec2 start;
    float bestDistance = std::numeric_limits<float>::infinity();
};

}  // namespace

vec2 Trajectory::ClampToBottom(vec2 position, vec2 direction, float bottom) {
    return {position.x + (bottom - position.y) / direction.y * direction.x, bottom};
}

std::vector<vec2> Trajectory::CalculateTrajectoryHits(GameBoard& board, vec2 origin, vec2 direction, Tile& hitTile,
                                                      std::vector<Tile>& bounces) {
    const float halfWidth = (board.Size().x - board.TileSize) * 0.5f,
                wallBottom = -3000 - (board.Size().y - board.TileSize), top = -board.GetTrimmedTop();
    std::vector<vec2> points;
    bounces.clear();
    hitTile = Tile::Invalid;
    vec2 start = origin;
    for (int reflections = 0; reflections <= maxReflections; ++reflections) {
        const vec2 end = start + direction * segmentLength;
        Nearest nearest(start);
        Candidate found;
        if (FindTileCollision(board, start, end, found.tile, found.point, found.normal)) {
            found.reflects = IsExactly<BumperPiece>(*found.tile.GetPiece());
            nearest.Offer(found);
        }
        vec2 met;
        if (Intersect2D::LineSegmentsIntersect(start, end, {-halfWidth, top}, {halfWidth, top}, met))
            nearest.Offer({met, {0, -1}, board.GetClosest(met, board.TileSize)});
        if (Intersect2D::LineSegmentsIntersect(start, end, {-halfWidth, wallBottom}, {-halfWidth, 0}, met))
            nearest.Offer({met, {1, 0}, Tile::Invalid, true});
        if (Intersect2D::LineSegmentsIntersect(start, end, {halfWidth, wallBottom}, {halfWidth, 0}, met))
            nearest.Offer({met, {-1, 0}, Tile::Invalid, true});

        const auto& [point, normal, tile, reflects] = nearest.best;
        bounces.push_back(reflects ? tile : Tile::Invalid);
        if (glm::dot(normal, normal) < 1e-10f || point.y < origin.y) {
            points.push_back(ClampToBottom(start, direction, origin.y));
            hitTile = Tile::Invalid;
            return points;
        }
        points.push_back(point);
        hitTile = tile;
        if (!reflects) return points;
        direction -= 2 * glm::dot(direction, normal) * normal;
        start = point + normal;
    }
    return points;
}

bool Trajectory::FindTileCollision(GameBoard& board, vec2 a0, vec2 a1, Tile& hitTile, vec2& point, vec2& normal) {
    hitTile = Tile::Invalid;
    point = normal = vec2(0);
    float best = std::numeric_limits<float>::max();
    for (const int index : board.OccupiedTileIndexes()) {
        const auto* piece = static_cast<const TWPiece*>(board.MainPieceAt(index));
        vec2 n, p;
        if (!piece || !IntersectWithPiece(*piece, board, a0, a1, n, p)) continue;
        const float distance = glm::dot(p - a0, p - a0);
        if (distance >= best) continue;
        point = p;
        normal = n;
        hitTile = board.GetTile(index);
        best = distance;
    }
    return hitTile.IsValid();
}

bool Trajectory::IntersectWithPiece(const TWPiece& piece, GameBoard& board, vec2 a0, vec2 a1, vec2& normal,
                                    vec2& point) {
    const vec2 center(board.GetTilePosition(piece.TileIndex()));
    if (!IsExactly<BumperPiece>(piece)) {
        if (!Intersect2D::ClosestCircleLineIntersection(a0, a1, center, board.TileSize * 0.5f + 0.1f, point))
            return false;
        normal = glm::normalize(point - center);
        return true;
    }
    const float half = board.TileSize * 0.5f;
    const quat rotation = piece.Owner().LocalRotation();
    std::array<vec2, 4> corners{vec2(-half, -half), vec2(half, -half), vec2(half, half), vec2(-half, half)};
    for (vec2& corner : corners) corner = center + vec2(rotation * vec3(corner, 0));
    float best = std::numeric_limits<float>::max();
    for (std::size_t i = 0; i < 4; ++i) {
        vec2 met;
        if (!Intersect2D::LineSegmentsIntersect(a0, a1, corners[i], corners[(i + 1) % 4], met) ||
            glm::distance(met, a0) >= best)
            continue;
        const vec2 edge = corners[i] - corners[(i + 1) % 4];
        best = glm::distance(met, a0);
        point = met;
        normal = glm::normalize(vec2(-edge.y, edge.x));
    }
    return best < std::numeric_limits<float>::max();
}
