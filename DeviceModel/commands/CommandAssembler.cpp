#include "DeviceModel/commands/CommandAssembler.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "DeviceModel/parameters/GroupParameter.h"
#include "foundation/errors/BaseException.h"
#include "foundation/text/Conversions.h"

namespace dtm {

namespace {

// Walks along the bytes of a command. Neighbours with masks share a group of bytes until their bits would meet.
class BytePlaces {
 public:
  struct Place {
    std::size_t begin;
    std::size_t size;

    template <typename Bytes>
    auto In(Bytes& bytes) const {
      return std::span(bytes).subspan(begin, size);
    }
  };

  // For a value with a mask, that is its whole group.
  Place Next(std::uint32_t mask, std::size_t value_size) {
    if (mask == 0) {
      CloseGroup();
      return {std::exchange(next_, next_ + value_size), value_size};
    }
    const auto needed = (static_cast<std::size_t>(std::bit_width(mask)) + 7) / 8;
    if ((used_ & mask) != 0 || needed > width_) {
      CloseGroup();
      width_ = needed;
    }
    used_ |= mask;
    return {next_, width_};
  }
  // A constant stands before the group that is open.
  Place NextConstant() { return {next_++, 1}; }
  std::size_t End() const { return next_ + width_; }

 private:
  void CloseGroup() {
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
  for (auto byte = value.rbegin(); byte != value.rend(); ++byte) number = number << 8 | *byte;
  return number;
}

void PutValue(const CPrimitiveParameter& parameter, std::uint32_t mask, std::span<std::uint8_t> place) {
  const auto value = parameter.GetRawValue();
  if (mask == 0) {
    std::copy(value.begin(), value.end(), place.begin());
    if (!parameter.KeepsByteOrder()) std::reverse(place.begin(), place.end());
    return;
  }
  auto bits = ToNumber(value) << std::countr_zero(mask) & mask;
  for (auto byte = place.rbegin(); byte != place.rend(); ++byte, bits >>= 8) {
    *byte = static_cast<std::uint8_t>(*byte | bits);
  }
}

std::vector<std::uint8_t> TakeValue(const CPrimitiveParameter& parameter, std::uint32_t mask,
                                    std::span<const std::uint8_t> place) {
  std::vector<std::uint8_t> value(place.begin(), place.end());
  if (!parameter.KeepsByteOrder() || mask != 0) std::reverse(value.begin(), value.end());
  if (mask == 0) return value;

  auto bits = (ToNumber(value) & mask) >> std::countr_zero(mask);
  value.resize(parameter.GetValueSize());
  for (auto& byte : value) {
    byte = static_cast<std::uint8_t>(bits);
    bits >>= 8;
  }
  return value;
}

void TraceValue(const Place& place, const CPrimitiveParameter& parameter) {
  if (!GetLogger().IsLogged(LogKind::kDefault, kLogTrace)) return;
  GetLogger().Log(kLogTrace, {}, place, u"Parameter name" + std::u16string(parameter.GetName()),
                  parameter.GetEngineeringValue());
}

void TraceConstant(const Place& place, std::u16string_view message, std::uint32_t byte) {
  GetLogger().Log(kLogTrace, {}, place, message, CConversions::ToString(byte));
}

CPrimitiveParameter& Resolve(const CVirtualMemory& image, const CommandItem& item) {
  if (item.kind == CommandItem::Kind::kParameter) return image.GetPrimitiveParameter(item.value);
  const auto* reached = ResolveParameterPath(image, item.value, item.path);
  return image.GetPrimitiveParameter(reached ? reached->GetId() : item.value);
}

std::vector<ParameterId> GetParameters(const CVirtualMemory& image, std::initializer_list<CommandItem> items) {
  std::vector<ParameterId> ids;
  for (const auto& item : items) {
    if (item.kind != CommandItem::Kind::kConstant) ids.push_back(Resolve(image, item).GetId());
  }
  return ids;
}

}  // namespace

const TransactionDefinition& CCommandAssembler::Prepare(const CCommandIdentifier& identifier,
                                                        const CVirtualMemory& image) const {
  static constexpr TransactionDefinition kNothing = {};
  const auto* transaction = store_.FindTransaction(identifier.command, identifier.transaction);
  if (!transaction) return kNothing;
  if (identifier.request_parameter != kNoParameter) {
    auto value = image.GetPrimitiveParameter(identifier.request_parameter).GetValueWrapper();
    value.SetUInt32(identifier.request_value);
    value.Commit();
  }
  return *transaction;
}

std::vector<std::uint8_t> CCommandAssembler::AssembleRequest(const CCommandIdentifier& identifier) const {
  const auto image = parameters_.GetSelectedVirtualMemory();
  BytePlaces places;
  std::vector<std::uint8_t> data;
  for (const auto& item : Prepare(identifier, *image).request) {
    if (item.kind == CommandItem::Kind::kConstant) {
      const auto place = places.NextConstant();
      data.insert(data.begin() + static_cast<std::ptrdiff_t>(place.begin), static_cast<std::uint8_t>(item.value));
      TraceConstant(HERE, u"A constant is added", item.value);
      continue;
    }
    const auto& parameter = Resolve(*image, item);
    TraceValue(HERE, parameter);
    const auto place = places.Next(item.mask, parameter.GetValueSize());
    data.resize(places.End());
    PutValue(parameter, item.mask, place.In(data));
  }
  return data;
}

std::uint32_t CCommandAssembler::GetExpectedResponseLength(const CCommandIdentifier& identifier) const {
  const auto image = parameters_.GetSelectedVirtualMemory();
  BytePlaces places;
  for (const auto& item : Prepare(identifier, *image).response) {
    if (item.kind == CommandItem::Kind::kConstant) {
      places.NextConstant();
    } else {
      places.Next(item.mask, Resolve(*image, item).GetValueSize());
    }
  }
  return static_cast<std::uint32_t>(places.End());
}

std::vector<ParameterId> CCommandAssembler::DisassembleResponse(const CCommandIdentifier& identifier,
                                                                std::span<const std::uint8_t> data) const {
  const auto image = parameters_.GetSelectedVirtualMemory();
  BytePlaces places;
  std::vector<ParameterId> brought;
  for (const auto& item : Prepare(identifier, *image).response) {
    // Resolved here and not before: a path can depend on what the answer said so far.
    auto* parameter = item.kind == CommandItem::Kind::kConstant ? nullptr : &Resolve(*image, item);
    const auto place = parameter ? places.Next(item.mask, parameter->GetValueSize()) : places.NextConstant();
    if (places.End() > data.size())
      throw CBaseException(HERE, kErrorInvalidData, u"Not enough bytes received from device!");
    if (!parameter) {
      TraceConstant(HERE, u"A constant was in the response", data[place.begin]);
      continue;
    }
    const auto value = TakeValue(*parameter, item.mask, place.In(data));
    image->WriteRaw(parameter->GetId(), value);
    TraceValue(HERE, *parameter);
    brought.push_back(parameter->GetId());
  }
  return brought;
}

std::vector<ParameterId> CCommandAssembler::GetRequestParameters(const CCommandIdentifier& identifier) const {
  const auto image = parameters_.GetSelectedVirtualMemory();
  return GetParameters(*image, Prepare(identifier, *image).request);
}

std::vector<ParameterId> CCommandAssembler::GetResponseParameters(const CCommandIdentifier& identifier) const {
  const auto image = parameters_.GetSelectedVirtualMemory();
  return GetParameters(*image, Prepare(identifier, *image).response);
}

void CCommandAssembler::InvalidateResponseParameters(const CCommandIdentifier& identifier) const {
  const auto image = parameters_.GetSelectedVirtualMemory();
  for (const auto id : GetResponseParameters(identifier)) {
    image->GetPrimitiveParameter(id).SetUpToDate(false);
    image->Fire(NotificationCode::kValueRead, id);
  }
}

}  // namespace dtm
