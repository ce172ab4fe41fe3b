/*
 * Keeps channels under their text ids and exports the class from a library. Add and Clear change
 * the same list that GetItem and GetCount read through the collection's interface.
 */
#include <algorithm>
#include <new>
#include <string>
#include <utility>
#include <vector>

#include "platform/com/ClassObjects.h"
#include "platform/fdt/DtmInterfaces.h"
#include "platform/fdt/SatelliteInterfaces.h"

namespace dtm {

namespace {

// The channels of one DTM, in the order in which they came.
class CChannelDictionary : public Unknown<IFdtChannelCollection, IChannelDictionary> {
 public:
  HRESULT GetItem(const Variant& id, IUnknown** channel) override {
    if (!channel) return E_POINTER;
    *channel = nullptr;
    // Stays at the end for other types and for numbers out of range, which are then refused like
    // an unknown id.
    auto found = channels_.end();
    if (id.type == VarType::kText) {
      found = Find(id.text.value_or(u""));
    } else if ((id.type == VarType::kI2 || id.type == VarType::kI4) && id.bits >= 1 && id.bits <= channels_.size()) {
      // Numbers count from 1: with two channels, 2 gives index 1, and 3 is refused.
      found = channels_.begin() + static_cast<std::ptrdiff_t>(id.bits - 1);
    }
    if (found == channels_.end()) return E_INVALIDARG;
    *channel = ComPtr(found->second).Detach();
    return S_OK;
  }
  HRESULT GetCount(std::int32_t* count) override {
    if (!count) return E_POINTER;
    *count = static_cast<std::int32_t>(channels_.size());
    return S_OK;
  }

  // Refuses a second channel with the same id.
  HRESULT Add(BSTR id, IUnknown* channel) override try {
    if (!channel) return E_POINTER;
    if (Find(ViewText(id)) != channels_.end()) return E_INVALIDARG;
    // The id is copied into the list, so the caller may free his BSTR afterwards.
    channels_.emplace_back(ViewText(id), channel);
    return S_OK;
  } catch (const std::bad_alloc&) {
    // No exception may leave a COM call, so it becomes a result.
    return E_OUTOFMEMORY;
  }
  HRESULT Clear() override {
    // The list is empty before the references go, at the end of this function, so a call that
    // comes back meanwhile counts 0 channels.
    const auto released = std::exchange(channels_, {});  // a channel that ends may ask for the others
    return S_OK;
  }

 private:
  using Channels = std::vector<std::pair<std::u16string, ComPtr<IUnknown>>>;

  // Compares exactly, with case. The result holds until the list changes.
  Channels::iterator Find(std::u16string_view id) {
    return std::find_if(channels_.begin(), channels_.end(), [id](const auto& channel) { return channel.first == id; });
  }

  Channels channels_;
};

constexpr ClassDefinition kClasses[] = {
    {IChannelDictionary::kClassId, u"Satellite.ChannelDictionary", CreateInstanceOf<CChannelDictionary>}};

}  // namespace

EXPORT_CLASSES(kClasses)

}  // namespace dtm
