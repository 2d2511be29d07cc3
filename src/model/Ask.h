#pragma once

/// What a message may set off in other parts of the game, named after the window or operation that answers.
/// Who answers, or whether anybody does at the moment, is not the asker's concern.
enum class Ask : int {
  // ---- connection and restart
  reconnected,  // the player is signed in again, and his state is back
  hideNetInterrupt,
  showNetInterrupt,
  loadBackMenu,  // back to the login screen
  restart,       // a new sign-in from the beginning; this one ends with the frame

  // ---- phone and its store
  isAndroid,      // -> true or false
  getMetaData,    // key -> the manifest's text
  setUserId,      // uid
  reportLevel,    // level of the town centre
  reportPayment,  // amount as text
  reportGuideStep,
  setProductList,  // the offers as JSON
  initStoreProducts,
  pay,  // mode
  closePayView,
  askGoRecharge,  // 0 gems, 1 paid gems

  // ---- what the player keeps on this machine
  markUnlockedBuildings,
  getNewTaskFlag,  // task id -> 0 or 1
  setNewTaskFlag,  // {id, value}

  // ---- effects
  playWordEffect,    // {word, height: points above the middle of the screen}
  showRewardPopup,   // list of {defId, itemNum, needColorLayer}
  flyRewardIcons,    // list of [item id, count]
  playCardDrawAnim,  // list of runes with cfgId
  showFightPower,    // {from, to}
  floatText,         // text

  // ---- notices
  pushNotice,         // {num, plv, txt}
  addInforNotice,     // {id, txt, live}
  showNoticeTips,     // content of ROLE_NOTICE
  showNoticeWithCfg,  // content of ROLE_NOTICE
  showNoticeByTp,     // a trumpet line
  buildNoticeList,    // list of notices -> list of {str, time}

  onFunctionUnlocked,  // a ButtonId, before it is among newBtnIDs
  refreshUnlockedButtons,

  // ---- windows
  openSingleActivityView,  // activity id, or nothing: what the store offers
  openPushedGifts,         // list of gifts
  openExpchageLayer,       // paid gems for gems
  soldierInfoLayer,        // {soldier, num, title} -> whether it was shown
  Layer_RoleUpgrade,       // {lv, level}: the level before and after
  ChapterRewardView,       // {id, rewards: as showRewardPopup takes them}
  taskCaphterAni,          // chapter id
  familyCityMoveView,
  familyCityMoveSuccess,  // content of ROLE_FAMILY_MOVE_CITY
  familyCityMoveTips,     // content of ROLE_COMPEL_MOVE_CITY, or nothing
  holeLandLayer,          // content of MSG_HOLELAND_INFO
  GameStage,              // a stage record
  updateStage,            // the same for the open stage
  exileNotice,            // the city is moved away; loads it again
  leftAlliance,           // closes its windows
  newBookItemTip,         // uid of a book item
  closeNewBookItemTip,    // uid of a book item

  // ---- city, if it is there
  hideMenu,     // of the building options
  cancelState,  // plot of a job that was called off
  showGainBtn,  // plot
  showCaptiveBtn,
  showHelpAllBtn,
  voyagesOver,  // a warship is back in the harbour
  hideHelpBtn,  // together with the captive button
  openHongBao,  // whether the rain is shown
  openTaxMenu,  // the options of the town centre with the tax
  closeHongBao,

  // ---- world map, if it is there
  clearSignPoints,
  addSignPoint,     // {x, y, name}
  removeSignPoint,  // {x, y}
  clearAllianceMarks,
  addAllianceMark,     // {x, y, type, name, read}
  removeAllianceMark,  // {x, y}
  readAllianceMark,    // {x, y, read}
  jumpToPoint,         // {x, y}; closes what lies over it
  refreshRally,        // the one that is shown was full

  // ---- to the cross server and back
  loadBattleNetWorldMap,
  showCrossWorldMap,
  openCityLoading,
};
