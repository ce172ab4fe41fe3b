/*
 * Keeps each opened DTM function as a tab and ties the page to the control that made it. Open asks
 * the DTM which control serves a function call, lets that control create its page and initialises
 * it. CloseTab asks for the control's consent and removes entry and page together; Close, Renew,
 * CloseAll and the tab's own button go through it. CloseAll and OpenAgain work as a pair, joined
 * by closed_ and current_before_.
 */
#include "frame/FunctionTabs_main.h"

#include "foundation/documents/XMLUtilities.h"
#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"
#include "gui/Text.h"

namespace dtm {

FunctionTabs::FunctionTabs(Workplace& workplace) : workplace_(workplace) {
  setDocumentMode(true);
  setTabsClosable(true);
  connect(this, &QTabWidget::tabCloseRequested, [this](int tab) { CloseTab(tab); });
}

// While a control ends, the DTM may ask its frame for something, and the frame asks for what is open.
FunctionTabs::~FunctionTabs() {
  // Done here, while the tab widget is still whole: members are destroyed before the QTabWidget
  // base, which would delete the remaining pages only after open_ is gone.
  open_.clear();
  while (count() > 0) delete widget(0);
}

XmlDocument FunctionTabs::GetFunctions() const {
  const Bstr phase(
      u"<FDT xmlns='x-schema:FDTOperationPhaseSchema.xml'><OperationPhase operationPhase='runtime'/></FDT>");
  Bstr functions;
  Check(workplace_.GetDtm()->GetFunctions(phase.Get(), functions.Out()));
  return Parse(functions.View());
}

QString FunctionTabs::GetLabel(const XmlNode& function) {
  return ToQt(function.Attribute(u"label").value_or(CXMLUtilities::GetAttributeValue(function, u"name")));
}

void FunctionTabs::Open(std::u16string_view function_call, int tab) {
  const auto id = CConversions::ToString(GetFunctionId(function_call));
  const auto label = GetLabel(GetFunctions().SelectAllWith(u"//*[@functionId]", u"functionId", id).at(0));
  Bstr prog_id;
  const auto information = workplace_.GetDtm().As<IDtmActiveXInformation>();
  Check(information->GetActiveXProgId(Bstr(function_call).Get(), prog_id.Out()));
  // The id is used up even when a later step fails, so no two controls of this object share one.
  Control control{CConversions::ToString(++last_invoke_id_), std::u16string(function_call), {}};
  if (Failed(CreateObject(prog_id.View(), control.object))) {
    throw CBaseException(HERE, u"This function's control is not installed: " + std::u16string(prog_id.View()));
  }
  void* widget = nullptr;
  Check(control.object.As<IControlWidget>()->CreateWidget(this, &widget));
  // Until the tab takes it over, the page is deleted when a step below fails, and before the
  // control, which was declared earlier.
  std::unique_ptr<QWidget> page(static_cast<QWidget*>(widget));
  VARIANT_BOOL accepted = VARIANT_FALSE;
  const HRESULT result = control.object->Init(Bstr(control.invoke_id).Get(), Bstr(function_call).Get(),
                                              workplace_.GetDtm().Get(), &accepted);
  if (Failed(result) || accepted != VARIANT_TRUE) throw CBaseException(HERE, u"The DTM does not open this function");
  // The entry must be there before the tab, because CloseTab looks up the page with at().
  open_.emplace(page.get(), std::move(control));
  setCurrentIndex(insertTab(tab, page.release(), label));
}

FunctionTabs::Controls::const_iterator FunctionTabs::Find(std::int32_t function_id) const {
  return std::ranges::find_if(
      open_, [&](const auto& entry) { return GetFunctionId(entry.second.function_call) == function_id; });
}

bool FunctionTabs::Renew(std::int32_t function_id) {
  const auto found = Find(function_id);
  if (found == open_.end()) return true;
  const int tab = indexOf(found->first);
  const auto call = found->second.function_call;
  setCurrentIndex(tab);  // the user sees what he is asked about
  if (!CloseTab(tab)) return false;
  Open(call, tab);
  return true;
}

bool FunctionTabs::Close(std::u16string_view invoke_id) {
  for (const auto& [page, control] : open_) {
    // Returning at once matters, because CloseTab erases the entry that the loop stands on.
    if (control.invoke_id == invoke_id) return CloseTab(indexOf(page));
  }
  return false;
}

bool FunctionTabs::CloseTab(int tab) {
  auto* page = widget(tab);
  // This copy keeps a reference to the control until its page is deleted, though the entry goes
  // first.
  const auto control = open_.at(page).object;
  VARIANT_BOOL accepted = VARIANT_FALSE;
  // A control that fails, for example without its DTM, would never agree.
  if (Succeeded(control->PrepareToRelease(&accepted)) && accepted != VARIANT_TRUE) return false;
  open_.erase(page);
  delete page;
  return true;
}

bool FunctionTabs::EndEntries() {
  const auto open = open_;  // a control may close meanwhile
  for (const auto& [page, control] : open) {
    VARIANT_BOOL accepted = VARIANT_FALSE;
    const auto entry = control.object.As<IControlEntry>();
    if (!entry || Failed(entry->EndEntry(&accepted)) || accepted == VARIANT_TRUE) continue;
    setCurrentIndex(indexOf(page));
    return false;
  }
  return true;
}

bool FunctionTabs::CloseAll() {
  current_before_ = currentIndex();
  closed_.clear();
  while (count() > 0) {
    auto call = open_.at(widget(0)).function_call;
    // When B of the tabs A, B, C refuses, closed_ holds A alone, and OpenAgain puts it back at
    // position 0, before B.
    if (!CloseTab(0)) return false;
    closed_.push_back(std::move(call));
  }
  return true;
}

void FunctionTabs::OpenAgain() {
  std::exception_ptr problem;
  int tab = 0;
  // Emptying closed_ first means that a second call opens nothing. One failure does not stop the
  // rest: the last one is raised after all were tried.
  for (const auto& call : std::exchange(closed_, {})) {
    try {
      Open(call, tab++);
    } catch (...) {
      problem = std::current_exception();
    }
  }
  setCurrentIndex(current_before_);
  if (problem) std::rethrow_exception(problem);
}

}  // namespace dtm
