/*
 * Runs an opened WebSocket stream through handlers that each start the next step: one chain reads
 * message after message, the other empties the queue one text at a time. Pending handlers hold a
 * shared pointer, so the object must be owned by one and lives until its last operation ends.
 * Errors reach onEnd by way of the read chain alone.
 */
#include "engine/net/TextLink.h"

namespace websocket = boost::beast::websocket;
using boost::beast::error_code;

TextLink::TextLink(Socket socket, size_t largestMessage) : stream(std::move(socket)) {
  stream.read_message_max(largestMessage);
  stream.auto_fragment(false);
}

void TextLink::begin() {
  error_code ignored;
  stream.next_layer().set_option(boost::asio::ip::tcp::no_delay(true), ignored);
  open_ = true;
  write();
  read();
}

void TextLink::send(std::string text) {
  if (closing_) return;
  unsent_ += text.size();
  sending_.push_back(std::move(text));
  // More than one queued text means that a write is running, whose handler takes the next; Beast
  // allows only one at a time.
  if (open_ && sending_.size() == 1) write();
}

void TextLink::close() {
  if (std::exchange(closing_, true)) return;
  if (open_ && sending_.empty()) write();
}

void TextLink::cut() {
  closing_ = true;
  error_code ignored;
  stream.next_layer().close(ignored);  // so reading fails, and says so
}

void TextLink::read() {
  stream.async_read(received_, [self = shared_from_this()](error_code error, size_t size) {
    if (error) return self->end(error.message());
    self->onText({static_cast<const char*>(self->received_.data().data()), size});
    // The view given to onText ends here, so the receiver must copy what it keeps.
    self->received_.consume(size);
    self->read();
  });
}

void TextLink::write() {
  if (sending_.empty()) {
    if (closing_)
      stream.async_close(websocket::close_code::normal, [self = shared_from_this()](error_code) {});
    return;
  }
  stream.async_write(boost::asio::buffer(sending_.front()),
                     [self = shared_from_this()](error_code error, size_t) {
                       if (error) return;  // reading fails as well, and says so
                       self->unsent_ -= self->sending_.front().size();
                       self->sending_.pop_front();
                       self->write();
                     });
}

void TextLink::end(const std::string& reason) {
  error_code ignored;
  stream.next_layer().close(ignored);
  onText = nullptr;
  std::exchange(onEnd, nullptr)(reason);
}
