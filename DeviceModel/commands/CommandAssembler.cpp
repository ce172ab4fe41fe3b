/*
 * Translates between the bytes of a command and the parameters of an image, guided by the items of
 * the command's transaction. Requests and responses are walked in the same way: Resolve finds the
 * parameter of an item, and BytePlaces derives its position from the sizes and masks of the items
 * before it. Values given with the identifier take precedence over those of the image. A response
 * is checked against its request before its values are written one by one, so that later items can
 * depend on earlier ones. A transaction that the store does not know counts as one without items.
 */
#include "DeviceModel/commands/CommandAssembler.h"

#include <algorithm>
#include <bit>
#include <stdexcept>
#include <utility>

#include "DeviceModel/parameters/GroupParameter.h"
#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

// Walks along the bytes of a command. Neighbours with masks share a group of bytes until their bits would meet.
class BytePlaces {
 public:
  // Holds an offset instead of a pointer, so it does not dangle when the request's buffer grows.
  struct Place {
    std::size_t begin;
    std::size_t size;

    template <typename Bytes>
    auto In(Bytes& bytes) const {
      // The bytes have to reach to the end of the place. Callers therefore resize to End or
      // compare End with the size first.
      return std::span(bytes).subspan(begin, size);
    }
  };

  // The place of the next value. A value with a mask has its whole group as its place.
  Place Next(std::uint32_t mask, std::size_t value_size) {
    if (mask == 0) {
      CloseGroup();
      return {std::exchange(next_, next_ + value_size), value_size};
    }
    // The masks 0x0F and 0xF0 both need one byte and have no common bit, so they share a place. A
    // following 0x01 meets the first mask and opens a new group, as would 0x0100, which has 9 bits
    // and needs two bytes.
    const auto needed = (static_cast<std::size_t>(std::bit_width(mask)) + 7) / 8;
    if ((used_ & mask) != 0 || needed > width_) {
      CloseGroup();
      width_ = needed;
    }
    used_ |= mask;
    return {next_, width_};
  }
  // The place of the next constant. A constant stands before the open group.
  Place NextConstant() { return {next_++, 1}; }
  // Includes the group that is still open, which next_ does not count until the group closes.
  std::size_t End() const { return next_ + width_; }

 private:
  void CloseGroup() {
    // Without an open group the width is 0, and nothing moves.
    next_ += std::exchange(width_, 0);
    used_ = 0;
  }

  std::size_t next_ = 0;
  std::size_t width_ = 0;  // of the open group
  std::uint32_t used_ = 0;
};

// Values have their lowest byte first, as in the image.
std::uint32_t ToNumber(std::span<const std::uint8_t> value) {
  std::uint32_t number = 0;
  // Starts with the last byte, which is the highest: the bytes 0x34, 0x12 give 0x1234.
  for (auto byte = value.rbegin(); byte != value.rend(); ++byte) number = number << 8 | *byte;
  return number;
}

// Without a mask the value fills its place, highest byte first unless the parameter keeps its
// order. With a mask it is shifted to the mask's lowest bit and cut to the mask: 3 with the mask
// 0x30 becomes 0x30, while 5 becomes 0x50 and is cut to 0x10.
void PutValue(const CPrimitiveParameter& parameter, std::span<const std::uint8_t> value, std::uint32_t mask,
              std::span<std::uint8_t> place) {
  if (mask == 0) {
    std::copy(value.begin(), value.end(), place.begin());
    if (!parameter.KeepsByteOrder()) std::reverse(place.begin(), place.end());
    return;
  }
  auto bits = ToNumber(value) << std::countr_zero(mask) & mask;
  // The bits are added from the last byte on with an or, so neighbours in the same group survive.
  // This relies on new bytes being zero.
  for (auto byte = place.rbegin(); byte != place.rend(); ++byte, bits >>= 8) {
    *byte = static_cast<std::uint8_t>(*byte | bits);
  }
}

// The reverse of PutValue. The byte 0x2C with the mask 0x30 gives 0x20, shifted down to 2.
std::vector<std::uint8_t> TakeValue(const CPrimitiveParameter& parameter, std::uint32_t mask,
                                    std::span<const std::uint8_t> place) {
  std::vector<std::uint8_t> value(place.begin(), place.end());
  // A mask counts its bits from the last byte of the group, so with a mask the bytes are reversed
  // whatever order the parameter keeps.
  if (!parameter.KeepsByteOrder() || mask != 0) std::reverse(value.begin(), value.end());
  if (mask == 0) return value;

  auto bits = (ToNumber(value) & mask) >> std::countr_zero(mask);
  // The group can be wider or narrower than the parameter. The value takes the parameter's size
  // and is filled lowest byte first.
  value.resize(parameter.GetValueSize());
  for (auto& byte : value) {
    byte = static_cast<std::uint8_t>(bits);
    bits >>= 8;
  }
  return value;
}

