#pragma once

#include <optional>

#include "ui/UIController.h"
#include "ui/edit/DtmAccess.h"

namespace dtm {

// Leads the user through a method of the device. The DTM runs the method and sends its pages. They stand in front of
// the view until the method has ended.
class CMethodDialog {
 public:
  // `window` and `dtm` outlive the dialog.
  CMethodDialog(CUIController& window, const CDtmAccess& dtm) : window_(window), dtm_(dtm) {}
  CMethodDialog(const CMethodDialog&) = delete;
  CMethodDialog& operator=(const CMethodDialog&) = delete;
  ~CMethodDialog();

  // Starts the method and opens the dialog, unless the DTM refuses. From then on the user can cancel.
  void Start(std::u16string_view method);
  // Shows a page of the method, and opens the dialog if necessary. A page with the same layout as the earlier page
  // keeps its controls, even a button that the user is pressing. Raises E_POINTER for a page without a view.
  void ShowPage(XmlDocument page);
  void Close();
  bool IsOpen() const { return page_.has_value(); }
  // Whether the window may close: no method runs, or its user has read its last page.
  bool CanClose() const { return !page_ || (is_seen_ && page_->Root().Attribute(u"isLast") == u"1"); }

  // Whether the user made this entry on a page of a method.
  bool IsOnPage(const Entry& entry) const;
  // Keeps the entry's value for the answer to the page.
  void SetValue(const Entry& entry);
  // The first button of the page that the user presses is the answer, together with what the page shows: a refused
  // entry keeps the page. Afterwards, only "cancel" still counts, and only once until the user has seen the next page.
  void Press(std::u16string_view button);
  // Enables the buttons that the user may press now. An invalid value keeps him from going on, and so does a page that
  // he can't have seen yet.
  void RefreshButtons();

 private:
  // Shows a page of the dialog itself, with this text and only the button "cancel".
  void ShowWaitingPage(std::u16string_view text);
  // A page with "ok" as its only button is a message: Return and Escape close it.
  bool IsMessage() const;
  // When the next page does not come for a while, the user learns that the device is silent.
  void ExpectPage();

  CUIController& window_;
  const CDtmAccess& dtm_;
  std::optional<XmlDocument> page_;  // goes back to the DTM with the answer
  QPointer<QWidget> interrupted_;    // where the user was before, unless he was done there
  bool is_seen_ = false;
  bool is_answered_ = false;
  bool is_cancelled_ = false;
  CFirstLook first_look_;  // at a page with new buttons
};

}  // namespace dtm
