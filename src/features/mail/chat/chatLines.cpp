/*
 * Turns the kept messages into lines that the chat can draw. linesOf picks the list of a channel,
 * linesFrom walks it, and a lineFrom for each kind of message fills in the speaker's details and
 * leaves the words to setWords. The system channel goes its own way and builds its lines from the
 * client's notices. Nothing is cached: each call makes the lines anew from the current state.
 */
#include "mail/chat/chatLines.h"

#include "common/Client.h"
#include "common/notices/noticeTexts.h"
#include "common/text/Markup.h"
#include "common/text/emojiText.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/chat.h"
#include "model/state/alliance.h"
#include "model/state/chat.h"
#include "model/text.h"
#include "rules/court.h"

namespace {

/// Such lines lead to the places that they name.
bool isNotice(int64_t id) {
  constexpr int64_t blueTrumpet = 901, purpleTrumpet = 903;
  return isAllianceNotice(id) || id == blueTrumpet || id == purpleTrumpet;
}
bool callsToArms(int64_t id) {
  constexpr int64_t calls[] = {NOTICE_RALLY_AGAINST_CITY,     NOTICE_RALLY_AGAINST_FORT,
                               NOTICE_RALLY_AGAINST_MONSTERS, NOTICE_RALLY_TO_WIN_BACK,
                               NOTICE_FORT_ATTACKED,          NOTICE_RALLY,
                               NOTICE_RALLY_NEEDS_SOLDIERS,   NOTICE_RALLY_LEAVES};
  return std::ranges::find(calls, id) != std::end(calls);
}

/// A text that stands alone comes as a list as well.
Value piecesOf(const Value& content) { return content.items().size() ? content : Value::list({content}); }

// The order of the cases decides: a voice message wins over everything, then a notice with links,
// then other words of the system, and the rest is treated as a player's words. Only that last case
// fills speech.text, with the emoji marks taken out.
void setWords(ChatLine& line, const Value& content, const Value& voice, int64_t noticeId) {
  const Value pieces = piecesOf(content);
  if (voice["voiceid"].toText().size()) {
    line.speech.markup = wordsOf(formatText("voiceMessageS"_text, voice["seconds"]));
  } else if (isNotice(noticeId)) {
    line.speech.markup = linkifyRichText(buildNoticeText(pieces, noticeId));
  } else if (line.uid == 0) {
    line.speech.markup = wordsOf(Markup::plain(buildNoticeText(pieces, noticeId, true)), "ffd98c");
  } else {
    line.speech.text = emojiText::stripEmojiMarks(buildNoticeText(pieces));
    // The first piece has to be exactly "@" and the player's name; if it holds more than that, the
    // line keeps the usual colour.
    const bool calls = !line.speech.mine && pieces[0].toText() == "@" + user().name;
    line.speech.markup = wordsOf(buildNoticeText(pieces), calls ? "8fd0ff" : "f2ead8");
  }
}

/// "S7[TIDE][Leader]"
std::string tagOf(const std::string& server, const std::string& alliance, int64_t rank) {
  // An empty alliance or a rank of 0 leaves no brackets behind.
  std::string tag = server;
  if (!alliance.empty()) tag += "[" + alliance + "]";
  if (rank > 0) tag += "[" + me::degreeName(rank) + "]";
  return tag;
}

ChatLine lineFrom(const chatMsgData& said) {
  // The test for a uid other than 0 keeps system lines from passing as the player's own while
  // user().uid is 0 as well. Dates are divided from milliseconds to seconds: 1500 becomes 1.5.
  ChatLine line{.speech = {.name = said.name,
                           .alliance = tagOf(said.camp, said.shorName, said.degree),
                           .mine = said.uid && said.uid == user().uid,
                           .head = said.head.toInt(said.uid > 0),
                           .flag = said.shorName.empty() ? 0 : said.nationIcon,
                           .title = said.title,
                           .vip = said.vip,
                           .office = said.worldDegree > 0 ? officeName(said.worldDegree) : "",
                           .time = double(said.date) / 1000},
                .uid = said.uid,
                .allianceName = said.familyName,
                .power = said.fightNum,
                .image = said.image,
                .rally = callsToArms(said.noticeId)};
  if (said.uid == 0 && said.name.empty()) line.speech.name = "system"_text;
  setWords(line, said.content, said.voice, said.noticeId);
  return line;
}

ChatLine lineFrom(const trumpetMsgData& said) {
  // A trumpet without a uid gets -1, because 0 would make setWords treat it as the system's.
  ChatLine line{.speech = {.name = said.name,
                           .alliance = tagOf(said.sn, said.shorName, said.degree),
                           .mine = said.uid && said.uid == user().uid,
                           .office = said.worldDegree > 0 ? officeName(said.worldDegree) : "",
                           .time = double(said.date) / 1000},
                .uid = said.uid ? said.uid : -1,
                .allianceName = said.familyName};
  setWords(line, said.content, said.voice, 0);
  return line;
}

template <class Said>
std::vector<ChatLine> linesFrom(const std::vector<std::shared_ptr<const Said>>& channel) {
  std::vector<ChatLine> lines;
  for (const auto& said : channel) {
    lines.push_back(lineFrom(*said));
    // translateTxt is part of the message, so its address is handed over together with the shared
    // pointer.
    lines.back().speech.translation = {said, &said->translateTxt};
  }
  return lines;
}

}  // namespace

std::vector<ChatLine> linesOf(Channel channel) {
  switch (channel) {
    case Channel::world:
      return linesFrom(chatState().msgWorldInfo);
    case Channel::alliance:
      // Without an alliance the result is empty, even if msgFamilyInfo still holds messages.
      return allianceState().familyUid ? linesFrom(chatState().msgFamilyInfo) : std::vector<ChatLine>();
    case Channel::camp:
      return linesFrom(chatState().msgCampInfo);
    case Channel::cross:
      return linesFrom(chatState().msgCrossInfo);
    case Channel::trumpet:
      return linesFrom(chatState().msgTrumpetInfo);
    case Channel::system:
      break;
  }
  std::vector<ChatLine> lines;
  const auto& notices = client().notices.list();
  // Runs backwards to put the oldest first, since this list has the newest in front.
  for (auto notice = notices.rbegin(); notice != notices.rend(); ++notice)
    lines.push_back({.speech = {.name = "system"_text,
                                .time = double(notice->time) / 1000,
                                .markup = linkifyRichText(buildInforText(*notice))}});
  return lines;
}
