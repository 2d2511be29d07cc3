# Resources that are made from others, below ${CMAKE_BINARY_DIR}/res.

add_custom_target(resources ALL)

# Every build looks: a layout may have been added, moved or renamed.
add_custom_target(layout_index
  COMMAND ${CMAKE_COMMAND} -DLAYOUTS=${CMAKE_SOURCE_DIR}/res/layouts -DINDEX=${CMAKE_BINARY_DIR}/res/layouts.index
          -P ${CMAKE_SOURCE_DIR}/cmake/index_layouts.cmake)
add_dependencies(resources layout_index)
