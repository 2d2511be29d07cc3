// Requests to the account server: where each one goes and what it carries. They hold passwords and tokens, so
// they never go into a log line.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace accountUrlBuilder {

std::string autoRegUrl();
std::string regUrl(std::string_view account, std::string_view pwd);
std::string loginUrl(std::string_view account, std::string_view pwd, int64_t sid);
std::string quickLoginUrl(int64_t sid);
std::string updatePwdUrl(std::string_view account, std::string_view pwd, std::string_view newPwd);
/// The account that belongs to somebody whom an outside service has signed in.
std::string changeAccUrl(std::string_view idToken, int64_t sid);
/// What a game account is bound to.
std::string accountBindingUrl(std::string_view account, int64_t uid);

// ---- other ways in, for editions of the game that sign in elsewhere
std::string loginYjUrl(std::string_view token, int64_t sid);
std::string sdkLoginUrl(std::string_view token, int64_t sid, int64_t pid = 1);
std::string googleLoginUrl(std::string_view idToken, int64_t sid, int64_t pid = 1);

/// `language`: its number in the LANGUAGE table.
std::string serversUrl(std::string_view ver, int64_t language);
std::string serversSourceUrl(std::string_view ver);
/// The roles of an account on all servers.
std::string roleInfosUrl(std::string_view account);
/// The announcement in the player's language.
std::string noticeUrl();

/// `kind`: "checkNick" for names, "checkChat" for free texts, whose reply goes through `checkedText`.
std::string textCheckUrl(std::string_view kind, std::string_view text, std::string_view userId);
std::string checkedText(std::string_view reply);
/// Into the language of the game.
std::string translateUrl(std::string_view text);

}  // namespace accountUrlBuilder