// Logs the bytes of a `given` value, as the image does not hold that value.
void TraceValue(const Place& place, const CPrimitiveParameter& parameter,
                const std::vector<std::uint8_t>* given = nullptr) {
  // Returns early, so that no texts are built for a trace that nobody logs.
  if (!GetLogger().IsLogged(LogKind::kDefault, kLogTrace)) return;
  GetLogger().Log(kLogTrace, {}, place, u"Parameter name" + std::u16string(parameter.GetName()),
                  given ? CConversions::ByteArrayToString(*given) : parameter.GetEngineeringValue());
}

void TraceConstant(const Place& place, std::u16string_view message, std::uint32_t byte) {
  GetLogger().Log(kLogTrace, {}, place, message, CConversions::ToString(byte));
}

CPrimitiveParameter& Resolve(const CCommandIdentifier& identifier, const CVirtualMemory& image,
                             const CommandItem& item) {
  if (item.kind == CommandItem::Kind::kParameter) return image.GetPrimitiveParameter(item.value);
  // Works on a copy, as steps that name a parameter are replaced by numbers. If the identifier
  // gives the value 2 for such a step, the path uses 2 even while the image holds another value.
  auto path = item.path;
  for (auto& step : path) {
    const auto* value = step.is_parameter ? identifier.FindValue(step.value) : nullptr;
    if (value) step = {ToNumber(*value)};
  }
  const auto* reached = ResolveParameterPath(image, item.value, path);
  // A path that leads nowhere falls back to the parameter at which it starts.
  return image.GetPrimitiveParameter(reached ? reached->GetId() : item.value);
}

BytePlaces::Place FindPlace(const CCommandIdentifier& identifier, const CVirtualMemory& image, const CommandItem& item,
                            BytePlaces& places) {
  if (item.kind == CommandItem::Kind::kConstant) return places.NextConstant();
  return places.Next(item.mask, Resolve(identifier, image, item).GetValueSize());
}

std::vector<ParameterId> GetParameters(const CCommandIdentifier& identifier, const CVirtualMemory& image,
                                       std::initializer_list<CommandItem> items) {
  std::vector<ParameterId> ids;
  for (const auto& item : items) {
    // Constants have no parameter and are left out. A parameter that occurs twice is listed twice.
    if (item.kind != CommandItem::Kind::kConstant) ids.push_back(Resolve(identifier, image, item).GetId());
  }
  return ids;
}

}  // namespace

RequestValue GetRequestValue(const CPrimitiveParameter& parameter) {
  // Copies the bytes, so a later change of the image does not alter the request.
  const auto value = parameter.GetRawValue();
  return {parameter.GetId(), {value.begin(), value.end()}};
}

const TransactionDefinition& CCommandAssembler::FindTransaction(const CCommandIdentifier& identifier) const {
  // Static, because a reference to it is returned. Its empty lists give an empty request and an
  // expected length of 0.
  static constexpr TransactionDefinition kNothing = {};
  const auto* transaction = store_.FindTransaction(identifier.command, identifier.transaction);
  return transaction ? *transaction : kNothing;
}

std::vector<std::uint8_t> CCommandAssembler::AssembleRequest(const CCommandIdentifier& identifier,
                                                             const CVirtualMemory& image) const {
  const auto& transaction = FindTransaction(identifier);
  // A write from the online image must be given each parameter value it carries, so it never sends
  // a value that was merely read before. Reads and writes from the offline image may take missing
  // values from the image.
  const bool is_online_write = transaction.use == TransactionDefinition::Use::kWrites && image.IsOnline();
  BytePlaces places;
  std::vector<std::uint8_t> data;
  for (const auto& item : transaction.request) {
    if (item.kind == CommandItem::Kind::kConstant) {
      const auto place = places.NextConstant();
      // Inserted instead of appended, because a constant goes before the open group. The bytes of
      // that group move up by one, just as BytePlaces moves its offset.
      data.insert(data.begin() + static_cast<std::ptrdiff_t>(place.begin), static_cast<std::uint8_t>(item.value));
      TraceConstant(HERE, u"A constant is added", item.value);
      continue;
    }
    const auto& parameter = Resolve(identifier, image, item);
    const auto* given = identifier.FindValue(parameter.GetId());
    if (is_online_write && !given) throw CBaseException(HERE, u"The write is not given all values that it carries");
    const auto value = given ? std::span<const std::uint8_t>(*given) : parameter.GetRawValue();
    // PutValue copies into a place of this size, so a given value of another length has to be
    // stopped here.
    if (value.size() != parameter.GetValueSize()) throw std::invalid_argument("The value has another size");
    TraceValue(HERE, parameter, given);
    const auto place = places.Next(item.mask, value.size());
    // Adds zero bytes for a new place. A value that joins the open group adds none.
    data.resize(places.End());
    PutValue(parameter, value, item.mask, place.In(data));
  }
  return data;
}

