/*
 * Turns the present parameter values into the hex text of a command's request, and the hex text of
 * an answer back into parameter values. Both directions walk the items of a transaction in wire
 * order and let BytePlaces decide where each item lies, so they agree on the layout. Values come
 * from the selected virtual memory and go back there. Where a request or a path depends on a
 * request value, the caller has to run ApplyRequestValue first, as no other method here does so.
 */
#include "DeviceModel/CommandAssembler.h"

#include <algorithm>
#include <bit>

#include "DeviceModel/GroupParameter.h"
#include "foundation/BaseException.h"
#include "foundation/Conversions.h"

namespace {

constexpr std::uint16_t kInvalidData = 555;

// Walks along the bytes of a command. Neighbours with masks share a group of bytes until their bits would meet.
class BytePlaces {
 public:
  // Where the next item begins; for one with a mask, that is where its group begins.
  std::size_t Place(std::uint32_t mask, std::size_t size) {
    // Counts whole bytes up to the highest bit of the mask, not the bits that are set: 0x0FF0
    // reaches bit 12 and so needs two bytes.
    const std::size_t needed = mask == 0 ? 0 : (static_cast<std::size_t>(std::bit_width(mask)) + 7) / 8;
    // Masks 0xFF00 and 0x00FF share two bytes. A second 0xF0 meets the first and opens a new byte,
    // and 0x0FF0 after 0x0F opens a new group because the open one is only one byte wide.
    if (mask == 0 || (used_ & mask) != 0 || needed > width_) {
      next_ += width_;
      width_ = needed;
      used_ = 0;
    }
    used_ |= mask;
    const auto place = next_;
    // The width of a group is added only when the next group or plain item begins, since further
    // masks may still join it. End counts it in the meantime.
    if (mask == 0) next_ += size;
    return place;
  }
  std::size_t GroupWidth() const { return width_; }
  std::size_t End() const { return next_ + width_; }

 private:
  std::size_t next_ = 0;
  std::size_t width_ = 0;  // of the open group
  std::uint32_t used_ = 0;
};

void TraceValue(const Place& place, const CPrimitiveParameter& parameter) {
  // Asked first, so that no texts are built for every value while the trace is off.
  if (!GetLogger().IsLogged(LogKind::kDefault, kLogTrace)) return;
  GetLogger().Log(kLogTrace, {}, place, u"Parameter name" + std::u16string(parameter.GetName()),
                  parameter.GetEngineeringValue());
}

}  // namespace

// An unknown transaction gives an empty list, so the methods that use this see an answer of length
// 0 and do nothing.
std::span<const ItemDefinition> CCommandAssembler::Response(const CCommandIdentifier& identifier) const {
  const auto* transaction = store_.FindTransaction(identifier.command, identifier.transaction);
  return transaction ? transaction->response : std::span<const ItemDefinition>();
}

// Callers sort out constants before, because their value is a byte and not an id. When a path
// leads nowhere, the id at its start is looked up instead.
CPrimitiveParameter& CCommandAssembler::Resolve(const CommandItem& item) const {
  const auto& image = parameters_.GetSelectedVirtualMemory();
  if (item.kind == CommandItem::Kind::kParameter) return image.GetPrimitiveParameter(item.value);
  const auto* reached = ResolveParameterPath(image, item.value, item.path);
  return image.GetPrimitiveParameter(reached ? reached->GetId() : item.value);
}

void CCommandAssembler::ApplyRequestValue(const CCommandIdentifier& identifier) const {
  if (identifier.request_parameter == kNoParameter) return;
  auto value =
      parameters_.GetSelectedVirtualMemory().GetPrimitiveParameter(identifier.request_parameter).GetValueWrapper();
  value.SetUInt32(identifier.request_value);
  value.Commit();
}

