find_package(PkgConfig REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(CURL REQUIRED)
find_package(ZLIB REQUIRED)
find_package(Freetype REQUIRED)
find_package(pugixml REQUIRED)
find_package(Threads REQUIRED)
pkg_check_modules(SCRIPTS REQUIRED fontconfig fribidi)
pkg_check_modules(SDL2 REQUIRED IMPORTED_TARGET sdl2)
pkg_check_modules(SDL2_IMAGE REQUIRED IMPORTED_TARGET SDL2_image)
pkg_check_modules(GLES REQUIRED IMPORTED_TARGET glesv2)
# Not those for films, which know the format, too: they would take 20 MB and a tenth of a second from each start.
pkg_check_modules(VORBIS REQUIRED IMPORTED_TARGET vorbisfile)
pkg_check_modules(VORBIS_WRITER REQUIRED IMPORTED_TARGET vorbisenc vorbis ogg)
pkg_check_modules(PNG REQUIRED IMPORTED_TARGET libpng)
pkg_check_modules(RSVG REQUIRED IMPORTED_TARGET librsvg-2.0)
# Debian builds them with parts under the GPL: it matters to whoever hands out programs that use them.
pkg_check_modules(FILMS REQUIRED IMPORTED_TARGET libavformat libavcodec libswscale libswresample libavutil)
pkg_check_modules(DBUS REQUIRED IMPORTED_TARGET dbus-1)
pkg_check_modules(FMT REQUIRED IMPORTED_TARGET fmt)

# What every room of the game is compiled with.
add_library(house INTERFACE)
target_include_directories(house INTERFACE ${CMAKE_SOURCE_DIR}/src)
target_compile_options(house INTERFACE
    -Wall -Wextra -Werror -Wno-missing-field-initializers
    -Wno-infinite-recursion  # a coroutine that yields itself is no endless call
    -Wno-deprecated-declarations  # std::stable_sort of this library uses one
    -fwrapv -ffp-contract=off)
target_compile_definitions(house INTERFACE _GLIBCXX_ASSERTIONS GLM_FORCE_XYZW_ONLY GLM_ENABLE_EXPERIMENTAL)
target_link_libraries(house INTERFACE PkgConfig::FMT Threads::Threads)
target_link_options(house INTERFACE -fuse-ld=mold)

option(SANITIZE "Check memory and undefined behaviour while running" OFF)
if(SANITIZE)
    target_compile_options(house INTERFACE -fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-omit-frame-pointer)
    target_link_options(house INTERFACE -fsanitize=address,undefined)
endif()

option(FUZZ "Let all code tell the fuzzers where they have been" OFF)
if(FUZZ)
    target_compile_options(house INTERFACE -fsanitize=fuzzer-no-link)
endif()