// Masks 0x0F and 0xF0 followed by a value of 4 bytes give 1 + 4 = 5. The image matters because a
// path can lead to parameters of different sizes.
std::uint32_t CCommandAssembler::GetExpectedResponseLength(const CCommandIdentifier& identifier,
                                                           const CVirtualMemory& image) const {
  BytePlaces places;
  for (const auto& item : FindTransaction(identifier).response) FindPlace(identifier, image, item, places);
  return static_cast<std::uint32_t>(places.End());
}

// Compares the first byte of each parameter that is listed as repeated with its byte in the
// request. Items with a path are not compared, but still advance the places.
void CCommandAssembler::CheckRepeatedBytes(const CCommandIdentifier& identifier, const CVirtualMemory& image,
                                           std::span<const std::uint8_t> request,
                                           std::span<const std::uint8_t> data) const {
  const auto repeated_bytes = store_.GetTable().repeated_bytes;
  BytePlaces places;
  for (const auto& item : FindTransaction(identifier).response) {
    const auto place = FindPlace(identifier, image, item, places);
    // An answer that is too short is left to DisassembleResponse, which raises its own error for
    // it.
    if (item.kind != CommandItem::Kind::kParameter || places.End() > data.size()) continue;
    const auto repeated = std::ranges::find(repeated_bytes, item.value, &RepeatedByte::parameter);
    if (repeated == repeated_bytes.end() || repeated->request_byte >= request.size()) continue;
    if (data[place.begin] != request[repeated->request_byte]) {
      throw CBaseException(HERE, kErrorInvalidData, u"The answer belongs to another request.");
    }
  }
}

std::vector<ParameterId> CCommandAssembler::DisassembleResponse(const CCommandIdentifier& identifier,
                                                                CVirtualMemory& image,
                                                                std::span<const std::uint8_t> request,
                                                                std::span<const std::uint8_t> data) const {
  // Runs first, so that an answer to another request changes nothing in the image.
  CheckRepeatedBytes(identifier, image, request, data);
  BytePlaces places;
  std::vector<ParameterId> brought;
  for (const auto& item : FindTransaction(identifier).response) {
    // The place is taken before the size is checked, as End then covers this item too. If the
    // answer ends early, the values before this item are already in the image. Bytes after the
    // last item are ignored.
    const auto place = FindPlace(identifier, image, item, places);
    if (places.End() > data.size())
      throw CBaseException(HERE, kErrorInvalidData, u"Not enough bytes received from device!");
    if (item.kind == CommandItem::Kind::kConstant) {
      TraceConstant(HERE, u"A constant was in the response", data[place.begin]);
      continue;
    }
    const auto& parameter = Resolve(identifier, image, item);  // a path can depend on what the answer said so far
    image.WriteRaw(parameter.GetId(), TakeValue(parameter, item.mask, place.In(data)));
    TraceValue(HERE, parameter);
    brought.push_back(parameter.GetId());
  }
  return brought;
}

// Paths are followed with the identifier's values and the image as it is now, so the ids can
// differ once a selecting value has changed.
std::vector<ParameterId> CCommandAssembler::GetRequestParameters(const CCommandIdentifier& identifier,
                                                                 const CVirtualMemory& image) const {
  return GetParameters(identifier, image, FindTransaction(identifier).request);
}

std::vector<ParameterId> CCommandAssembler::GetResponseParameters(const CCommandIdentifier& identifier,
                                                                  const CVirtualMemory& image) const {
  return GetParameters(identifier, image, FindTransaction(identifier).response);
}

}  // namespace dtm
