# The baker stands by itself, and is always fast: it is built without the game's rooms and without sanitizers.
# It comes first, for what is built in the order of these files: so assets are baked while the rooms are compiled.
file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/baker/*.cpp)
list(FILTER sources EXCLUDE REGEX "Test\\.cpp$")
add_executable(baker ${sources})
target_include_directories(baker PRIVATE ${CMAKE_SOURCE_DIR}/tools/baker ${CMAKE_SOURCE_DIR}/src)
# Without debug information all kinds of build make the same program, and so agree on what is baked.
target_compile_options(baker PRIVATE -O2 -g0 -fno-sanitize=all -fomit-frame-pointer -Wall -Wextra -Werror -Wno-missing-field-initializers -Wno-deprecated-declarations)
target_link_options(baker PRIVATE -fno-sanitize=all)
target_link_libraries(baker PRIVATE pugixml::pugixml PkgConfig::RSVG PkgConfig::VORBIS_WRITER PkgConfig::FMT ZLIB::ZLIB OpenSSL::Crypto Threads::Threads)

# All kinds of build share what is baked.
add_custom_target(assets ALL COMMAND baker ${CMAKE_SOURCE_DIR}/assets ${CMAKE_SOURCE_DIR}/build/baked VERBATIM)
