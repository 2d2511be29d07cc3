# Resources that are made from others, below ${CMAKE_BINARY_DIR}/res.

add_custom_target(resources ALL)

# Every build looks: a layout may have been added, moved or renamed.
add_custom_target(layout_index
  COMMAND ${CMAKE_COMMAND} -DLAYOUTS=${CMAKE_SOURCE_DIR}/res/layouts -DINDEX=${CMAKE_BINARY_DIR}/res/layouts.index
          -P ${CMAKE_SOURCE_DIR}/cmake/index_layouts.cmake)
add_dependencies(resources layout_index)

# make_resources(folder what): tools/folder.cpp fills res/folder. Quick in every kind of build, since each fresh one
# waits for it.
function(make_resources folder what)
  add_executable(${folder} ${CMAKE_SOURCE_DIR}/tools/${folder}.cpp)
  target_compile_options(${folder} PRIVATE -O3 -fno-sanitize=all)
  target_link_libraries(${folder} PRIVATE Threads::Threads)
  set(made ${CMAKE_BINARY_DIR}/res/${folder})
  add_custom_command(OUTPUT ${made}/made COMMAND ${folder} ${made} COMMAND ${CMAKE_COMMAND} -E touch ${made}/made
                     DEPENDS ${folder} COMMENT "Making ${what}")
  add_custom_target(${folder}_files DEPENDS ${made}/made)
  add_dependencies(resources ${folder}_files)
endfunction()
make_resources(sounds "music and effects")
make_resources(config "the longer tables")
