#pragma once

#include <optional>

#include "platform/Clock.h"
#include "ui/UIController.h"
#include "ui/edit/DtmAccess.h"

namespace dtm {

// Leads the user through a method of the device. The DTM runs it and sends its pages, which stand in front of the view
// until it tells the end.
class CMethodDialog {
 public:
  // Both outlive the dialog.
  CMethodDialog(CUIController& window, const CDtmAccess& dtm) : window_(window), dtm_(dtm) {}
  CMethodDialog(const CMethodDialog&) = delete;
  CMethodDialog& operator=(const CMethodDialog&) = delete;
  ~CMethodDialog();

  // Opens the dialog, unless the DTM refuses. From then on the user can cancel.
  void Start(std::u16string_view method);
  // Also opens the dialog. What is the same as on the earlier page stays, pressed or not. Raises E_POINTER for a page
  // without a view.
  void ShowPage(XmlDocument page);
  void Close();
  bool IsOpen() const { return page_.has_value(); }

  // Whether the user did this on a page.
  bool IsOnPage(const Entry& entry) const;
  // Keeps it for the answer.
  void SetValue(const Entry& entry);
  // The first button is the answer to a page. Only "cancel" still counts afterwards, once until the next page was seen.
  void Press(std::u16string_view button);
  // An invalid value keeps the user from going on, and so does a page that he can't have seen yet.
  void RefreshButtons();

 private:
  // Has no answer but "cancel".
  void ShowWaitingPage(std::u16string_view text);
  // Each stands at the same place on every page, and none where another one has just been.
  void PlaceButtons();
  // One that only tells something is a message, which Return and Escape close.
  void TakeKeys(QWidget* page);
  // When the next page does not come for a while, the user learns that the device is silent.
  void ExpectPage();

  CUIController& window_;
  const CDtmAccess& dtm_;
  std::optional<XmlDocument> page_;  // goes back with the answer
  QPointer<QWidget> interrupted_;    // where the user was, unless he was done there
  bool is_seen_ = false;
  bool is_answered_ = false;
  bool is_cancelled_ = false;
  Clock::milliseconds can_cancel_at_{0};
};

}  // namespace dtm
