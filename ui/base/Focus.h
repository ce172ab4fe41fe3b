#pragma once

#include <QPointer>
#include <functional>
#include <memory>
#include <vector>

class QWidget;

namespace dtm {

// Where the user is in a control, and how he gets from place to place. The frame may show several controls in one
// window, and Qt would give the focus to any of them, even to one behind a tab while he types in another. So all that
// the code does with the focus goes through here. The wheel takes him nowhere: what scrolls has Qt::StrongFocus.
class CFocus {
 public:
  // `on_moved` runs each time he has come to a place in the control.
  CFocus(QWidget* control, std::function<void(const QWidget* place)> on_moved);
  ~CFocus();

  // Whether he is in the control, and not somewhere else in the frame or in another window.
  bool IsHere() const;
  // The latest place, also while he is elsewhere. Unless he comes back with a click, he finds himself there.
  QWidget* GetPlace() const;
  // Takes him there, or while he is elsewhere, lets him find himself there when he comes back.
  void LeadTo(QWidget* place);
  // The same for the first stop in these areas.
  void Enter(const std::vector<QWidget*>& areas);
  // With the Tab key, from stop to stop and around; in each area, its buttons come last. False when there is none.
  bool MoveOn(bool is_next, const std::vector<QWidget*>& areas);

 private:
  class Events;

  std::vector<QWidget*> GetStops(const std::vector<QWidget*>& areas) const;

  QWidget* const control_;
  QPointer<QWidget> place_;
  bool was_here_ = true;  // when the focus moved last; who opens a control wants to be there
  const std::unique_ptr<Events> events_;
};

}  // namespace dtm
