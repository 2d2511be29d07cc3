# Resources that are made from others, below ${CMAKE_BINARY_DIR}/res.

add_custom_target(resources ALL)

# Every build looks: a layout may have been added, moved or renamed.
add_custom_target(layout_index
  COMMAND ${CMAKE_COMMAND} -DLAYOUTS=${CMAKE_SOURCE_DIR}/res/layouts -DINDEX=${CMAKE_BINARY_DIR}/res/layouts.index
          -P ${CMAKE_SOURCE_DIR}/cmake/index_layouts.cmake)
add_dependencies(resources layout_index)

# Quick in every kind of build, since each fresh one waits for it.
add_executable(sounds ${CMAKE_SOURCE_DIR}/tools/sounds.cpp)
target_compile_options(sounds PRIVATE -O3 -fno-sanitize=all)
target_link_libraries(sounds PRIVATE Threads::Threads)
set(SOUNDS ${CMAKE_BINARY_DIR}/res/sounds)
add_custom_command(OUTPUT ${SOUNDS}/made COMMAND sounds ${SOUNDS} COMMAND ${CMAKE_COMMAND} -E touch ${SOUNDS}/made
                   DEPENDS sounds COMMENT "Making music and effects")
add_custom_target(sound_files DEPENDS ${SOUNDS}/made)
add_dependencies(resources sound_files)

add_executable(map ${CMAKE_SOURCE_DIR}/tools/map.cpp)
target_compile_options(map PRIVATE -O3 -fno-sanitize=all)
set(MAPS ${CMAKE_BINARY_DIR}/res/maps)
add_custom_command(OUTPUT ${MAPS}/made COMMAND map ${CMAKE_BINARY_DIR}/res COMMAND ${CMAKE_COMMAND} -E touch ${MAPS}/made
                   DEPENDS map COMMENT "Making the land")
add_custom_target(map_files DEPENDS ${MAPS}/made)
add_dependencies(resources map_files)
