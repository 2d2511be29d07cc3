/*
 * Asks the translation service over HTTP, joins the translated pieces with line breaks and passes
 * them on without HTML entities. A failed request and a refusal by the service both end in `fail`,
 * which shows a tip before it calls `failed`.
 */
#include "common/text/translate.h"

#include "common/accountUrls.h"
#include "common/network.h"
#include "common/notices/feedback.h"
#include "common/text/replaced.h"

/// The services answer as if for a web page.
static std::string withoutEntities(std::string text) {
  // "&amp;" has to come last: "&amp;lt;" stands for a typed "&lt;", and undoing the ampersand
  // first would turn it into "<".
  for (const auto& [entity, sign] :
       {std::pair{"&quot;", "\""}, {"&#39;", "'"}, {"&lt;", "<"}, {"&gt;", ">"}, {"&amp;", "&"}})
    text = replaced(std::move(text), entity, sign);
  return text;
}

HttpRequest translate(const std::string& text, Owned<void(const std::string&)> done, Owned<void()> failed) {
  const auto fail = [failed](const std::string& why) {
    showTip(why.empty() ? "netErrorText"_text : why);
    failed();
  };
  return me::httpGetJson(accountUrlBuilder::translateUrl(text), ownerless([done, fail](const Value& reply) {
                           // A list of pieces on success; otherwise its text is the reason shown.
                           const Value& result = reply["result"];
                           std::string translated;
                           for (const Value& piece : result.items())
                             translated += (translated.empty() ? "" : "\n") + piece["dst"].toText();
                           reply["success"].toBool() && !translated.empty()
                               ? done(withoutEntities(translated))
                               : fail(result.toText());
                         }),
                         ownerless([fail] { fail(""); }));
}
