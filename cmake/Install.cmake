# The game where a desktop finds it. It looks for its assets above the program, so they keep their places below one
# folder. `./install` brings that first, and then what leads to it.
set(home lib/dabbleroo)
install(TARGETS dabbleroo reminder video DESTINATION ${home}/bin COMPONENT game)
install(DIRECTORY assets/Resources DESTINATION ${home}/assets COMPONENT game)
install(DIRECTORY build/baked/Resources DESTINATION ${home}/build/baked COMPONENT game)
install(FILES build/baked/Resources/Icon.png DESTINATION share/icons/hicolor/256x256/apps RENAME dabbleroo.png
        COMPONENT desktop)

# What names the folder is written while installing: only then is the folder known.
file(STRINGS assets/Resources/Constants.txt scheme REGEX "^GAME_URL_SCHEME ")
string(REPLACE "GAME_URL_SCHEME " "" scheme "${scheme}")
install(CODE "set(home ${home})\nset(scheme ${scheme})" COMPONENT desktop)
install(CODE [[
    set(place "$ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}")
    file(MAKE_DIRECTORY "${place}/bin" "${place}/share/applications")
    file(CREATE_LINK "../${home}/bin/dabbleroo" "${place}/bin/dabbleroo" SYMBOLIC)
    get_filename_component(program "${CMAKE_INSTALL_PREFIX}/${home}/bin/dabbleroo" ABSOLUTE)
    if(program MATCHES "[^A-Za-z0-9/._-]")  # only then: not every desktop understands the quotes
        set(program "\"${program}\"")
    endif()
    file(WRITE "${place}/share/applications/dabbleroo.desktop" "[Desktop Entry]
Type=Application
Name=Dabbleroo
Comment=Free the animals of a village in the sky
Comment[de]=Befreie die Tiere eines Dorfs im Himmel
Exec=${program} --open %u
Icon=dabbleroo
Categories=Game;ArcadeGame;
MimeType=x-scheme-handler/${scheme};
StartupWMClass=dabbleroo
")
    execute_process(COMMAND update-desktop-database "${place}/share/applications")  # else no link finds the game
    file(TOUCH "${place}/share/icons/hicolor")  # else an open desktop may not see the icon
]] COMPONENT desktop)
