#include "common/placeholder.h"
#include "mail/mail.h"

void openMail() { openPlaceholder("mailview", "tid08145"); }
void openChat() { openPlaceholder("weChatView", "tid08146"); }
void openEvents() { openPlaceholder("EventInforView", "tid93960"); }
void openLetter(int64_t, const std::string&) { openPlaceholder("sendMailCell", "tid30006"); }
