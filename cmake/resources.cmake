# Resources that are made from others, below ${CMAKE_BINARY_DIR}/res.

add_custom_target(resources ALL)

# Every build looks: a layout or a text may have been added, moved or renamed.
add_custom_target(layout_index
  COMMAND ${CMAKE_COMMAND} -DLAYOUTS=${CMAKE_SOURCE_DIR}/res/layouts -DINDEX=${CMAKE_BINARY_DIR}/res/layouts.index
          -P ${CMAKE_SOURCE_DIR}/cmake/index_layouts.cmake)
add_dependencies(resources layout_index)

add_custom_target(activity_names
  COMMAND ${CMAKE_COMMAND} -DCONFIG=${CMAKE_SOURCE_DIR}/res/config -DTEXTS=${CMAKE_BINARY_DIR}/res/text
          -P ${CMAKE_SOURCE_DIR}/cmake/name_activities.cmake)
add_dependencies(resources activity_names)

add_custom_target(texts COMMAND ${CMAKE_SOURCE_DIR}/cmake/check_texts.sh ${CMAKE_SOURCE_DIR})
add_dependencies(resources texts)

# make_resources(name folder what files...): the program tools/name.cpp, or what stands in tools/name, fills that folder of
# the resources, from those files. It does so as soon as it is linked, while all else is still being compiled.
# Quick in every kind of build, since each fresh one waits for it.
function(make_resources name folder what)
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/${name}.cpp ${CMAKE_SOURCE_DIR}/tools/${name}/*.cpp)
  add_executable(${name} ${sources})
  target_compile_options(${name} PRIVATE -O3 -fno-sanitize=all)
  target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR}/tools)
  target_link_libraries(${name} PRIVATE PkgConfig::LIBRARIES Threads::Threads)
  set_target_properties(${name} PROPERTIES LINK_DEPENDS "${ARGN}")
  add_custom_command(TARGET ${name} POST_BUILD COMMAND ${name} ${CMAKE_BINARY_DIR}/res/${folder} ${ARGN}
                     COMMENT "Making ${what}")
  add_dependencies(resources ${name})
endfunction()
make_resources(sounds sounds "music and effects")
make_resources(config config "the longer tables")
make_resources(map "" "the land")
make_resources(buildings art "the city's buildings")
make_resources(ground art "the city's ground" ${CMAKE_SOURCE_DIR}/res/layouts/city/mapLayer.xml)
make_resources(landscape art "the world's land")
make_resources(places art "what stands on it")
make_resources(figures art "who is met there")
make_resources(ships art "the warships and their sea")
make_resources(scenes art "the grounds of small scenes")
make_resources(campaign art "the regions of the line battles")
