# The names of activities are also texts, so that letters can tell them in every language: "tid" with the sum of
# firstActivityName (src/tables/placeNames.h) and the row's id.
# cmake -DCONFIG=folder -DTEXTS=folder -P name_activities.cmake
file(READ ${CONFIG}/activity_list.json activities)
file(READ ${CONFIG}/cn/activity_list.json translations)
string(JSON count LENGTH "${activities}")
math(EXPR last "${count} - 1")
foreach(row RANGE ${last})
  string(JSON id GET "${activities}" ${row} id)
  string(JSON english GET "${activities}" ${row} name)
  string(JSON chinese GET "${translations}" ${id} name)
  math(EXPR number "97000 + ${id}")
  string(APPEND en "tid${number} = ${english}\n")
  string(APPEND cn "tid${number} = ${chinese}\n")
endforeach()
foreach(language en cn)
  file(CONFIGURE OUTPUT ${TEXTS}/${language}/activities.txt CONTENT "${${language}}" @ONLY)
endforeach()