std::u16string CCommandAssembler::AssembleRequest(const CCommandIdentifier& identifier) const {
  const auto* transaction = store_.FindTransaction(identifier.command, identifier.transaction);
  if (!transaction) return {};

  // Held for the whole loop, so that code changing values under the same lock can't come between
  // two items of one request.
  const std::lock_guard lock(parameters_.GetLock());
  BytePlaces places;
  std::vector<std::uint8_t> data;
  for (const auto& [command, number, item] : transaction->request) {
    if (item.kind == CommandItem::Kind::kConstant) {
      places.Place(0, 1);
      data.push_back(static_cast<std::uint8_t>(item.value));
      continue;
    }
    const auto& parameter = Resolve(item);
    TraceValue(HERE, parameter);
    const auto value = parameter.GetRawValue();
    const auto place = places.Place(item.mask, value.size());
    // New bytes start as zero, and a mask that joins an open group changes nothing here, so the
    // bits of its neighbours stay. This must come before `begin` is taken, as resizing can
    // invalidate iterators.
    data.resize(places.End());
    if (item.mask == 0) {
      const auto begin = data.begin() + static_cast<std::ptrdiff_t>(place);
      std::copy(value.begin(), value.end(), begin);
      // Raw values have their lowest byte first, the wire has the highest first: 0x1234 is held as
      // 34 12 and sent as 12 34. Texts keep their order.
      if (!parameter.KeepsByteOrder()) std::reverse(begin, data.end());
    } else {
      std::uint32_t bits = 0;
      for (std::size_t i = 0; i < std::min<std::size_t>(value.size(), 4); ++i)
        bits |= static_cast<std::uint32_t>(value[i]) << 8 * i;
      // The shift comes before the mask, which cuts off what does not fit: with mask 0xF0, 3
      // becomes 0x30, and 0x13 becomes 0x30 too.
      bits = bits << std::countr_zero(item.mask) & item.mask;
      // Fills the group from its last byte backwards. The width is that of the group, not of this
      // mask, so 0x00FF in a group of two bytes lands in the second.
      for (std::size_t i = 0; i < places.GroupWidth(); ++i) {
        auto& byte = data[place + places.GroupWidth() - 1 - i];
        byte = static_cast<std::uint8_t>(byte | bits >> 8 * i);
      }
    }
  }
  return CConversions::ByteArrayToString(data);
}

// In bytes, not in hex digits. Paths are followed with the present values, so the result holds
// only as long as these lead to the same parameters.
std::uint32_t CCommandAssembler::GetExpectedResponseLength(const CCommandIdentifier& identifier) const {
  BytePlaces places;
  for (const auto& [command, number, item] : Response(identifier)) {
    places.Place(item.mask, item.kind == CommandItem::Kind::kConstant ? 1 : Resolve(item).GetValueSize());
  }
  return static_cast<std::uint32_t>(places.End());
}

void CCommandAssembler::DisassembleResponse(const CCommandIdentifier& identifier, std::u16string_view text,
                                            const std::function<void(ParameterId)>& on_read) const {
  auto data = CConversions::to_byte_array(text);
  auto& image = parameters_.GetSelectedVirtualMemory();
  BytePlaces places;
  for (const auto& [command, number, item] : Response(identifier)) {
    // A path can depend on what the answer said before.
    auto* parameter = item.kind == CommandItem::Kind::kConstant ? nullptr : &Resolve(item);
    const std::size_t size = parameter ? parameter->GetValueSize() : 1;
    const auto place = places.Place(item.mask, size);
    // Checked before each item is taken, and for the whole group where bits share bytes. Items
    // before the gap are already written by then and stay so; bytes after the last item are
    // ignored.
    if (places.End() > data.size()) throw CBaseException(HERE, kInvalidData, u"Not enough bytes received from device!");
    if (!parameter) continue;

    std::vector<std::uint8_t> value(size);
    if (item.mask == 0) {
      std::copy_n(data.begin() + static_cast<std::ptrdiff_t>(place), size, value.begin());
      if (!parameter->KeepsByteOrder()) std::reverse(value.begin(), value.end());
    } else {
      std::uint32_t bits = 0;
      for (std::size_t i = 0; i < places.GroupWidth(); ++i) bits = bits << 8 | data[place + i];
      // The reverse of the request: from the bytes 03 0A, mask 0xFF00 takes 0x0300 and shifts it
      // down to 3.
      bits = (bits & item.mask) >> std::countr_zero(item.mask);
      for (std::size_t i = 0; i < std::min<std::size_t>(size, 4); ++i)
        value[i] = static_cast<std::uint8_t>(bits >> 8 * i);
    }
    // Written before the next item is resolved, because a later path may lead over this value.
    image.WriteRaw(parameter->GetId(), value);
    TraceValue(HERE, *parameter);
    on_read(parameter->GetId());
  }
}

std::vector<ParameterId> CCommandAssembler::GetResponseParameters(const CCommandIdentifier& identifier) const {
  std::vector<ParameterId> ids;
  for (const auto& [command, number, item] : Response(identifier)) {
    if (item.kind != CommandItem::Kind::kConstant) ids.push_back(Resolve(item).GetId());
  }
  return ids;
}

void CCommandAssembler::InvalidateResponseParameters(const CCommandIdentifier& identifier) const {
  auto& image = parameters_.GetSelectedVirtualMemory();
  // The ids are collected before the first flag changes. If one can't be resolved, the error
  // leaves all flags as they were.
  for (const auto id : GetResponseParameters(identifier)) {
    image.GetPrimitiveParameter(id).SetUpToDate(false);
    image.Fire(kValueRead, id);
  }
}
