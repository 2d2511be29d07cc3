/*
 * Opens a placeholder for each of the windows for mail, chat and events. writeMailTo makes no use
 * of its argument.
 */
#include "common/placeholder.h"
#include "mail/mail.h"

void openMail() { openPlaceholder("mailview", "tid08145"); }
void writeMailTo(const std::string&) { openPlaceholder("sendMailCell", "tid08145"); }
void openChat() { openPlaceholder("weChatView", "tid08146"); }
void openEvents() { openPlaceholder("EventInforView", "tid93960"); }
