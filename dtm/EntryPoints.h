#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <type_traits>

#include "DeviceModel/DtmState.h"
#include "foundation/errors/BaseException.h"
#include "platform/com/Bstr.h"
#include "platform/com/Unknown.h"

namespace dtm {

class CDTMCoreImpl;

// Writes a call to the log, with its documents: for a frame that does not understand the DTM, or the other way round.
void TraceEntry(const std::shared_ptr<CDTMCoreImpl>& core, const Place& place, std::u16string_view message = {},
                std::u16string_view details = {});
// Runs the work of an entry when the DTM's state allows it. Returns the error that kept or ended the work, if any.
std::optional<CBaseException> RunEntry(const std::shared_ptr<CDTMCoreImpl>& core, const Place& place,
                                       std::optional<DtmCondition> condition,
                                       const std::function<void(CDTMCoreImpl&)>& work);

// An object through which others call the DTM. Its operations are entries: a few lines each, since all of them share
// the way in and out.
template <typename... Interfaces>
class CEntryPoints : public Unknown<Interfaces...> {
 protected:
  using Condition = std::optional<DtmCondition>;  // none for a call that every state allows

  // Runs an entry: traces the call, checks the DTM's state, does the work, and logs an error. The caller may let go of
  // the object meanwhile. `result` gets what the work returns. After an error, `result` is empty (a text is an empty
  // text, for callers that take no null pointer), and the entry returns `failure`. When that is a failure for its
  // caller, too, the error info tells the reason.
  template <typename Result, typename Work>
  HRESULT Answer(const Place& place, Condition condition, Result* result, Work work, HRESULT failure = S_OK) {
    TraceEntry(GetCore(), place);
    if (!result) return E_POINTER;
    return Conclude(Run(place, condition, result, work), failure);
  }
  // For an entry without a result.
  HRESULT Do(const Place& place, Condition condition, const std::function<void(CDTMCoreImpl&)>& work,
             HRESULT failure = S_OK) {
    TraceEntry(GetCore(), place);
    return Conclude(Run(place, condition, work), failure);
  }
  // For a control that shows the reason to the user: the entry returns the error's own HRESULT, and its text as error
  // info.
  template <typename Result, typename Work>
  HRESULT AnswerOrExplain(const Place& place, Result* result, Work work) {
    TraceEntry(GetCore(), place);
    if (!result) return E_POINTER;
    const auto error = Run(place, {}, result, work);
    return error ? error->ToHRESULT({}, {}) : S_OK;
  }

  // Returns null after the end of the DTM: each entry then fails.
  virtual std::shared_ptr<CDTMCoreImpl> GetCore() const = 0;

 private:
  static HRESULT Conclude(const std::optional<CBaseException>& error, HRESULT failure) {
    if (error && Failed(failure)) SetErrorInfo({.description = error->GetErrorText()});
    return error ? failure : S_OK;
  }
  template <typename Result, typename Work>
  std::optional<CBaseException> Run(const Place& place, Condition condition, Result* result, Work& work) {
    *result = {};
    auto error = Run(place, condition, [&](auto& core) { Deliver(result, work(core)); });
    if constexpr (std::is_same_v<Result, BSTR>) {
      if (!*result) *result = AllocateText({});
    }
    return error;
  }
  std::optional<CBaseException> Run(const Place& place, Condition condition,
                                    const std::function<void(CDTMCoreImpl&)>& work) {
    const ComPtr<CEntryPoints> self(this);
    return RunEntry(GetCore(), place, condition, work);
  }

  static void Deliver(VARIANT_BOOL* result, bool value) { *result = value ? VARIANT_TRUE : VARIANT_FALSE; }
  static void Deliver(BSTR* result, std::u16string_view value) { *result = AllocateText(value); }
  template <typename Interface>
  static void Deliver(Interface** result, ComPtr<Interface> value) {
    *result = value.Detach();
  }
  template <typename Value>
  static void Deliver(Value* result, const Value& value) {
    *result = value;
  }
};

}  // namespace dtm
