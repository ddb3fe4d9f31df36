#pragma once

#include "levelplay/board/Piece.h"

// A piece that is remembered for longer than a turn. By the time it is needed it may be back in the pool, or be another
// one that came from there: then it is null.
template <class T>
class PieceReference {
public:
    PieceReference() = default;
    PieceReference(T* piece) : piece(piece), serial(piece ? piece->Serial() : 0) {}

    T* Get() const {
        T* there = piece.Get();
        return there && there->Serial() == serial ? there : nullptr;
    }
    explicit operator bool() const { return Get(); }
    T* operator->() const { return Get(); }

private:
    Handle<T> piece;
    unsigned serial = 0;
};
