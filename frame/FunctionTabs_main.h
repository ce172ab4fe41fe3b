#pragma once

#include <QTabWidget>
#include <map>

#include "frame/Workplace.h"

namespace dtm {

// The open functions of the project's DTM, each with its control in a tab. An operation that fails raises an error.
class FunctionTabs : public QTabWidget {
 public:
  explicit FunctionTabs(Workplace& workplace);
  ~FunctionTabs();

  // Returns the document with all functions that the DTM has now. GetLabel returns the name of a function for the user.
  XmlDocument GetFunctions() const;
  static QString GetLabel(const XmlNode& function);

  void Open(std::u16string_view function_call) { Open(function_call, count()); }
  bool IsOpen(std::int32_t function_id) const { return Find(function_id) != open_.end(); }
  // Returns false when the control wants to stay, or when there is none.
  bool Close(std::u16string_view invoke_id);
  // The function's control asks what to do with entries that are not applied, and begins anew. Returns false when the
  // user wants to go on with it.
  bool Renew(std::int32_t function_id);
  // What the user is typing for the device counts as entered. Returns false when it came to nothing, of which the user
  // is told.
  bool EndEntries();
  // Closes all functions before an end or another data set. Returns false when one of the controls wants to stay.
  bool CloseAll();
  // Opens again what the latest CloseAll has closed, as far as possible.
  void OpenAgain();

 private:
  struct Control {
    std::u16string invoke_id;
    std::u16string function_call;
    ComPtr<IDtmActiveXControl> object;
  };

  using Controls = std::map<QWidget*, Control>;

  Controls::const_iterator Find(std::int32_t function_id) const;
  void Open(std::u16string_view function_call, int tab);
  bool CloseTab(int tab);

  Workplace& workplace_;
  Controls open_;
  int last_invoke_id_ = 0;
  std::vector<std::u16string> closed_;
  int current_before_ = 0;  // which tab the user saw before CloseAll
};

}  // namespace dtm
