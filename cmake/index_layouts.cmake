# Writes which layout file has which name: "vaa.csb common/selectNumberView.xml".
# cmake -DLAYOUTS=folder -DINDEX=file -P index_layouts.cmake
file(GLOB_RECURSE layouts RELATIVE ${LAYOUTS} ${LAYOUTS}/*.xml)
list(SORT layouts)
set(index "")
foreach(layout ${layouts})
  file(STRINGS ${LAYOUTS}/${layout} root REGEX "<layout[^>]* file=" LIMIT_COUNT 1)
  if(root MATCHES "file=\"([^\"]+)\"")
    string(APPEND index "${CMAKE_MATCH_1} ${layout}\n")
  endif()
endforeach()
file(CONFIGURE OUTPUT ${INDEX} CONTENT "${index}" @ONLY)
