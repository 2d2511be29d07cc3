# Keeps the folders of src apart: each includes from itself and from those below it, and features reach each other
# through their front doors, "rune/rune.h". Called with SOURCE_DIR, LOWER (the folders below the features, the lowest
# first) and STAMP.
cmake_minimum_required(VERSION 3.25)

set(PRIVATE model/State.h model/rules.h)  # only the model changes the player's state

function(may_include result folder header)
  string(REGEX REPLACE "/.*" "" other ${header})
  list(FIND LOWER ${folder} level)
  list(FIND LOWER ${other} otherLevel)
  set(${result} FALSE PARENT_SCOPE)
  if(other STREQUAL folder
     OR (otherLevel GREATER -1 AND (level EQUAL -1 OR otherLevel LESS level))
     OR (level EQUAL -1 AND header STREQUAL "${other}/${other}.h"))
    set(${result} TRUE PARENT_SCOPE)
  endif()
endfunction()

set(wrong "")
file(GLOB_RECURSE sources RELATIVE ${SOURCE_DIR} ${SOURCE_DIR}/*.h ${SOURCE_DIR}/*.cpp)
list(FILTER sources INCLUDE REGEX "/")  # main.cpp puts everything together
foreach(source ${sources})
  string(REGEX REPLACE "^(features/)?([a-z]+)/.*" "\\2" folder ${source})
  file(STRINGS ${SOURCE_DIR}/${source} lines REGEX "^#include \"[a-z]+/")
  foreach(line ${lines})
    string(REGEX REPLACE "^#include \"([^\"]+)\".*" "\\1" header ${line})
    may_include(good ${folder} ${header})
    if(header IN_LIST PRIVATE AND NOT folder STREQUAL "model")
      set(good FALSE)
    endif()
    if(NOT good)
      string(APPEND wrong "\n  ${source} includes ${header}")
    endif()
  endforeach()
endforeach()
if(wrong)
  message(FATAL_ERROR "Folders include only lower ones, features each other's front door (rune/rune.h):${wrong}")
endif()
file(TOUCH ${STAMP})
