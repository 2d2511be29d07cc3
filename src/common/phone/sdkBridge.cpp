/*
 * Builds the Java signature for a call to the Android app's side and passes the call on to the
 * phone.
 */
#include "common/phone/sdkBridge.h"

#include "common/notices/feedback.h"
#include "engine/ui/TextId.h"

bool sdkBridge::canShow() const {
  if (!phone_.isAndroid()) showTip("onlyOnPhones"_text);
  return phone_.isAndroid();
}

std::string sdkBridge::call(std::string_view method, std::vector<Value> arguments, Answer answer,
                            std::string_view result) {
  if (!phone_.isAndroid()) return {};
  // A text, a number and a callback, with no result, give "(Ljava/lang/String;II)V". Whatever is
  // not a text is declared as an int.
  std::string signature = "(";
  for (const Value& argument : arguments)
    signature += argument.kind() == Value::Kind::text ? "Ljava/lang/String;" : "I";
  if (answer) signature += "I";  // callbacks travel as numbers
  signature.append(")").append(result);
  return phone_.call({std::string(method), std::move(signature), std::move(arguments), std::move(answer)});
}
