#pragma once

#include <QTabWidget>
#include <map>

#include "frame/Workplace.h"

namespace dtm {

// The functions of the project's DTM that are open, each with its control in a tab. What fails raises an error.
class FunctionTabs : public QTabWidget {
 public:
  explicit FunctionTabs(Workplace& workplace);
  ~FunctionTabs();

  // The document with all functions that the DTM has now, and how the user knows one of them.
  XmlDocument GetFunctions() const;
  static QString GetLabel(const XmlNode& function);

  void Open(std::u16string_view function_call) { Open(function_call, count()); }
  bool IsOpen(std::int32_t function_id) const { return Find(function_id) != open_.end(); }
  // False when the control wants to stay, or there is none.
  bool Close(std::u16string_view invoke_id);
  // Its control asks what to do with entries that are not applied, and begins anew. False when the user wants to go on.
  bool Renew(std::int32_t function_id);
  // Gives way to an end or to another data set. False when one of them wants to stay.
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
