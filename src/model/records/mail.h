#pragma once

/// Mails by kind.
struct MailState {};
