#pragma once

#include <memory>
#include <string_view>

class QWidget;

namespace dtm {

// Tells below a field of a view why an entry did not stand, or what the user must know of the value. The note covers
// what stands there, so that nothing moves, and takes no focus.
class CFieldNote {
 public:
  // The note must end before the view does.
  CFieldNote(QWidget* field, QWidget* view);
  ~CFieldNote();

  // An empty text hides the note.
  void Show(std::u16string_view text);

 private:
  class Label;
  const std::unique_ptr<Label> label_;
};

}  // namespace dtm
