#pragma once

#include <QPointer>
#include <functional>
#include <memory>
#include <vector>

class QWidget;

namespace dtm {

// Where the user is in a control, and how he gets from place to place. The frame may show several controls in one
// window, and Qt would give the focus to any of them, even to a control behind a tab while the user types in another.
// So all that the code does with the focus goes through this class. The mouse wheel takes the user nowhere: widgets
// that scroll have Qt::StrongFocus.
class CFocus {
 public:
  // `on_moved` runs each time the user has come to a place in the control.
  CFocus(QWidget* control, std::function<void(const QWidget* place)> on_moved);
  ~CFocus();

  // Whether the user is in the control, and not somewhere else in the frame or in another window.
  bool IsHere() const;
  // The user's latest place in the control, also while he is elsewhere. Unless he comes back with a click, he finds
  // himself there.
  QWidget* GetPlace() const;
  // Takes the user to the place. While he is elsewhere, he finds himself there when he comes back.
  void LeadTo(QWidget* place);
  // The same for the first stop in these areas. A stop is a widget that the Tab key reaches.
  void Enter(const std::vector<QWidget*>& areas);
  // Takes the user on with the Tab key, from stop to stop and around. In each area, the buttons come last. Returns
  // false when there is no stop.
  bool MoveOn(bool is_next, const std::vector<QWidget*>& areas);

 private:
  class Events;

  std::vector<QWidget*> GetStops(const std::vector<QWidget*>& areas) const;

  QWidget* const control_;
  QPointer<QWidget> place_;
  bool was_here_ = true;  // when the focus moved last; a user who opens a control wants to be there
  const std::unique_ptr<Events> events_;
};

}  // namespace dtm
